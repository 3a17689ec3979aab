/** The page's one animator of rows, from the moment that a page with lists starts it. */
import { panelStrip } from "../../panels/panels.ts";
import { RowFlipAnimator } from "./row-flip-animator.ts";

let animator: RowFlipAnimator | undefined;

/** Lets rows glide to their places until the page is left. The strip is there. */
export function startRowMotion(visit?: AbortSignal): void {
  animator?.destroy();
  const started = new RowFlipAnimator(panelStrip());
  animator = started;
  visit?.addEventListener("abort", () => {
    started.destroy();
    if (animator === started) animator = undefined;
  });
}

/** What moves the rows at the moment; nothing on pages where they don't move. */
export function rowMotion(): RowFlipAnimator | undefined {
  return animator;
}
