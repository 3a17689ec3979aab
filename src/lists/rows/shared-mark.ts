/** The mark for folders that others can see at a public address */
import { FOLDER, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement, makeGlyph } from "../../core/ui/index.ts";
import { account } from "../../server/state/index.ts";

/** The lines of the icon for sharing */
export const SHARE_LINES =
  "M21 5a3 3 0 1 1-6 0 3 3 0 0 1 6 0M9 12a3 3 0 1 1-6 0 3 3 0 0 1 6 0M21 19a3 3 0 1 1-6 0 3 3 0 0 1 6 0M8.590 13.510l6.830 3.980M15.410 6.510l-6.820 3.980";

export function isShared({ is_url, stack_id }: Pick<StackRecord, "is_url" | "stack_id">): boolean {
  return is_url === FOLDER && Boolean(account.web_feeds?.[stack_id]?.publish);
}

export function makeSharedMark(): HTMLElement {
  const mark = makeElement("span", "sharedMark");
  mark.role = "img";
  mark.ariaLabel = lang("[[Shared =shrmrk]]");
  mark.append(makeGlyph(SHARE_LINES));
  return mark;
}

/**
 * Marks the rows of shared folders, and removes the mark from others. Call this when a folder was shared or unshared.
 */
export function markSharedFolders(): void {
  for (const row of document.querySelectorAll<HTMLElement>("#menuStack .menuItem:not(.url, .meta-item, .feed-item)")) {
    const isMarked = Boolean(account.web_feeds?.[Number(row.getAttribute("stack_id"))]?.publish);
    if (isMarked === row.matches(".shared")) continue;
    row.classList.toggle("shared", isMarked);
    if (isMarked) row.querySelector(":scope > :is(.menuItemTitle, .editItem)")!.after(makeSharedMark());
    else row.querySelector(":scope > .sharedMark")?.remove();
  }
}
