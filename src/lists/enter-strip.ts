/** How new panels come into the strip: all alike, whoever has opened them. */
import type { OpenContext } from "./open-context.ts";
import { panelStrip } from "./panels.ts";

/** Takes an empty panel into the strip, into the room that was made for it if there is any. */
export function enterStrip(panel: HTMLElement, context?: OpenContext): void {
  const strip = panelStrip();
  const atOnce = { mode: "instant", effects: false } as const;
  const isAlone = !strip.panels.length;
  if (context?.reservation?.append(panel, atOnce)) return;
  void strip.appendPanel(panel, context?.instant || isAlone ? atOnce : { ...atOnce, mode: "ordinary" });
}

/** Lets a panel show what it holds by now. Resolves when it has come to rest. */
export function presentPanel(panel: HTMLElement, context?: OpenContext): Promise<{ cancelled: boolean }> {
  const strip = panelStrip();
  // With the first frame its rows can be read; the strip's other way to enter keeps them hidden at first.
  const mode = context?.instant || strip.panels.length === 1 ? "instant" : "ordinary";
  return strip.presentPanel(panel, { mode });
}
