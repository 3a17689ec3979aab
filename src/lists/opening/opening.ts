/** Opens items in the lists: when a row is activated, or for other code. */
import {
  FOLDER,
  isWebAddress,
  locateStackItem,
  type StackRecord,
  TEXT_DOCUMENT,
} from "../../../shared/bookmarks/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { account } from "../../server/state/index.ts";
import { focusFirstItem, loadMenu } from "../panels/folder-panel.ts";
import { type ItemPanelOptions, loadLink } from "../panels/item-panel.ts";
import type { OpenContext } from "../panels/open-context.ts";
import { setItemOpen, setOpenItem } from "../panels/open-path.ts";
import { hasPanelFor } from "../panels/panel-kinds.ts";
import {
  closePanelsAfter,
  markOpenRow,
  panelAfter,
  panelId,
  panelOfFolder,
  panelStrip,
  rowId,
  rowsOfItem,
} from "../panels/panels.ts";
import { revealPanel } from "../panels/reveal-panel.ts";
import { scrollRowIntoView } from "../panels/reveal-row.ts";
import { ensureRowRendered } from "../rows/folder-rows.ts";
import { isFeedLink, makeItem } from "../rows/row.ts";
import { multiShiftSelect, toggleItemSelection } from "../selection/selection.ts";
import { loadCollection } from "./feed-link.ts";
import { openInternalFolderLink } from "./internal-links.ts";
import { openAddress, openInPreferredTab } from "./open-address.ts";
import { mayFollowLink, opensLinkDirectly } from "./open-behavior.ts";

/** A click or key press on a row, or an object with the same members */
export interface Activation extends ItemPanelOptions {
  readonly currentTarget: EventTarget | null;
  /** The key, if it was a key press */
  readonly code?: string;
  readonly shiftKey?: boolean;
  readonly altKey?: boolean;
  readonly ctrlKey?: boolean;
  readonly metaKey?: boolean;
  /** Shows the details, even if a click would open the address. */
  readonly forceDetails?: boolean;
  preventDefault(): void;
}

/** Activates a row: selects it while Shift or Alt is held, otherwise opens its item to the right. */
export async function itemClick(event: Activation, context?: OpenContext): Promise<void> {
  const row = event.currentTarget;
  if (!(row instanceof HTMLElement)) return;
  if (!context && !event.focusHeadline && (event.code ?? "Enter") === "Enter") {
    const choose =
      ((event.shiftKey ?? account.boolShiftDown) && multiShiftSelect) ||
      ((event.altKey ?? account.boolAltDown) && toggleItemSelection);
    if (choose) {
      event.preventDefault();
      choose(row);
      return;
    }
  }
  const record = recordOfRow(row);
  const panel = row.closest<HTMLElement>(".menuList");
  if (!record || !panel || !row.isConnected || row.matches(".deleting, .editMode, [aria-busy='true']")) {
    event.preventDefault();
    return;
  }
  // The browser opens the link in the background, as everywhere else.
  if ((event.ctrlKey || event.metaKey) && isWebAddress(row.getAttribute("href"))) return;
  event.preventDefault();
  const showsDetails = Boolean(context?.details || event.forceDetails);
  if (!showsDetails && opensLinkDirectly(record, event)) {
    openDirectly(record);
    return;
  }
  const opensPage = !context && !showsDetails && mayFollowLink(record);
  if (row.matches(".selected")) {
    if (opensPage) void openAddress(record.value, record);
    // The folder is open already. With the keyboard, move the focus there, because it may be out of view in a narrow
    // window.
    if (event.code) focusFirstItem(panelAfter(panel));
    else revealPanel(panelAfter(panel));
    return;
  }
  const request = panelStrip().requestToken();
  if (!context) cancelAutomaticOpening();
  if (isFeedLink(record)) {
    if (!(await loadCollection(record, row)) || !row.isConnected) return;
    const folder = makeItem(record);
    const hasFocus = document.activeElement === row;
    row.replaceWith(folder);
    if (hasFocus) folder.focus({ preventScroll: true });
    await itemClick({ currentTarget: folder, shiftKey: false, altKey: false, preventDefault() {} }, context);
    return;
  }
  if (record.is_url !== FOLDER && !hasPanelFor(record)) {
    // Other code has asked to show this item, so only show it, without opening its address.
    if (context || showsDetails) scrollRowIntoView(row);
    else openStored(record);
    return;
  }
  if (context && !context.isCurrent()) return;

  if (opensPage) void openAddress(record.value, record);
  markOpenRow(panel, row);
  closePanelsAfter(panel);
  await openRecord(record, context, event);
  if (!context) revealPanel(panelAfter(panel), request);
}

/** Selects and opens an item of the folder that was opened last. */
export async function openChildStack(stackId: number, foldersOnly = false, context?: OpenContext): Promise<void> {
  const request = panelStrip().requestToken();
  if (!context) cancelAutomaticOpening();
  const folderId = account.intParent;
  const record = account.stack[folderId]?.[stackId]?.[0];
  const panel = account.currentList;
  if (!record || !panel || (foldersOnly && record.is_url !== FOLDER)) return;

  const row = await ensureRowRendered(folderId, stackId, panel);
  if (context?.isCurrent() === false || !row) return;
  scrollRowIntoView(row);
  if (record.is_url !== FOLDER && !hasPanelFor(record)) return;
  markOpenRow(panel, row);
  await openRecord(record, context, {});
  if (!context) revealPanel(account.currentList, request);
}

/** Opens an item of an open list. */
export async function openItemFromList(
  stackId: number,
  panel: HTMLElement,
  isCurrent: () => boolean,
  context?: OpenContext,
  { details = false, ...options }: ItemPanelOptions & { details?: boolean } = {},
): Promise<void> {
  const row = await ensureRowRendered(panelId(panel), stackId, panel);
  if (!row || !isCurrent()) return;
  scrollRowIntoView(row);
  const event = { ...options, currentTarget: row, forceDetails: details, preventDefault() {} };
  // Ignore keys that happen to be held down.
  await itemClick({ ...event, shiftKey: false, altKey: false }, context);
}

/** Shows the details of a link in its list. Stops if the link is changed or moved in the meantime. */
export async function navigateToItem(
  record: StackRecord,
  isCurrent: () => boolean,
  mediaAutoplay = true,
): Promise<void> {
  const { parent_id, stack_id, value } = record;
  const isWanted = () => isCurrent() && record.value === value && account.stack[parent_id]?.[stack_id]?.[0] === record;
  const panel = panelOfFolder(parent_id);
  const options = { details: true, mediaAutoplay };
  if (panel) await openItemFromList(stack_id, panel, isWanted, undefined, options);
  else await account.proc.search.openStack!(record, false, { ...options, isCurrent: isWanted });
}

/** Shows an item whose row may be on the page, and scrolls to it. */
export async function jumpToBookmark(record: StackRecord): Promise<void> {
  const [row] = rowsOfItem(record.stack_id);
  if (!row) {
    await openChildStack(record.stack_id);
    return;
  }
  const strip = panelStrip();
  const request = strip.requestToken();
  await itemClick({ currentTarget: row, shiftKey: false, altKey: false, forceDetails: true, preventDefault() {} });
  if (strip.isRequestCurrent(request)) void strip.scrollToEnd({ animate: true });
}

/** Opens a link's address: in the lists if it leads to an item of the open account, otherwise outside the page. */
export function openRecordUrl(record: StackRecord): void {
  if (!openInternalFolderLink(record.value, record)) void openAddress(record.value, record);
}

/** The record of a row, even if its item is still being moved there */
export function recordOfRow(row: Element): StackRecord | undefined {
  return locateStackItem(account.stack, rowId(row), row.getAttribute("parent_id"))?.item;
}

async function openRecord(record: StackRecord, context: OpenContext | undefined, event: ItemPanelOptions) {
  setOpenItem(record);
  if (record.is_url === FOLDER) await loadMenu(false, context);
  else {
    await loadLink(record, undefined, context, {
      mediaAutoplay: event.mediaAutoplay ?? context?.mediaAutoplay,
      focusHeadline: event.focusHeadline,
      documentOrigin: event.documentOrigin ?? context?.documentOrigin,
    });
  }
}

/** Opening something by hand ends what is being opened automatically. */
function cancelAutomaticOpening(): void {
  account.proc.search.cancelReveal?.();
}

/** Leaves a public collection for a link's address, in the way its owner has chosen. */
function openDirectly({ value }: StackRecord): void {
  setItemOpen(false);
  void openInPreferredTab(value);
}

/** Opens an item outside the lists if the page has no panel for it. */
function openStored(record: StackRecord): void {
  if (record.is_url === TEXT_DOCUMENT) {
    showHardMessage(lang("[[Text documents can’t be opened in this version of Dovenix. =lstdoc]]"));
  } else openRecordUrl(record);
}
