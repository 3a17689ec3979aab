/** Makes the page of a loaded account or public collection: its state, its look, its lists, and the folder that was open. */

import type { StackMap } from "../../shared/bookmarks/index.ts";
import { isYes, type LoadAnswer } from "../../shared/protocol/index.ts";
import { loadAddHelper } from "../add-helper/index.ts";
import { loadScriptBookmarkSettings } from "../bookmarks/index.ts";
import { markPageReady } from "../core/routing/index.ts";
import { sendDesktopStartupValue } from "../desktop/index.ts";
import { openTree } from "../encryption/index.ts";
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
import {
  AppState,
  announceAccountChange,
  type BookmarksState,
  settingsLoaded,
  takeTurns,
} from "../server/state/index.ts";
import { forgetWaitingAddress, waitingAddress } from "../server/waiting/index.ts";
import { endLoading, isOpeningDocument } from "./load-state.ts";
import { optional } from "./optional.ts";
import { applyHeaderPinned, isHeaderPinned } from "./pinned-header.ts";
import { readyFeatures } from "./run-features.ts";
import { applyStickyStacks } from "./sticky-lists.ts";

export interface ApplyOptions {
  /** The account is on its way to or from encryption. */
  isConverting: boolean;
  /**
   * The account has been taken over and its first list is there, but does nothing yet. This gives it into people's hands, and
   * answers whether they have opened something.
   */
  release?: () => boolean;
}

const state = AppState.bookmarks as BookmarksState;

/** Members that hold operations, and the name by which an answer would reach what all objects share. */
const KEPT: ReadonlySet<string> = new Set(["proc", "stackMenu", "__proto__"]);

/** The members of the state that the last load has brought. */
let loadedMembers: string[] = [];

/** Makes an account or collection the open one, in its own look and without its items. Nothing of the one before stays. */
export async function takeOverAccount(answer: LoadAnswer, visit: AbortSignal): Promise<void> {
  // The tree and the cursor that belongs to it come together, later.
  const { stack: _stack, sync: _sync, ...account } = answer;
  const members = state as unknown as Record<string, unknown>;
  for (const member of loadedMembers) delete members[member];
  loadedMembers = Object.keys(account).filter((name) => !KEPT.has(name) && typeof members[name] !== "function");
  for (const member of loadedMembers) members[member] = account[member as keyof typeof account];
  settingsLoaded();
  state.stack = {};
  startPath(Number(account.parent_id ?? 0));

  const isPublic = account.layout === "public";
  const features = state.features[account.layout];
  const mayWrite = isPublic && isYes(state.web_feed_can_write);
  state.lof = mayWrite ? { ...features, new_stack: true, delete_stack: true, edit_stack: true } : features;
  document.body.classList.toggle("public-layout", isPublic);
  document.body.classList.toggle("e2ee", Boolean(account.key_check));
  // Public collections have choices of their own.
  applyHeaderPinned(isHeaderPinned());
  applyStickyStacks();
  setPageFaviconFromOwner(state);
  await loadScriptBookmarkSettings(state);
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
 * Shows the first list of an account that has been taken over. With a cursor the tree is whole, and follows the account's
 * events from then on.
 */
export async function showFirstList(stack: StackMap, sync: number | undefined, visit: AbortSignal): Promise<void> {
  const openRest = openTree(stack);
  Object.assign(state, { stack, sync });
  // Another try may have come as far as this.
  clearPanels();
  await loadMenu(true);
  visit.throwIfAborted();
  openRest();
  if (!isOpeningDocument()) markPageReady();
}

/** Shows what a load has answered, and opens what the address names or somebody has pinned. */
export async function applyLoadedLists(
  answer: LoadAnswer,
  { isConverting, release }: ApplyOptions,
  visit: AbortSignal,
): Promise<void> {
  const { stack, sync } = answer;
  const endTurn = takeTurns();
  if (!release) await takeOverAccount(answer, visit);
  if (release) {
    openTree(stack)();
    Object.assign(state, { stack, sync });
    renewSelection();
    // Every open one: by keyboard, somebody may have opened a folder already.
    checkLoadMoreStacks();
  } else await showFirstList(stack, sync, visit);
  state.loaded = true;
  const instant = isOpeningDocument();
  if (!instant || isConverting) endLoading();
  if (isConverting) {
    // Now that the tree is there: in an empty one nothing would be left to convert.
    await announceAccountChange("encryption", { step: "converting" }, false);
    visit.throwIfAborted();
  }

  bindFolderHashChange();
  const focused = document.activeElement;
  // Who has opened something or searches already isn't led elsewhere.
  if (!release?.() && !isSearching() && !(await openFolderHash({ instant }))) await openPinnedFolder();
  visit.throwIfAborted();
  endLoading();
  // What has opened may have moved the first list out of view, and the focus with it. Whoever has led that elsewhere keeps it.
  const list = focused?.closest("#menuStack > .menuList");
  if (list && list !== folderPanels().at(-1) && document.activeElement === focused) focusOpenItem();
  // A large tree has taken a while to open.
  await endTurn();
  await readyFeatures(visit);
  visit.throwIfAborted();
}

/** What has waited for an account to be there and set up. Answers whether somebody adds something now. */
export async function offerWhatWaits({ created }: LoadAnswer, visit: AbortSignal): Promise<boolean> {
  const isAdding = await optional("The waiting address could not be offered.", () => offerWaitingAddress(visit));
  visit.throwIfAborted();
  await optional("Automatic updates could not be offered.", () => sendDesktopStartupValue(created));
  visit.throwIfAborted();
  return isAdding === true;
}

/** Offers the address with which somebody has come here for adding. Answers whether it did. */
async function offerWaitingAddress(visit: AbortSignal): Promise<boolean> {
  const url = await waitingAddress();
  if (!url || visit.aborted) return false;
  const helper = await loadAddHelper();
  if (visit.aborted) return false;
  const parentId = Number(state.currentList?.getAttribute("parent_id") ?? state.intParent);
  // Until the form has it, it waits for the next start.
  const isTaken = await helper.open({ initialDraft: { url, parentId }, onSaved: forgetWaitingAddress });
  if (isTaken) forgetWaitingAddress();
  return true;
}
