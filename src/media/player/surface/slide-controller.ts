/** Slides the player out of the small window and back, and keeps it hidden while the window changes its shape. */
import { isMotionReduced } from "../../../core/preferences/index.ts";

/** A class of the body while the player is outside the small window */
export const WIDGET_HIDDEN = "media-widget-hidden";

const HELD = "media-widget-held";
/** In ms. The keys are the names of the animations in the stylesheet. */
const SLIDE_DURATIONS = { "media-widget-slide-in": 320, "media-widget-slide-out": 240 } as const;
type Slide = keyof typeof SLIDE_DURATIONS;

/** Additional time after which an animation counts as ended, because invisible ones don't dispatch an event */
const TIMEOUT = 100;

export interface MediaSlideController {
  /** Whether the player is sliding out, or the end of that hasn't been reported yet */
  readonly hiding: boolean;
  readonly held: boolean;
  show(): void;
  /** `before` is called when the player is hidden, `done` when that has been rendered. */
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
    this.#timer = setTimeout(() => this.#finish(), SLIDE_DURATIONS[name] + TIMEOUT);
  }

  #finish(): void {
    this.#clear()?.();
  }

  #waitUntilDrawn(done: () => void): void {
    this.#running = { name: "media-widget-slide-out", done };
    this.#frame = requestAnimationFrame(() => {
      this.#frame = requestAnimationFrame(() => this.#finish());
    });
    this.#timer = setTimeout(() => this.#finish(), TIMEOUT);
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

/** The only instance of the page */
export function mediaSlideController(): MediaSlideController {
  controller ??= new SlideController();
  return controller;
}
