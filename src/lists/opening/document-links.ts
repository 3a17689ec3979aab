/** Functions of the lists for text documents: opening a linked document beside the current one, and returning. */
import {
  type FolderLinkHash,
  LINK,
  locateStackItem,
  parseAppFolderUrl,
  QUICK_BAR_ID,
  type StackRecord,
  TEXT_DOCUMENT,
} from "../../../shared/bookmarks/index.ts";
import { account, appAddress, isPublicPage, resolveAppLink } from "../../server/state/index.ts";
import { listHooks } from "../list-hooks.ts";
import { addToStrip } from "../panels/add-to-strip.ts";
import { makeItemPanel, showAsLast } from "../panels/item-panel.ts";
import { hasPanelFor, mountItem, panelKindOf } from "../panels/panel-kinds.ts";
import { closePanelsAfter, panelId, panelStrip, rowsOfItem } from "../panels/panels.ts";
import { returnFocus } from "../panels/return-focus.ts";
import { updateFolderHashButtons } from "./folder-hash.ts";
import { openInternalFolderLink } from "./internal-links.ts";

/**
 * Opens a link within the account from an item's panel. Linked documents open beside that panel, everything else in its
 * own folder. Resolves with whether the address was such a link.
 */
export async function openFolderLinkFromPanel(
  address: string,
  panel: HTMLElement,
  origin: StackRecord,
): Promise<boolean> {
  const target = resolveAppLink(address)?.item;
  const strip = panelStrip();
  const isOpen = () => strip.panels.includes(panel);
  if (target?.is_url !== TEXT_DOCUMENT || !hasPanelFor(target) || !isOpen()) {
    return openInternalFolderLink(address, origin);
  }
  await panelKindOf(target)?.prepare?.();
  if (!isOpen()) return true;
  closePanelsAfter(panel);
  const beside = makeItemPanel(target, panelId(panel));
  addToStrip(beside);
  await mountItem(beside, target, { inPlace: false, instant: false, mediaAutoplay: false });
  if (beside.isConnected) showAsLast(beside);
  return true;
}

/** Returns to the link from which a document was opened when the document no longer fills the window. */
export async function restoreDocumentOrigin(
  { origin }: FolderLinkHash,
  { stack_id }: StackRecord,
  isCurrent: () => boolean,
): Promise<void> {
  if (!isCurrent()) return;
  updateFolderHashButtons();
  if (!origin || origin === stack_id || isPublicPage()) return;
  const record = locateStackItem(account.stack, origin)?.item;
  const link = record?.is_url === LINK ? parseAppFolderUrl(record.value, appAddress) : null;
  if (!record || link?.account !== account.hash || link.folderId !== stack_id) return;
  if (record.parent_id === QUICK_BAR_ID) {
    await listHooks.openShortcut?.(origin, isCurrent);
    return;
  }
  await account.proc.search.openStack!(record, false, { details: true, instant: true, isCurrent });
  const last = panelStrip().panels.at(-1);
  // The focus was in the document, which has been closed.
  if (isCurrent() && last && panelId(last) === origin) returnFocus(rowsOfItem(origin)[0]);
}
