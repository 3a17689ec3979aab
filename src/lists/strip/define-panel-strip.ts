/**
 * Sets up the page's panel strip, `#menuStack`: connects it with the settings, the screen size, the motion preference
 * and vibration. The manager page calls this before it builds any list.
 */
import { isMotionTurnedOff } from "../../core/preferences/index.ts";
import { q } from "../../core/q/index.ts";
import { watchDialogToggles } from "./dialog-toggles.ts";
import { playHaptic } from "./haptics.ts";
import { avoidKeyboard } from "./keyboard-avoidance.ts";
import { PanelStrip } from "./panel-strip.ts";
import { trackPanelThreads } from "./panel-threads.ts";
import { SnapDetentTicker } from "./snap-detent-ticker.ts";
import { COMPACT_LAYOUT, getColumnHapticsEnabled, readColumnSnap, snapsWith } from "./strip-settings.ts";

const TAG = "dovenix-panel-strip";
/** The space between the outer panels and the window's edges, in pixels */
const GAP = "20";

let tearDown: (() => void) | undefined;

/**
 * Sets up the page's strip until the page is left or the returned function is called. Defines the element on first use.
 */
export function definePanelStrip(): () => void {
  tearDown?.();
  if (!customElements.get(TAG)) customElements.define(TAG, PanelStrip);
  const strip = document.querySelector<PanelStrip>(`${TAG}#menuStack`);
  if (!strip) throw new Error("The page has no panel strip");

  const { body } = document;
  const ended = new AbortController();
  const { signal } = ended;
  const stopAvoiding = avoidKeyboard(strip);
  const ticker = new SnapDetentTicker(() => playHaptic());

  let snap: string | null = null;
  let haptics = false;
  // A choice made in the meantime is newer than the stored one.
  let isSnapChosen = false;
  let areHapticsChosen = false;
  let stopWatchingDialogs: (() => void) | undefined;

  const hapticsAllowed = () => haptics && snapsWith(snap) && !document.hidden;
  const applySnap = () => {
    const snaps = snapsWith(snap);
    strip.toggleAttribute("snap-columns", snaps);
    // Haptics for dialogs depend on snapping. Without it, there is no need to watch the page.
    if (!snaps) stopWatchingDialogs?.();
    stopWatchingDialogs = snaps
      ? (stopWatchingDialogs ?? watchDialogToggles(() => hapticsAllowed() && playHaptic()))
      : undefined;
  };
  const applyMotion = () => {
    strip.toggleAttribute("reduced-motion", isMotionTurnedOff());
    strip.toggleAttribute("touch", q.is_touch_device());
  };

  strip.removeAttribute("native-pinch-zoom");
  strip.setAttribute("gap-start", GAP);
  strip.setAttribute("gap-end", GAP);
  strip.setAttribute("overflow-gap-end", "0");
  applySnap();
  applyMotion();

  getColumnHapticsEnabled().then(
    (enabled) => {
      if (signal.aborted || areHapticsChosen) return;
      haptics = enabled;
      ticker.reset();
    },
    (error: unknown) => console.warn("The setting for haptics could not be read.", error),
  );
  readColumnSnap().then(
    (stored) => {
      if (signal.aborted || isSnapChosen) return;
      snap = stored;
      applySnap();
    },
    (error: unknown) => console.warn("The setting for snapping lists could not be read.", error),
  );

  // On this page, the strip is what scrolls.
  const { scrollPort } = strip;
  window.__dovenixScrollViewport = scrollPort;
  window.__dovenixScrollViewportBleed = 0;

  strip.addEventListener("scroll", () => window.dispatchEvent(new Event("dovenix-viewport-scroll")), {
    passive: true,
    signal,
  });
  // Updates the threads before the haptics, because the visible changes come first.
  const untie = trackPanelThreads(strip);
  strip.addEventListener("panel-strip-change", ({ detail }) => ticker.update(detail, hapticsAllowed()), { signal });
  const listen = <Type extends keyof WindowEventMap>(type: Type, listener: (event: WindowEventMap[Type]) => void) =>
    window.addEventListener(type, listener, { signal });
  listen("dovenix-column-haptics-change", ({ detail }) => {
    areHapticsChosen = true;
    haptics = detail.enabled;
    ticker.reset();
  });
  listen("dovenix-column-snap-change", ({ detail }) => {
    isSnapChosen = true;
    snap = detail.enabled === true ? "1" : "0";
    applySnap();
  });
  listen("dovenix-interface-haptic", ({ detail }) => {
    if (hapticsAllowed()) playHaptic(detail?.pattern);
  });
  window.addEventListener("dovenix-motion-change", applyMotion, { signal });
  matchMedia(COMPACT_LAYOUT).addEventListener("change", applySnap, { signal });

  const end = () => {
    if (signal.aborted) return;
    ended.abort();
    stopWatchingDialogs?.();
    stopAvoiding();
    untie();
    strip.interrupt();
    ticker.reset();
    if (window.__dovenixScrollViewport === scrollPort) {
      delete window.__dovenixScrollViewport;
      delete window.__dovenixScrollViewportBleed;
    }
    tearDown = undefined;
  };
  body.addEventListener("unload", end, { signal });
  tearDown = end;
  return end;
}
