/**
 * Reports the user's activity to work in the background: `backgroundProxyActivityGate` listens for all kinds of input,
 * for the life of the page.
 */
import { NAVIGATION_KEYS } from "../../core/focus/index.ts";
import type { PanelStrip } from "../strip/index.ts";
import { ActivityTracker, POINTER_MOVEMENT } from "./activity-tracker.ts";

/** Keys that move through the lists. Typed text is reported by the "input" event. */
const MOVING_KEYS: ReadonlySet<string> = new Set([...NAVIGATION_KEYS, "Tab", "Enter", "Escape", " "]);

/** The document's events for each kind of activity */
const SIGNALS = {
  [POINTER_MOVEMENT]: ["pointermove"],
  pointer: ["pointerdown"],
  wheel: ["wheel"],
  touch: ["touchstart", "touchmove"],
  input: ["input"],
  drag: ["dragstart", "drag", "dragend"],
  composition: ["compositionstart", "compositionupdate", "compositionend"],
  "panel-movement": ["panel-strip-change"],
};

/** Background work waits here until the user is inactive. */
export const backgroundProxyActivityGate = new ActivityTracker({
  // Other screens don't have a strip.
  isMenuMoving: () => document.querySelector<PanelStrip>("#menuStack")?.state?.active === true,
});

/** Starts listening. */
export function installListActivity(): void {
  for (const [kind, events] of Object.entries(SIGNALS)) {
    for (const event of events) {
      document.addEventListener(event, () => void backgroundProxyActivityGate.recordActivity(kind), {
        capture: true,
        passive: true,
      });
    }
  }
  document.addEventListener(
    "keydown",
    ({ key }) => void (MOVING_KEYS.has(key) && backgroundProxyActivityGate.recordActivity("key")),
    { capture: true },
  );
  window.addEventListener(
    "dovenix-viewport-scroll",
    () => void backgroundProxyActivityGate.recordActivity("panel-movement"),
  );
}
