/**
 * The page's part in turning a window into the compact player and back. The main process covers the window with a still
 * image while its shape changes, and the page reports when it is ready for the next step.
 */
import type { DovenixDesktop } from "../../shared/desktop/index.ts";
import { isMotionReduced } from "../core/preferences/index.ts";

const TRANSITION = "media-window-transition";
const SETTLING = "media-window-settling";
const ENTER = "media-window-enter";

const ENTER_TIME = 500;

/** Dispatched on the window when a transition has ended, whether it was completed, canceled or replaced. */
const END_EVENT = "dovenix-media-transition-end";

/** Handles the transitions of this page's window for the lifetime of the page. */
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
      // The second frame starts after the first one has been drawn in the new shape.
      frame = requestAnimationFrame(() => {
        frame = requestAnimationFrame(() => completeMediaTransition(id, phase, false));
      });
    } else if (phase === "in") {
      classList.remove(SETTLING);
      if (replaceEmpty) {
        enter();
        return;
      }
      const isReduced = isMotionReduced();
      if (!isReduced) classList.add(ENTER);
      clearTimeout(timer);
      timer = setTimeout(enter, isReduced ? 0 : ENTER_TIME);
    } else if (phase === "cancel") end();
  });
}
