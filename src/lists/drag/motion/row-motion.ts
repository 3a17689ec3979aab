/** The page's only animator of rows. It exists once a page with lists has started it. */
import { panelStrip } from "../../panels/panels.ts";
import { RowFlipAnimator } from "./row-flip-animator.ts";

let animator: RowFlipAnimator | undefined;

/** Animates rows until the page is closed. Call this when the strip exists. */
export function startRowMotion(visit?: AbortSignal): void {
  animator?.destroy();
  const started = new RowFlipAnimator(panelStrip());
  animator = started;
  visit?.addEventListener("abort", () => {
    started.destroy();
    if (animator === started) animator = undefined;
  });
}

/** The current animator; undefined on pages without animated rows */
export function rowMotion(): RowFlipAnimator | undefined {
  return animator;
}
