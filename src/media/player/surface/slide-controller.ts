/** Slides the player out of the small window and into it, and holds it out of sight while the window changes its shape. */
import { isMotionReduced } from "../../../core/preferences/index.ts";

/** On the body while the player has slid out of the small window. */
export const WIDGET_HIDDEN = "media-widget-hidden";

const HELD = "media-widget-held";
/** In ms. The styles' animations have the same names. */
const SLIDE_DURATIONS = { "media-widget-slide-in": 320, "media-widget-slide-out": 240 } as const;
type Slide = keyof typeof SLIDE_DURATIONS;

/** An animation that nobody sees doesn't tell its end. */
const PATIENCE = 100;

export interface MediaSlideController {
  /** A slide out runs, or its end waits. */
  readonly hiding: boolean;
  readonly held: boolean;
  show(): void;
  /** `before` runs when the player is out of sight, `done` when that has been drawn. */
  hide(done: () => void, before?: () => void): void;
  hold(): void;
  release(): void;
  cancel(): void;
}

class SlideController implements MediaSlideController {
  #running: { name: Slide; done: (() => void) | undefined } | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #frame = 0;

  constructor() {
    window.addEventListener("dovenix-media-transition-end", () => this.release());
  }

  get hiding(): boolean {
    return this.#running?.name === "media-widget-slide-out";
  }

  get held(): boolean {
    return document.body.classList.contains(HELD);
  }

  show(): void {
    this.#run("media-widget-slide-in");
  }

  hide(done: () => void, before?: () => void): void {
    this.#run("media-widget-slide-out", () => {
      before?.();
      if (isMotionReduced() || document.hidden) done();
      else this.#waitUntilDrawn(done);
    });
  }

  hold(): void {
    this.#clear();
    if (!isMotionReduced()) document.body.classList.add(HELD);
  }

  release(): void {
    if (this.held) this.show();
  }

  cancel(): void {
    this.#clear();
  }

  readonly #followEnd = ({ animationName }: AnimationEvent) => {
    if (animationName === this.#running?.name) this.#finish();
  };

  #run(name: Slide, done?: () => void): void {
    this.#clear();
    if (isMotionReduced()) {
      done?.();
      return;
    }
    this.#running = { name, done };
    document.body.classList.add(name);
    document.body.addEventListener("animationend", this.#followEnd);
    this.#timer = setTimeout(() => this.#finish(), SLIDE_DURATIONS[name] + PATIENCE);
  }

  #finish(): void {
    this.#clear()?.();
  }

  #waitUntilDrawn(done: () => void): void {
    this.#running = { name: "media-widget-slide-out", done };
    this.#frame = requestAnimationFrame(() => {
      this.#frame = requestAnimationFrame(() => this.#finish());
    });
    this.#timer = setTimeout(() => this.#finish(), PATIENCE);
  }

  #clear(): (() => void) | undefined {
    const done = this.#running?.done;
    this.#running = undefined;
    clearTimeout(this.#timer);
    cancelAnimationFrame(this.#frame);
    const { body } = document;
    body.removeEventListener("animationend", this.#followEnd);
    body.classList.remove(HELD, "media-widget-slide-in", "media-widget-slide-out");
    return done;
  }
}

let controller: SlideController | undefined;

/** The page's only one. */
export function mediaSlideController(): MediaSlideController {
  controller ??= new SlideController();
  return controller;
}
