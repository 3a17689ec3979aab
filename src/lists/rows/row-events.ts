/**
 * Hears what people do to rows, for the life of the page: one listener for all lists, since binding each of ten thousand rows
 * takes longer than building them.
 */
import { FOLDER, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import { q } from "../../core/q/index.ts";
import { account, canEditItems } from "../../server/state/index.ts";
import { collectionBehind, collectionPage } from "../opening/collection-page.ts";
import { openAddress } from "../opening/open-address.ts";
import { itemClick, openRecordUrl, recordOfRow } from "../opening/opening.ts";
import { hasPanelFor } from "../panels/panel-kinds.ts";
import { listOf } from "../panels/panels.ts";
import { revealPanel } from "../panels/reveal-panel.ts";

/** Elements that carry the marks of the focus by now. */
const marked = new WeakSet<Element>();

/** Hears them from now on. */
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
    // The second of two clicks would open the address again.
    if (event.detail > 1 && record.is_url !== FOLDER && !hasPanelFor(record)) preventDefault();
    else {
      const { altKey, ctrlKey, detail, metaKey, shiftKey } = event;
      const collection = collectionBehind(record);
      const isOnBadge = collection && detail === 1 && (event.target as Element).matches(".selected > .webfeed_icon");
      if (isOnBadge && !altKey && !shiftKey) void openAddress(collectionPage(collection));
      // A key that presses something makes a click without a count.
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
      // The first click has opened the folder: in a narrow window its list would push the field out of sight.
      if (row.matches(".editMode")) revealPanel(row.closest<HTMLElement>(".menuList") ?? undefined);
    } else if (hasPanelFor(record)) openRecordUrl(record);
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

/** After a click beside the rows, keys scroll that list. */
function focusList(target: EventTarget | null): void {
  if (!(target instanceof Element) || target.closest("a, button, input, textarea, select, [contenteditable]")) return;
  const panel = target.closest<HTMLElement>("#menuStack > .menuList");
  if (panel && !panel.contains(document.activeElement)) listOf(panel).focus({ preventScroll: true });
}
