/** Shows icons in the places of a look into a folder, and in the buttons of the quick bar. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { cssUrl } from "../../core/images/index.ts";
import type { BookmarksState } from "../../server/state/index.ts";

/** What the lists show icons with: `BookmarksState` as it is, or whatever else can. */
export type IconRenderer = Pick<BookmarksState, "processIcon">;

/**
 * Shows an icon, and until it is there the one that stands for all. Answers the address of what is shown. `onFallback` hears,
 * maybe more than once, that the icon can't be had.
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
