/** Scrolls the lists while something is held at the window's edge. */
import { AppState, account } from "../../server/state/index.ts";
import { panelStrip } from "../panels/panels.ts";

/** Milliseconds from one step to the next. */
const INTERVAL = 1000 / 30;
/** Pixels that a step would take with the pointer a whole window beyond the edge. */
const STEP = 400;
const STEP_OF_FINGERS = 800;
/** Where the edges begin, as shares of the window. */
const LEFT = 0.15;
const TOP = 0.1;
const END = 0.9;

export class EdgeScroll {
  #speed = { x: 0, y: 0 };
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isPanning = false;

  /** The pointer is at a place of the window. */
  follow(x: number, y: number): void {
    this.#speed = { x: depth(x / innerWidth, LEFT), y: depth(y / innerHeight, TOP) };
    // Beside the quick bar, people are on their way to it.
    if ((!this.#speed.x && !this.#speed.y) || account.leftBarOpen) this.stop();
    else if (this.#timer === undefined) this.#step();
  }

  stop(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    if (this.#isPanning) panelStrip()?.scrollPort.endPan();
    this.#isPanning = false;
  }

  #step(): void {
    const port = panelStrip()?.scrollPort;
    if (!port) return;
    const { x, y } = this.#speed;
    const step = AppState.touch ? STEP_OF_FINGERS : STEP;
    // A row that snaps would go back after each step.
    if (x && !this.#isPanning) this.#isPanning = port.beginPan();
    port.scrollTo({ ...(x && { left: port.scrollLeft + x * step }), ...(y && { top: port.scrollTop + y * step }) });
    this.#timer = setTimeout(() => this.#step(), INTERVAL);
  }
}

/** The height in the window above which the lower edge begins. */
export function lowerEdge(): number {
  return innerHeight * END;
}

/** How far a place lies in one of the edges, as a share of the window. */
function depth(place: number, start: number): number {
  return place < start ? place - start : Math.max(0, place - END);
}
