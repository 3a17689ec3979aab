/**
 * The page's half of a window's way into the compact player and back: the main process hides the window behind a still
 * image of itself while it changes its shape, and the page says when it is ready for the next step.
 */
import type { DovenixDesktop } from "../../shared/desktop/index.ts";
import { isMotionReduced } from "../core/preferences/index.ts";

const TRANSITION = "media-window-transition";
const SETTLING = "media-window-settling";
const ENTER = "media-window-enter";

const ENTER_TIME = 500;

/** Dispatched on the window when a transition is over, whether it was completed, cancelled or replaced. */
const END_EVENT = "dovenix-media-transition-end";

/** Follows the transitions of this page's window for the life of the page. */
export function installMediaTransition({ completeMediaTransition, onMediaTransition }: DovenixDesktop): void {
  const { classList } = document.body;
  let current: number | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let frame = 0;

  const end = () => {
    clearTimeout(timer);
    cancelAnimationFrame(frame);
    classList.remove(TRANSITION, SETTLING, ENTER);
    if (current === undefined) return;
    current = undefined;
    window.dispatchEvent(new Event(END_EVENT));
  };

  onMediaTransition(({ id, phase, replaceEmpty }) => {
    if (phase === "prepare") {
      end();
      current = id;
      classList.add(TRANSITION);
      completeMediaTransition(id, phase, isMotionReduced());
      return;
    }
    if (id !== current) return;

    const enter = () => {
      end();
      completeMediaTransition(id, phase, false);
    };
    if (phase === "layout") {
      cancelAnimationFrame(frame);
      if (!replaceEmpty) classList.add(SETTLING);
      // The second frame comes after the first has been drawn in the new shape.
      frame = requestAnimationFrame(() => {
        frame = requestAnimationFrame(() => completeMediaTransition(id, phase, false));
      });
    } else if (phase === "in") {
      classList.remove(SETTLING);
      if (replaceEmpty) {
        enter();
        return;
      }
      const isStill = isMotionReduced();
      if (!isStill) classList.add(ENTER);
      clearTimeout(timer);
      timer = setTimeout(enter, isStill ? 0 : ENTER_TIME);
    } else if (phase === "cancel") end();
  });
}
