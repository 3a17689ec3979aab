/** What text documents ask of the lists: a linked document beside the one that links to it, and the way back. */

import {
  type FolderLinkHash,
  LINK,
  locateStackItem,
  parseAppFolderUrl,
  QUICK_BAR_ID,
  type StackRecord,
  TEXT_DOCUMENT,
} from "../../shared/bookmarks/index.ts";
import { appAddress, resolveAppLink } from "../server/state/app-links.ts";
import { account, isPublicPage } from "./account.ts";
import { enterStrip } from "./enter-strip.ts";
import { updateFolderHashButtons } from "./folder-hash.ts";
import { openInternalFolderLink } from "./internal-links.ts";
import { makeItemPanel, mountDocument, showAsLast } from "./item-panel.ts";
import { neighbours } from "./neighbours.ts";
import { closePanelsAfter, panelId, panelStrip } from "./panels.ts";

/**
 * Follows a link within the account from an item's panel. A linked document opens beside that panel; everything else where it
 * lies. Answers whether the address was such a link.
 */
export async function openFolderLinkFromPanel(
  address: string,
  panel: HTMLElement,
  origin: StackRecord,
): Promise<boolean> {
  const target = resolveAppLink(address)?.item;
  const strip = panelStrip();
  const isOpen = () => strip.panels.includes(panel);
  if (target?.is_url !== TEXT_DOCUMENT || !neighbours.documents || !isOpen()) {
    return openInternalFolderLink(address, origin);
  }
  await neighbours.documents.prepare();
  if (!isOpen()) return true;
  closePanelsAfter(panel);
  const beside = makeItemPanel(target, panelId(panel));
  enterStrip(beside);
  await mountDocument(beside, target);
  if (beside.isConnected) showAsLast(beside);
  return true;
}

/** Goes back to the link from which a document was opened, when the document no longer fills the window. */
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
    await neighbours.quickBar.openShortcut(origin, isCurrent);
    return;
  }
  await account.proc.search.openStack!(record, false, { details: true, instant: true, isCurrent });
}
