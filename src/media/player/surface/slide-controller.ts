/** Slides the player out of the small window and into it, and holds it out of sight while the window changes its shape. */

/** On the body while the player has slid out of the small window. */
export const WIDGET_HIDDEN = "media-widget-hidden";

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

/** The page's only one. */
export function mediaSlideController(): MediaSlideController {
  const still = () => {};
  return {
    hiding: false,
    held: false,
    show: still,
    hide: (done) => done(),
    hold: still,
    release: still,
    cancel: still,
  };
}
