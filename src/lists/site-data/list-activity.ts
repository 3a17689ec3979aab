/**
 * What people do on the page, as work in the background sees it: `backgroundProxyActivityGate` hears them for the life of
 * the page, whatever they do it with.
 */
import { NAVIGATION_KEYS } from "../../core/focus/index.ts";
import type { PanelStrip } from "../strip/index.ts";
import { ActivityTracker, POINTER_MOVEMENT } from "./activity-tracker.ts";

/** Keys that move through the lists. What is typed is heard as input. */
const MOVING_KEYS: ReadonlySet<string> = new Set([...NAVIGATION_KEYS, "Tab", "Enter", "Escape", " "]);

/** Events of the document, by the kind of activity that they are. */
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

/** Work that would disturb people at the lists waits here until they have been quiet for a while. */
export const backgroundProxyActivityGate = new ActivityTracker({
  // Other screens have no strip.
  isMenuMoving: () => document.querySelector<PanelStrip>("#menuStack")?.state?.active === true,
});

/** Hears people from now on. */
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
