/**
 * Handles the events of all rows, for the life of the page. There is a single listener for all lists, because adding
 * one to each of ten thousand rows would take longer than building them.
 */
import { FOLDER, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import { q } from "../../core/q/index.ts";
import { account, canEditItems } from "../../server/state/index.ts";
import { collectionNameOfLink, collectionPageAddress } from "../opening/collection-page.ts";
import { openAddress } from "../opening/open-address.ts";
import { mayFollowLink } from "../opening/open-behavior.ts";
import { itemClick, openRecordUrl, recordOfRow } from "../opening/opening.ts";
import { hasPanelFor } from "../panels/panel-kinds.ts";
import { listOf } from "../panels/panels.ts";
import { revealPanel } from "../panels/reveal-panel.ts";

/** Elements to which the focus classes are already bound */
const marked = new WeakSet<Element>();

/** Handles the events of all rows from now on. */
export function installRowEvents(): void {
  document.addEventListener("click", (event) => {
    const row = rowAt(event.target);
    const record = row && recordOfRow(row);
    if (!row || !record) {
      focusList(event.target);
      return;
    }
    const preventDefault = () => event.preventDefault();
    if (row.classList.contains("editMode")) {
      preventDefault();
      return;
    }
    const opensAddress = mayFollowLink(record) || (record.is_url !== FOLDER && !hasPanelFor(record));
    // The second click of a double-click would open the address again.
    if (event.detail > 1 && opensAddress) preventDefault();
    else {
      const { altKey, ctrlKey, detail, metaKey, shiftKey } = event;
      const collection = collectionNameOfLink(record);
      const isOnBadge = collection && detail === 1 && (event.target as Element).matches(".selected > .webfeed_icon");
      if (isOnBadge && !altKey && !shiftKey) void openAddress(collectionPageAddress(collection));
      // Clicks made with the keyboard have a `detail` of 0.
      const code = detail ? undefined : "Enter";
      void itemClick({ currentTarget: row, code, altKey, ctrlKey, metaKey, shiftKey, preventDefault });
    }
  });

  document.addEventListener("dblclick", ({ shiftKey, target }) => {
    const row = rowAt(target);
    const record = row && recordOfRow(row);
    if (!row || !record || shiftKey || row.matches(".multiSelect") || record.is_url === TEXT_DOCUMENT) return;
    if (record.is_url === FOLDER) {
      if (canEditItems()) account.enterRowEditMode?.(record, row);
      // The first click has opened the folder, and in a narrow window its list would push the text field out of view.
      if (row.matches(".editMode")) revealPanel(row.closest<HTMLElement>(".menuList") ?? undefined);
    } else if (hasPanelFor(record) && !mayFollowLink(record)) openRecordUrl(record);
  });

  for (const type of ["focus", "click"]) {
    document.addEventListener(
      type,
      ({ target }) => {
        const element = target instanceof Element && target.closest<HTMLElement>("#menuStack .captureFocus");
        if (!element || marked.has(element)) return;
        marked.add(element);
        q(element).captureFocus();
      },
      true,
    );
  }
}

function rowAt(target: EventTarget | null): HTMLElement | null {
  return target instanceof Element ? target.closest<HTMLElement>("#menuStack .menuItem") : null;
}

/** Focuses the list after a click next to its rows, so that keys scroll it. */
function focusList(target: EventTarget | null): void {
  if (!(target instanceof Element) || target.closest("a, button, input, textarea, select, [contenteditable]")) return;
  const panel = target.closest<HTMLElement>("#menuStack > .menuList");
  if (panel && !panel.contains(document.activeElement)) listOf(panel).focus({ preventScroll: true });
}
