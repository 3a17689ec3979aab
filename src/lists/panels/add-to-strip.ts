/** Adds new panels to the strip, in the same way wherever they are opened from. */
import type { OpenContext } from "./open-context.ts";
import { panelStrip } from "./panels.ts";

/**
 * Adds a panel to the strip, in the room that was reserved for it if there is any. The strip scrolls smoothly, but the
 * content of the panel is readable in the first frame.
 */
export function addToStrip(panel: HTMLElement, context?: OpenContext): void {
  const strip = panelStrip();
  const atOnce = { mode: "instant", effects: false } as const;
  if (context?.reservation?.append(panel, atOnce)) return;
  const isAlone = !strip.panels.length;
  void strip.appendPanel(panel, context?.instant || isAlone ? atOnce : { mode: "ordinary", effects: false });
}
