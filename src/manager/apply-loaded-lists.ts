/** Shows a loaded account or public collection: its state, its look, its lists, and the folder that was open last. */
import { isPublicItem, locateStackItem, type StackEntry, type StackMap } from "../../shared/bookmarks/index.ts";
import { isYes, type LoadAnswer } from "../../shared/protocol/index.ts";
import { loadAddHelper } from "../add-helper/index.ts";
import { loadScriptBookmarkSettings } from "../bookmarks/index.ts";
import { markPageReady } from "../core/routing/index.ts";
import { sendDesktopStartupValue } from "../desktop/index.ts";
import { decryptTree } from "../encryption/index.ts";
import {
  applyAccountDisplaySettings,
  bindFolderHashChange,
  checkLoadMoreStacks,
  clearPanels,
  focusOpenItem,
  folderPanels,
  isSearching,
  loadMenu,
  openFolderHash,
  openPinnedFolder,
  renewSelection,
  setPageFaviconFromOwner,
  startPath,
} from "../lists/index.ts";
import { account, announceAccountChange, settingsLoaded, startLongTask } from "../server/state/index.ts";
import { forgetWaitingAddress, waitingAddress } from "../server/waiting/index.ts";
import { endLoading, isOpeningDocument } from "./load-state.ts";
import { optional } from "./optional.ts";
import { applyHeaderPinned, isHeaderPinned } from "./pinned-header.ts";
import { notifyFeaturesReady } from "./run-features.ts";
import { applyStickyStacks } from "./sticky-lists.ts";

export interface ApplyOptions {
  /** The account is being converted to or from encryption */
  isConverting: boolean;
  /**
   * Set if the first list is already visible, but doesn't react yet. Makes it usable, and returns whether the user has
   * already opened something.
   */
  release?: () => boolean;
}

/** Members with operations, and a name that would give an answer access to the prototype of all objects */
const KEPT: ReadonlySet<string> = new Set(["proc", "stackMenu", "__proto__"]);

/** The members of the state that came with the last load */
let loadedMembers: string[] = [];

/**
 * Makes an account or collection the open one, with its look but without its items. Removes everything of the previous
 * one.
 */
export async function openLoadedAccount(answer: LoadAnswer, visit: AbortSignal): Promise<void> {
  // The tree and its cursor are set together, later.
  const { stack: _stack, sync: _sync, ...loaded } = answer;
  const members = account as unknown as Record<string, unknown>;
  for (const member of loadedMembers) delete members[member];
  loadedMembers = Object.keys(loaded).filter((name) => !KEPT.has(name) && typeof members[name] !== "function");
  for (const member of loadedMembers) members[member] = loaded[member as keyof typeof loaded];
  settingsLoaded();
  account.stack = {};
  startPath(Number(loaded.parent_id ?? 0));

  const isPublic = loaded.layout === "public";
  const features = account.features[loaded.layout];
  const mayWrite = isPublic && isYes(account.web_feed_can_write);
  account.lof = mayWrite ? { ...features, new_stack: true, delete_stack: true, edit_stack: true } : features;
  document.body.classList.toggle("public-layout", isPublic);
  document.body.classList.toggle("e2ee", Boolean(loaded.key_check));
  // Public collections have their own settings.
  applyHeaderPinned(isHeaderPinned());
  applyStickyStacks();
  setPageFaviconFromOwner(account);
  await loadScriptBookmarkSettings(account);
  visit.throwIfAborted();
  if (isPublic) {
    const { showCollection } = await import("../sharing/visitors/index.ts");
    visit.throwIfAborted();
    showCollection(visit);
    return;
  }
  applyAccountDisplaySettings();
}

/**
 * Shows the first list of an account. If there is a cursor, the tree is complete, and the account's events are applied
 * from now on.
 */
export async function showFirstList(stack: StackMap, sync: number | undefined, visit: AbortSignal): Promise<void> {
  const openRest = decryptTree(stack);
  Object.assign(account, { stack, sync });
  // An earlier attempt may have come this far.
  clearPanels();
  await loadMenu(true);
  visit.throwIfAborted();
  openRest();
  if (!isOpeningDocument()) markPageReady();
}

/**
 * Puts the items that are already shown into the complete tree, because the user may have edited them by keyboard. They
 * get the places that they have there, because the next events start from these. If a public collection has been opened,
 * its items are left out, so it becomes a link again, and the next click loads them.
 */
function keepShownItems(shown: StackMap, tree: StackMap): void {
  for (const parentId in shown) {
    for (const { 0: item } of Object.values<StackEntry>(shown[parentId]!)) {
      const found = locateStackItem(tree, item.stack_id, parentId);
      if (!found || isPublicItem(item)) continue;
      const { is_url, order_id } = found.item;
      const place = { parent_id: found.parentId, order_id, is_url };
      Object.assign(tree[found.parentId]![item.stack_id]!, { 0: Object.assign(item, place) });
    }
  }
}

/** Shows a loaded account, and opens the item in the address or the pinned one. */
export async function applyLoadedLists(
  answer: LoadAnswer,
  { isConverting, release }: ApplyOptions,
  visit: AbortSignal,
): Promise<void> {
  const { stack, sync } = answer;
  const endTurn = startLongTask();
  if (!release) await openLoadedAccount(answer, visit);
  if (release) {
    keepShownItems(account.stack, stack);
    decryptTree(stack)();
    Object.assign(account, { stack, sync });
    renewSelection();
    // Check all open lists, because the user may have opened a folder by keyboard.
    checkLoadMoreStacks();
  } else await showFirstList(stack, sync, visit);
  account.loaded = true;
  const instant = isOpeningDocument();
  if (!instant || isConverting) endLoading();
  if (isConverting) {
    // Only now, because an empty tree would have nothing to convert.
    await announceAccountChange("encryption", { step: "converting" }, false);
    visit.throwIfAborted();
  }

  bindFolderHashChange();
  const focused = document.activeElement;
  // Don't interrupt a user who has opened something or is searching.
  if (!release?.() && !isSearching() && !(await openFolderHash({ instant }))) await openPinnedFolder();
  visit.throwIfAborted();
  endLoading();
  // Opening may have scrolled the first list out of view, and the focus with it. If the user has moved the focus, leave
  // it there.
  const list = focused?.closest("#menuStack > .menuList");
  if (list && list !== folderPanels().at(-1) && document.activeElement === focused) focusOpenItem();
  // Opening a large tree has taken a while.
  await endTurn();
  await notifyFeaturesReady(visit);
  visit.throwIfAborted();
}

/** Offers what was waiting for the account to be ready. Resolves with whether the user is adding something now. */
export async function offerPendingActions({ created }: LoadAnswer, visit: AbortSignal): Promise<boolean> {
  const isAdding = await optional("The waiting address could not be offered.", () => offerWaitingAddress(visit));
  visit.throwIfAborted();
  await optional("Automatic updates could not be offered.", () => sendDesktopStartupValue(created));
  visit.throwIfAborted();
  return isAdding === true;
}

/** Offers to add the address that the page was opened with. Resolves with whether there was one. */
async function offerWaitingAddress(visit: AbortSignal): Promise<boolean> {
  const url = await waitingAddress();
  if (!url || visit.aborted) return false;
  const helper = await loadAddHelper();
  if (visit.aborted) return false;
  const parentId = Number(account.currentList?.getAttribute("parent_id") ?? account.intParent);
  // Until the form has accepted it, the address is kept for the next start.
  const isTaken = await helper.open({ initialDraft: { url, parentId }, onSaved: forgetWaitingAddress });
  if (isTaken) forgetWaitingAddress();
  return true;
}
