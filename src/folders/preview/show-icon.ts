/** Shows icons in the preview of a folder and in the buttons of the quick bar. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { cssUrl } from "../../core/images/index.ts";
import type { BookmarksState } from "../../server/state/index.ts";

/** The part of `BookmarksState` that shows icons */
export type IconRenderer = Pick<BookmarksState, "processIcon">;

/**
 * Shows an icon, and the default icon until it has loaded. Resolves with the address of the icon that is shown.
 * `onFallback` is called, maybe more than once, if the icon can't be loaded.
 */
export async function applyIconWithFallback(
  renderer: IconRenderer,
  icon: string,
  element: HTMLElement,
  record?: StackRecord,
  onFallback?: () => void,
): Promise<string> {
  let standIn = "";
  try {
    standIn = (await renderer.processIcon?.("")) ?? "";
    if (standIn) element.style.backgroundImage = cssUrl(standIn);
    const address = await renderer.processIcon?.(icon, element, record, onFallback);
    if (!address || address === standIn) onFallback?.();
    return address || standIn;
  } catch (error) {
    console.error("An icon could not be shown.", error);
    onFallback?.();
    return standIn;
  }
}
