/**
 * Shows an item in its folder. Panels that belong to the path stay open, others close, and missing ones are opened one
 * after the other. A newer call ends an older one.
 */
import { FOLDER, LINK, locateStackItem, type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import { q } from "../../core/q/index.ts";
import { account, type OpenStack } from "../../server/state/index.ts";
import type { OpenContext } from "../panels/open-context.ts";
import { endPathAt } from "../panels/open-path.ts";
import { hasPanelFor } from "../panels/panel-kinds.ts";
import { closePanelsAfter, markOpenRow, panelId, panelStrip, rowIn } from "../panels/panels.ts";
import { revealPanelOf } from "../panels/reveal-panel.ts";
import { scrollRowIntoView } from "../panels/reveal-row.ts";
import { ensureRowRendered, filterRows } from "../rows/folder-rows.ts";
import type { PanelReservation } from "../strip/index.ts";
import { itemClick, openChildStack, openItemFromList } from "./opening.ts";

/** Increased with every opening, so that earlier ones can tell that they are outdated */
let generation = 0;
let reservation: PanelReservation | undefined;

/** Cancels the running opening. */
export function cancelReveal(): void {
  generation++;
  reservation?.cancel();
  reservation = undefined;
}

export const openStack: OpenStack = async (record, foldersOnly = false, options = {}) => {
  const { details = false, instant = false, mediaAutoplay = false } = options;
  account.proc.search.closeSearch?.();
  cancelReveal();
  const own = generation;
  const strip = panelStrip();
  strip.interrupt();
  strip.syncPanels();
  const [root] = strip.panels;
  if (!root) return;
  const context: OpenContext = {
    details,
    instant,
    mediaAutoplay,
    documentOrigin: options.documentOrigin ?? (record.is_url === TEXT_DOCUMENT ? record.stack_id : undefined),
    isCurrent: () => options.isCurrent?.() !== false && strip.isConnected && generation === own,
  };

  const { item, parentId } = locateStackItem(account.stack, record.stack_id, record.parent_id) ?? {};
  const opens = item?.is_url === FOLDER || (!foldersOnly && item !== undefined && hasPanelFor(item));
  const way = foldersTo(parentId ?? record.parent_id, panelId(root));
  if (opens) way.push(record.stack_id);

  const { panels } = strip;
  const parting = way.findIndex((id, index) => !panels[index + 1] || panelId(panels[index + 1]!) !== id);
  const kept = parting < 0 ? way.length : parting;
  const last = panels[kept]!;
  if (kept === way.length - 1 && panels.length === kept + 2) {
    // Another item is open in this place: replace it, as a click would.
    const opening = { details, mediaAutoplay, documentOrigin: context.documentOrigin };
    await openItemFromList(way[kept]!, last, context.isCurrent, instant ? context : undefined, opening);
  } else {
    if (kept < way.length || panels.length > kept + 1) closeAfter(last);
    for (const id of way.slice(kept)) if (!(await openNext(id, foldersOnly, context))) return;
  }
  if (!context.isCurrent()) return;
  if (item && !opens && !foldersOnly) await pointOut(item);
  else if (opens && item.is_url !== FOLDER) await bringIntoView(item);
  if (item?.is_url === TEXT_DOCUMENT && kept === way.length && opens) {
    last.dataset["documentOrigin"] = String(context.documentOrigin);
  }
  if (context.isCurrent()) void strip.scrollToEnd({ animate: !instant });
};

/** Shows an item and focuses its row. */
export async function goToItem(record: StackRecord, isCurrent: () => boolean): Promise<void> {
  await account.proc.search.openStack!(record, record.is_url !== LINK, { details: true, isCurrent });
  const row = isCurrent() && (await ensureRowRendered(record.parent_id, record.stack_id));
  if (!row || !isCurrent()) return;
  scrollRowIntoView(row);
  q(row).smartFocus({ preventScroll: true });
}

/** Shows an item in its folder, without moving the focus. */
export async function showInFolder(record: StackRecord): Promise<void> {
  await account.proc.search.openStack!(record, true);
  await bringIntoView(record);
}

async function bringIntoView({ parent_id, stack_id }: StackRecord): Promise<void> {
  const row = await ensureRowRendered(parent_id, stack_id);
  if (row) scrollRowIntoView(row);
}

/**
 * Closes everything to the right of an element's panel, or that panel if there is nothing. The row that had opened it
 * gets the focus. The first panel stays open.
 */
export function closeCurrentList(element: Element | null = document.activeElement): void {
  const strip = panelStrip();
  const { panels } = strip;
  const panel = element?.closest<HTMLElement>(".menuList");
  const index = panel ? panels.indexOf(panel) : -1;
  if (index < 0 || panels.length < 2) return;
  const remaining = panels[index === panels.length - 1 ? index - 1 : index]!;
  // Its filter may hide the row.
  filterRows(remaining, "");
  const row = rowIn(remaining, panelId(panels[panels.indexOf(remaining) + 1]!));
  closeAfter(remaining);
  if (row) {
    row.focus({ preventScroll: true });
    // A row that is still being animated is already moving into view.
    if (getComputedStyle(row).transform === "none") scrollRowIntoView(row);
    revealPanelOf(row);
  }
  window.dispatchEvent(new Event("dovenix-viewport-scroll"));
}

/** Closes all panels after this one. */
export function closeAfter(panel: HTMLElement): void {
  closePanelsAfter(panel);
  markOpenRow(panel);
  endPathAt(panel);
}

/**
 * Closes the panel of a link or document that is no longer in the tree. Others may have moved the item since it was
 * opened.
 */
export function closeMissingItem(): void {
  const { panels } = panelStrip();
  const index = panels.findIndex(
    (panel) => panel.matches(".bookmark") && !locateStackItem(account.stack, panelId(panel)),
  );
  if (index > 0) closeAfter(panels[index - 1]!);
}

/**
 * Returns the ids of the folders between the first panel and an item, outermost first. If a folder is missing in the
 * tree, the path starts after it.
 */
function foldersTo(parentId: number, rootId: number): number[] {
  const way: number[] = [];
  for (let id = parentId; id > 0 && id !== rootId && !way.includes(id); ) {
    way.unshift(id);
    id = locateStackItem(account.stack, id)?.parentId ?? 0;
  }
  return way;
}

/** Opens one more panel. Resolves with whether to continue with the next one. */
async function openNext(id: number, foldersOnly: boolean, context: OpenContext): Promise<boolean> {
  const strip = panelStrip();
  const last = strip.panels.at(-1);
  if (!last || !context.isCurrent()) return false;
  // Scroll the strip first, so that each panel enters at its final place.
  const room = context.instant ? undefined : strip.reservePanel(last.offsetWidth);
  reservation = room;
  try {
    if ((await room?.ready)?.cancelled || !context.isCurrent()) return false;
    const row = rowIn(last, id);
    const opening = { ...context, reservation: room };
    if (row)
      await itemClick({ currentTarget: row, mediaAutoplay: context.mediaAutoplay, preventDefault() {} }, opening);
    else await openChildStack(id, foldersOnly, opening);
  } finally {
    if (reservation === room) reservation = undefined;
    room?.cancel();
  }
  return context.isCurrent();
}

/** Scrolls to an item that has no panel on this page, and focuses its row. */
async function pointOut({ parent_id, stack_id }: StackRecord): Promise<void> {
  const row = await ensureRowRendered(parent_id, stack_id);
  if (!row) return;
  scrollRowIntoView(row);
  row.focus({ preventScroll: true });
}
