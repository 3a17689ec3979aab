/** Moves buttons from the bar into the menu "More" while the bar is too narrow for all of them. */
import { q } from "../../../core/q/index.ts";
import type { ControlName } from "./control-buttons.ts";
import type { OverflowMenu } from "./overflow-menu.ts";

export interface BarLayout {
  /** Moves buttons before the next frame, if anything has changed that the layout depends on. */
  schedule(): void;
  /** Returns all buttons from the menu to the bar, and runs a function that places some of them elsewhere. */
  rearrange(place: () => void): void;
  /** Whether a button is in the bar or its menu, and not over the video */
  holds(button: HTMLElement): boolean;
  destroy(): void;
}

/** In pixels. A button whose top is this much below that of "play" is on another line. */
const LINE_STEP = 2;

/** The buttons in the order in which they appear in the bar */
const SECONDARY: readonly ControlName[] = [
  ...(["location", "tag", "continuous", "options", "video", "deleteTrack", "detach", "fullscreen"] as const),
  ...(["stageVisualizer", "frameIcon", "brightness"] as const),
];
/** The buttons in the order in which they move into "more" when the bar is too narrow */
const LEAVING: readonly ControlName[] = [
  ...(["deleteTrack", "frameIcon", "detach", "fullscreen", "stageVisualizer", "brightness"] as const),
  ...(["options", "location", "video", "tag", "continuous"] as const),
];

/** Runs a function that moves buttons, and keeps the keyboard focus where it was. */
export function keepFocus(move: () => void): void {
  const focused = document.activeElement;
  move();
  if (!(focused instanceof HTMLElement) || focused === document.activeElement || !focused.isConnected) return;
  if (focused.checkVisibility()) q(focused).smartFocus({ preventScroll: true });
}

/** `buttons` are all buttons of the bar, by name. */
export function createBarLayout(
  bar: HTMLElement,
  buttons: ReadonlyMap<ControlName, HTMLButtonElement>,
  overflow: OverflowMenu,
): BarLayout {
  const play = buttons.get("play")!;
  const more = buttons.get("more")!;
  const secondary = SECONDARY.flatMap((name) => buttons.get(name) ?? []);
  const leaving = LEAVING.flatMap((name) => buttons.get(name) ?? []);
  let frame: number | undefined;
  let lastKey = "";

  function schedule(): void {
    frame ??= requestAnimationFrame(() => {
      frame = undefined;
      layOut();
    });
  }

  /**
   * Everything that the layout depends on. While it is unchanged, no button moves, so none moves away under a finger.
   */
  function describeLayout(): string {
    const shown = secondary.map((button) => `${button.hidden}${holds(button)}`);
    const { innerWidth } = window;
    return [bar.parentElement?.clientWidth, innerWidth, bar.className, document.body.className, ...shown].join();
  }

  const holds = ({ parentElement }: HTMLElement) => parentElement === bar || parentElement === overflow.element;

  function isWrapped(): boolean {
    const line = play.getBoundingClientRect().top + LINE_STEP;
    return [...bar.querySelectorAll(".media-control")].some(
      (button) => button.checkVisibility() && button.getBoundingClientRect().top > line,
    );
  }

  function restoreButtons(): void {
    more.before(...overflow.element.children);
  }

  function layOut(): void {
    const key = describeLayout();
    if (key !== lastKey && bar.isConnected) {
      lastKey = key;
      keepFocus(arrange);
    }
    if (more.hidden) overflow.close();
    else if (overflow.isOpen) overflow.position();
  }

  function arrange(): void {
    restoreButtons();
    const inBar = secondary.filter(({ parentElement }) => parentElement === bar);
    const present = [...bar.children].filter((child) => inBar.includes(child as HTMLButtonElement));
    if (present.some((child, index) => child !== inBar[index])) more.before(...inBar);
    more.hidden = true;
    if (!play.checkVisibility() || !isWrapped()) return;
    more.hidden = false;
    const gone = new Set<HTMLButtonElement>();
    for (const button of leaving) {
      if (button.parentElement !== bar || button.hidden) continue;
      if (!isWrapped()) break;
      gone.add(button);
      overflow.element.append(button);
    }
    overflow.element.append(...secondary.filter((button) => gone.has(button)));
  }

  const sizes = new ResizeObserver(() => {
    lastKey = "";
    schedule();
  });
  sizes.observe(bar);

  return {
    schedule,
    rearrange(place) {
      keepFocus(() => {
        restoreButtons();
        place();
      });
      lastKey = "";
    },
    holds,
    destroy() {
      if (frame !== undefined) cancelAnimationFrame(frame);
      sizes.disconnect();
    },
  };
}
