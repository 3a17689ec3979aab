/**
 * Notices that the user presses play inside a player that the page can't control. All the page notices is that the
 * focus has moved there.
 */
import type { MediaSession } from "./media-session.ts";

/** Brings the session to the foreground when its player is pressed, until the signal aborts. */
export function followFramePresses(session: MediaSession, signal: AbortSignal): void {
  const { host, playback } = session;
  const begin = () => {
    if (session.activated) {
      // The message has served its purpose.
      if (session.message) session.say("");
      return;
    }
    session.activate();
    playback.report("partial");
  };
  const hasFocus = () => document.activeElement instanceof HTMLIFrameElement && host.contains(document.activeElement);
  let isTabbing = false;
  const enter = () => {
    if (!hasFocus()) return;
    if (isTabbing && !session.activated) session.isEntered = true;
    else begin();
  };
  // The page doesn't always know whether the pointer is over a frame, but it knows the last key.
  window.addEventListener("keydown", ({ key }) => (isTabbing = key === "Tab"), { capture: true, signal });
  window.addEventListener("pointermove", () => (isTabbing = false), { capture: true, signal });
  // Firefox only changes the active element after this event.
  window.addEventListener("blur", () => setTimeout(enter), { signal });
  // When the focus moves here from another player's frame, no event tells the page.
  host.addEventListener("pointerleave", () => hasFocus() && begin(), { signal });
  host.addEventListener("pointerdown", ({ target }) => target instanceof HTMLCanvasElement && begin(), { signal });
  host.addEventListener(
    "click",
    ({ target }) => {
      const isCovered = (target as Element).closest(".media-player-waits > .linkDetailsEmbed, .embed-skeleton");
      if (isCovered && !session.activated) session.run(() => playback.toggle());
    },
    { signal },
  );
}
