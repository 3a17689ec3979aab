/** Scrolls the lists while a dragged row is held at an edge of the window. */
import { AppState, account } from "../../server/state/index.ts";
import { panelStrip } from "../panels/panels.ts";

/** Between two steps, in milliseconds */
const INTERVAL = 1000 / 30;
/** In pixels: how far one step would scroll if the pointer were a full window size beyond the edge */
const STEP = 400;
const STEP_OF_FINGERS = 800;
/** The width of the edges, as a fraction of the window */
const LEFT = 0.15;
const TOP = 0.1;
const END = 0.9;

export class EdgeScroll {
  #speed = { x: 0, y: 0 };
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isPanning = false;

  /** Call this when the pointer has moved to a point of the window. */
  follow(x: number, y: number): void {
    this.#speed = { x: depth(x / innerWidth, LEFT), y: depth(y / innerHeight, TOP) };
    // Near the quick bar, the pointer is probably on its way there.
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
    // Without a pan, a strip that snaps would return to its panel after each step.
    if (x && !this.#isPanning) this.#isPanning = port.beginPan();
    port.scrollTo({ ...(x && { left: port.scrollLeft + x * step }), ...(y && { top: port.scrollTop + y * step }) });
    this.#timer = setTimeout(() => this.#step(), INTERVAL);
  }
}

/** Returns the height in the window at which the lower edge zone starts. */
export function lowerEdge(): number {
  return innerHeight * END;
}

/** How far a position is inside an edge, as a fraction of the window */
function depth(place: number, start: number): number {
  return place < start ? place - start : Math.max(0, place - END);
}
