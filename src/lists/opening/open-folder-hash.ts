/** Opens the item in the page's address when the lists have loaded, and whenever the address changes. */
import {
  decodeFolderToken,
  FOLDER,
  locateStackItem,
  parseFolderLinkHash,
  replaceLocationHash,
  TEXT_DOCUMENT,
} from "../../../shared/bookmarks/index.ts";
import { account } from "../../server/state/index.ts";
import { endPathAt } from "../panels/open-path.ts";
import { panelKindOf } from "../panels/panel-kinds.ts";
import { closePanelsAfter, markOpenRow, panelStrip } from "../panels/panels.ts";
import { currentFolderHashId, hasFolderHash, updateFolderHashButtons } from "./folder-hash.ts";

let isOpening = false;
/** The address has changed again in the meantime. */
let isQueued = false;

/** Opens the item in the page's address. Resolves with false if there is none. */
export async function openFolderHash({ instant = false } = {}): Promise<boolean> {
  const { hash } = location;
  const link = parseFolderLinkHash(hash);
  const id = link?.id ?? decodeFolderToken(hash);
  const record = id ? locateStackItem(account.stack, id)?.item : undefined;
  if (link && record?.is_url !== TEXT_DOCUMENT) {
    // Only documents can fill the window, so restore the hash from before.
    replaceLocationHash(link.previous);
    updateFolderHashButtons();
    return hasFolderHash() && openFolderHash({ instant });
  }
  if (!record) return false;

  const { hash: accountHash } = account;
  const isCurrent = () => account.hash === accountHash && !account.unloading && location.hash === hash;
  await account.proc.search.openStack!(record, record.is_url === FOLDER, {
    details: true,
    isCurrent,
    instant,
    documentOrigin: link?.origin,
  });
  if (link && isCurrent()) panelKindOf(record)?.expandFromHash?.(id);
  return true;
}

/**
 * Opens the item in the page's address. Only one opening runs at a time; changes during it cause another one for the
 * latest address.
 */
export async function openFolderHashFromRoot(): Promise<boolean> {
  if (isOpening) {
    isQueued = true;
    return false;
  }
  isOpening = true;
  let hasOpened: boolean;
  try {
    hasOpened = await followHash();
  } finally {
    isOpening = false;
  }
  if (!isQueued) return hasOpened;
  isQueued = false;
  return openFolderHashFromRoot();
}

/**
 * Follows every change of the page's address from now on. Called for each screen with lists when its account is loaded.
 */
export function bindFolderHashChange(): void {
  window.removeEventListener("hashchange", onHashChange);
  window.addEventListener("hashchange", onHashChange);
}

function onHashChange(): void {
  // Until the lists have loaded, the account's loading opens the item in the address itself.
  if (panelStrip()?.panels.length && !account.unloading) void openFolderHashFromRoot();
}

async function followHash(): Promise<boolean> {
  try {
    if (parseFolderLinkHash(location.hash)) return await openFolderHash();
    if (!hasFolderHash()) return false;
    if (isInsideCurrentFolder(currentFolderHashId())) {
      // Search results may cover the item.
      if (account.boolSearchOpen) account.proc.search.closeSearch?.();
      return true;
    }
    closePanelsAfterRoot();
    return await openFolderHash();
  } finally {
    updateFolderHashButtons();
  }
}

/** Whether a folder is the current folder or contains it */
function isInsideCurrentFolder(id: number): boolean {
  const seen = new Set<number>();
  for (let folder = account.intParent; folder && !seen.has(folder); ) {
    if (folder === id) return true;
    seen.add(folder);
    folder = locateStackItem(account.stack, folder)?.parentId ?? 0;
  }
  return false;
}

function closePanelsAfterRoot(): void {
  const [root] = panelStrip().panels;
  if (!root) return;
  closePanelsAfter(root);
  markOpenRow(root);
  endPathAt(root);
}
