/**
 * The page's part of the curtain: the page fades out before its window enters or leaves full screen, and fades in again
 * once the new layout has settled.
 */
import type { DovenixDesktop } from "../../shared/desktop/index.ts";
import { isMotionReduced } from "../core/preferences/index.ts";
import { sharedWidgetsPainted } from "./shared-widgets.ts";

const CURTAIN = "media-curtain";
const CLOSED = "media-curtain-closed";
const REVEALING = "media-curtain-revealing";
const STILL = "media-curtain-still";

const CLOSE_TIME = 180;
const REVEAL_TIME = 450;
/** The window has settled when its size hasn't changed for this long … */
const QUIET_TIME = 150;
/** … or after this long in any case. */
const RESIZE_LIMIT = 1500;
const SETTLE_LIMIT = 2000;

/** Handles the curtain of this page's window for the lifetime of the page. */
export function installMediaCurtain({ completeMediaCurtain, onMediaCurtain }: DovenixDesktop): void {
  const { body, documentElement } = document;
  const { classList } = documentElement;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let limit: ReturnType<typeof setTimeout> | undefined;
  let frame = 0;

  const waitForQuiet = () => {
    clearTimeout(timer);
    timer = setTimeout(reveal, QUIET_TIME);
  };

  const stopWaiting = () => {
    clearTimeout(timer);
    clearTimeout(limit);
    cancelAnimationFrame(frame);
    window.removeEventListener("resize", waitForQuiet);
  };

  const afterFrames = (count: number, callback: () => void) => {
    frame = requestAnimationFrame(() => (count > 1 ? afterFrames(count - 1, callback) : callback()));
  };

  function reveal(): void {
    stopWaiting();
    const deadline = performance.now() + SETTLE_LIMIT;
    const waitForPage = () => {
      const isSettled = !body.classList.contains("media-stage-settling") && sharedWidgetsPainted();
      if (!isSettled && performance.now() < deadline) afterFrames(1, waitForPage);
      else afterFrames(2, raise);
    };
    afterFrames(1, waitForPage);
  }

  const raise = () => {
    classList.add(REVEALING);
    classList.remove(CLOSED);
    timer = setTimeout(() => classList.remove(CURTAIN, REVEALING), isMotionReduced() ? 0 : REVEAL_TIME);
  };

  onMediaCurtain((message) => {
    if (typeof message !== "object" || message === null) return;
    stopWaiting();
    if (message.closed) {
      const isReduced = isMotionReduced();
      classList.toggle(STILL, isReduced);
      classList.remove(REVEALING);
      classList.add(CURTAIN, CLOSED);
      timer = setTimeout(() => afterFrames(1, () => completeMediaCurtain(message.id)), isReduced ? 0 : CLOSE_TIME);
    } else if (!classList.contains(CLOSED)) classList.remove(CURTAIN, REVEALING);
    else if (message.instant) classList.remove(CURTAIN, CLOSED, REVEALING);
    else {
      window.addEventListener("resize", waitForQuiet);
      limit = setTimeout(reveal, RESIZE_LIMIT);
      waitForQuiet();
    }
  });
}
