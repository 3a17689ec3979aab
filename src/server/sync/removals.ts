/** Removes items, and the shortcuts that lead to them or to anything below them. */
import {
  getQuickBarOrigin,
  isPublicItem,
  LINK,
  locateStackItem,
  parseAppFolderUrl,
  QUICK_BAR_ID,
  type StackEntry,
  type StackMap,
  type StackRecord,
} from "../../../shared/bookmarks/index.ts";
import { AppState, appAddress, type SyncAnswer } from "../state/index.ts";
import { saveItems } from "./post-to-account.ts";
import type { TreeKeeper } from "./tree-keeper.ts";

/** Implements `removeItems` of the sync engine. */
export async function removeItems(
  keeper: TreeKeeper,
  ids: readonly (number | string)[],
  { parentId }: { parentId?: number } = {},
): Promise<SyncAnswer | undefined> {
  const wanted = [...new Set(ids.map(Number))];
  if (!wanted.length || wanted.some((id) => !Number.isSafeInteger(id) || id < 1)) {
    throw new Error("There is nothing to remove.");
  }
  // This ticket moves nothing, but makes answers and other moves wait until the removal is done.
  const ticket = await keeper.begin([]);
  let answer: SyncAnswer;
  try {
    const tree = AppState.bookmarks.stack!;
    const present = wanted.filter((id) => {
      const found = locateStackItem(tree, id, parentId);
      if (found && parentId !== undefined && found.parentId !== parentId) {
        throw new Error(`Item ${id} is in another folder by now.`);
      }
      return found;
    });
    if (!present.length) {
      await keeper.finish({ success: true }, ticket);
      return undefined;
    }
    answer = await saveItems("remove", { stack_id: withShortcuts(tree, present, shortcutTarget).join(",") });
  } catch (error) {
    await keeper.fail(ticket).catch((failure) => console.error("The removal could not be undone.", failure));
    throw error;
  }
  await keeper.finish(answer, ticket);
  return answer;
}

/** Returns the ids and those of all shortcuts to the items or to anything below them. */
export function withShortcuts(
  tree: StackMap,
  ids: readonly number[],
  targetOf: (record: StackRecord) => number | null,
): number[] {
  const shortcuts = new Map<number, number[]>();
  for (const parentId in tree) {
    for (const { 0: record } of Object.values<StackEntry>(tree[parentId]!)) {
      const target = targetOf(record);
      if (target !== null) shortcuts.set(target, [...(shortcuts.get(target) ?? []), record.stack_id]);
    }
  }
  const removed = new Set(ids);
  const visited = new Set<number>();
  // The list grows during the loop.
  const reached = [...ids];
  for (const id of reached) {
    if (visited.has(id)) continue;
    visited.add(id);
    for (const shortcut of shortcuts.get(id) ?? []) removed.add(shortcut);
    reached.push(...(shortcuts.get(id) ?? []), ...Object.keys(tree[id] ?? {}).map(Number));
  }
  return [...removed];
}

function shortcutTarget(record: StackRecord): number | null {
  if (record.is_url !== LINK || isPublicItem(record)) return null;
  if (record.parent_id === QUICK_BAR_ID) {
    const origin = getQuickBarOrigin(AppState.bookmarks.settings, record.stack_id);
    if (origin !== null) return origin;
  }
  // This quick test excludes most addresses.
  if (!record.value.includes("#~/")) return null;
  const link = parseAppFolderUrl(record.value, appAddress);
  return link && link.account === AppState.bookmarks.hash ? link.folderId : null;
}
