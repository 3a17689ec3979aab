/**
 * The desktop's full-window stage: arranges player, bar and visualizer, and hides the bar while the pointer isn't
 * moving. It writes boxes and classes to the body; the styles position the elements, and the controls bar puts its
 * visualizer into the box provided here.
 */
import "./media-stage.css";
import { isMotionReduced } from "../../../core/preferences/index.ts";
import { sharedWidgetsPainted } from "../../../desktop/index.ts";
import type { StageVisualMode, WidgetLayout } from "../../types/index.ts";
import type { KeySuffixedStorage } from "../state/index.ts";
import {
  BAR_HEIGHT,
  computeStageLayout,
  STAGE_LAYOUT,
  type StageBarPosition,
  type StageLayout,
} from "./stage-layout.ts";

export interface MediaStageOptions {
  layout: WidgetLayout;
  /** Leaves the stage. */
  onExit(): void;
  /** Called after each layout with the box for the visualizer, or null. */
  onVisual(box: HTMLElement | null, animate: boolean): void;
  /** Called before an animated layout. */
  onPrepare(): void;
  /** Called when the visualizer mode has changed. */
  onChange(): void;
  storage?: KeySuffixedStorage | null;
}

const POSITION_KEY = "dovenix_media_stage_bar";
const VISUAL_KEY = "dovenix_media_stage_visual";

const STAGE = "media-desktop-stage";
const AWAKE = "media-stage-awake";
const FILL = "media-stage-fill";
const VISUAL = "media-stage-visual-shown";
const FULL = "media-stage-visual-full";
const MOVING = "media-stage-moving";
const SETTLING = "media-stage-settling";

const OPEN_MENU = '.media-controls [aria-expanded="true"]';
const OPEN_DIALOG = ".promptWindowBackDrop, dialog[open]";
/** The bar stays visible while the pointer is on it or something has opened from it … */
const HOLDS = `:is(.media-controls, .media-overflow-menu):hover, ${OPEN_MENU}, ${OPEN_DIALOG}`;
/** … and for keyboard users, while one of its buttons has the focus. */
const HOLDS_KEYBOARD = ":is(.media-controls, .media-overflow-menu) :focus";

const SETTLE_STEP = 50;

interface BarDrag {
  x: number;
  y: number;
  bar: StageLayout["bar"];
  hasMoved: boolean;
}

export class MediaStage {
  readonly #options: MediaStageOptions;
  readonly #backdrop = document.createElement("div");
  readonly #box = document.createElement("div");
  #on: AbortController | undefined;
  #position: StageBarPosition | null = null;
  #mode: StageVisualMode = "off";
  #layout: StageLayout | undefined;
  #drag: BarDrag | undefined;
  #idleTimer: ReturnType<typeof setTimeout> | undefined;
  #movingTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(options: MediaStageOptions) {
    this.#options = options;
    this.#backdrop.className = "media-stage-backdrop";
    this.#box.className = "media-stage-visual";
  }

  get active(): boolean {
    return this.#on !== undefined;
  }

  /** Whether the stage can show a visualizer, which isn't possible beside a video */
  get visualAvailable(): boolean {
    return this.active && this.#options.layout.shape !== "video";
  }

  /** The displayed mode; "off" if there is no room */
  get visual(): StageVisualMode {
    return this.active && this.#layout?.visual ? this.#mode : "off";
  }

  set(active: boolean): void {
    if (active === this.active) return;
    if (active) this.#begin();
    else this.#end();
  }

  toggleVisual(): void {
    if (this.active) this.#choose(this.#layout?.visual ? "off" : "above");
  }

  toggleVisualFull(): void {
    if (this.active && this.#layout?.visual) this.#choose(this.#mode === "full" ? "above" : "full");
  }

  /** Moves the bar with the pointer. */
  drag(phase: "start" | "move" | "end", { clientX, clientY }: Pick<PointerEvent, "clientX" | "clientY">): void {
    const layout = this.#layout;
    if (!this.active || !layout) return;
    if (phase === "start") {
      this.#drag = { x: clientX, y: clientY, bar: layout.bar, hasMoved: false };
      return;
    }
    const drag = this.#drag;
    if (!drag) return;
    if (phase === "end") {
      this.#drag = undefined;
      if (drag.hasMoved) this.#store(POSITION_KEY, JSON.stringify(this.#position));
      return;
    }
    drag.hasMoved = true;
    const { width, x, y } = drag.bar;
    this.#position = {
      x: (x + clientX - drag.x + width / 2) / innerWidth,
      y: (y + clientY - drag.y + BAR_HEIGHT / 2) / innerHeight,
    };
    this.#lay();
    this.#wake();
  }

  /** Moves the bar back to its default position. */
  reset(): void {
    if (!this.active) return;
    this.#position = null;
    this.#store(POSITION_KEY, null);
    this.#lay();
  }

  destroy(): void {
    this.set(false);
  }

  #begin(): void {
    const { body } = document;
    this.#on = new AbortController();
    const { signal } = this.#on;
    this.#readChoices();
    body.classList.add(STAGE);
    body.prepend(this.#backdrop);
    body.append(this.#box);
    for (const type of ["pointermove", "pointerdown", "wheel"]) {
      document.addEventListener(type, () => this.#wake(), { signal, capture: true, passive: true });
    }
    document.addEventListener("keydown", (event) => this.#handleKey(event), { signal, capture: true });
    window.addEventListener("resize", () => this.#lay(true), { signal });
    this.#lay();
    this.#wake();
  }

  #end(): void {
    const { classList, style } = document.body;
    this.#on?.abort();
    this.#on = undefined;
    this.#drag = this.#layout = undefined;
    clearTimeout(this.#idleTimer);
    clearTimeout(this.#movingTimer);
    this.#backdrop.remove();
    this.#options.onVisual(null, false);
    this.#box.remove();
    classList.remove(STAGE, AWAKE, FILL, VISUAL, FULL, MOVING);
    for (const name of [...style].filter((name) => name.startsWith("--media-stage-"))) style.removeProperty(name);
  }

  #readChoices(): void {
    const { storage } = this.#options;
    this.#position = null;
    this.#mode = "off";
    try {
      const { x, y } = (JSON.parse(storage?.getItem(POSITION_KEY) ?? "null") ?? {}) as Partial<StageBarPosition>;
      if (Number.isFinite(x) && Number.isFinite(y)) this.#position = { x: x!, y: y! };
    } catch (error) {
      console.warn("[media stage] Could not read the controls position.", error);
    }
    try {
      const mode = storage?.getItem(VISUAL_KEY);
      if (mode === "above" || mode === "full") this.#mode = mode;
    } catch (error) {
      console.warn("[media stage] Could not read the visualizer mode.", error);
    }
  }

  #store(key: string, value: string | null): void {
    try {
      if (value === null) this.#options.storage?.removeItem(key);
      else this.#options.storage?.setItem(key, value);
    } catch (error) {
      console.warn("[media stage] Could not save the layout.", error);
    }
  }

  #lay(animate = false): void {
    if (!this.active) return;
    const { layout, onPrepare, onVisual } = this.#options;
    if (animate) onPrepare();
    const found = computeStageLayout({ width: innerWidth, height: innerHeight }, layout, this.#position, this.#mode);
    this.#layout = found;
    const { bar, fill, surface, visual } = found;
    const { classList, style } = document.body;
    classList.toggle(FILL, fill);
    classList.toggle(VISUAL, visual !== null);
    classList.toggle(FULL, visual !== null && this.#mode === "full");
    const write = (name: string, value: number) => style.setProperty(`--media-stage-${name}`, `${value}px`);
    write("x", surface.x);
    write("y", surface.y);
    write("w", surface.width);
    write("h", surface.height);
    write("controls-x", bar.x);
    write("controls-y", bar.y);
    write("controls-w", bar.width);
    if (visual) {
      write("visual-x", visual.x);
      write("visual-y", visual.y);
      write("visual-w", visual.width);
      write("visual-h", visual.height);
    }
    onVisual(visual && this.#box, animate);
  }

  #choose(mode: StageVisualMode): void {
    this.#mode = mode;
    this.#store(VISUAL_KEY, mode);
    const moves = !isMotionReduced();
    const { classList } = document.body;
    clearTimeout(this.#movingTimer);
    classList.toggle(MOVING, moves);
    if (moves) this.#movingTimer = setTimeout(() => classList.remove(MOVING), STAGE_LAYOUT.move + 50);
    this.#lay(moves);
    this.#wake();
    this.#options.onChange();
  }

  /** Shows the bar for a while after user input. */
  #wake(): void {
    document.body.classList.add(AWAKE);
    clearTimeout(this.#idleTimer);
    this.#idleTimer = setTimeout(() => {
      const isByKeyboard = document.documentElement.classList.contains("keyboard-focus-visible");
      const isHeld =
        this.#drag || document.querySelector(HOLDS) || (isByKeyboard && document.querySelector(HOLDS_KEYBOARD));
      if (isHeld) this.#wake();
      else document.body.classList.remove(AWAKE);
    }, STAGE_LAYOUT.idle);
  }

  #handleKey(event: KeyboardEvent): void {
    this.#wake();
    // Open menus and dialogs close first.
    if (event.key !== "Escape" || document.querySelector(`${OPEN_MENU}, ${OPEN_DIALOG}`)) return;
    event.preventDefault();
    event.stopPropagation();
    if (this.visual === "full") this.#choose("above");
    else this.#options.onExit();
  }
}

let settleTimer: ReturnType<typeof setTimeout> | undefined;

/**
 * Marks the page as settling until the player has been drawn at its new size. Call this whenever the stage has begun or
 * ended.
 */
export function settleStage(): void {
  const { classList } = document.body;
  const deadline = performance.now() + STAGE_LAYOUT.settleLimit;
  const check = () => {
    if (performance.now() < deadline && !sharedWidgetsPainted()) settleTimer = setTimeout(check, SETTLE_STEP);
    else classList.remove(SETTLING);
  };
  clearTimeout(settleTimer);
  classList.add(SETTLING);
  settleTimer = setTimeout(check, STAGE_LAYOUT.settle);
}
