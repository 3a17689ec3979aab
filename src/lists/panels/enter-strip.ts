/** How new panels come into the strip: all alike, whoever has opened them. */
import type { OpenContext } from "./open-context.ts";
import { panelStrip } from "./panels.ts";

/**
 * Takes a panel into the strip, into the room that was made for it if there is any. The row glides; what the panel holds can
 * be read with its first frame.
 */
export function enterStrip(panel: HTMLElement, context?: OpenContext): void {
  const strip = panelStrip();
  const atOnce = { mode: "instant", effects: false } as const;
  if (context?.reservation?.append(panel, atOnce)) return;
  const isAlone = !strip.panels.length;
  void strip.appendPanel(panel, context?.instant || isAlone ? atOnce : { mode: "ordinary", effects: false });
}
