/**
 * Decrypts the tree of an encrypted account while the user is already looking at it. With tens of thousands of items,
 * this takes a while, so visible items come first and the rest follows in the background. An account that isn't
 * encrypted is ready immediately.
 */
import { childrenInOrder, type StackMap } from "../../../shared/bookmarks/index.ts";
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { AppState } from "../../server/state/index.ts";

/** The tree that is being decrypted, and a promise for its end */
let opening: { tree: StackMap; done: Promise<unknown> } | undefined;

/**
 * Decrypts a tree. Items that aren't encrypted are ready when this returns. Until the returned function is called, only
 * visible folders are decrypted.
 */
export function decryptTree(tree: StackMap): () => void {
  let openRest = () => {};
  const isTime = new Promise<void>((resolve) => {
    openRest = resolve;
  });
  const own = { tree, done: AppState.security!.decryptStacks(tree, isTime).catch(reportCaughtError) };
  opening = own;
  void own.done.then(() => {
    if (opening === own) opening = undefined;
  });
  return openRest;
}

/**
 * Decrypts the first `count` items of a folder, or all of them, before any others. Returns undefined if they are
 * already decrypted.
 */
export function decryptFolder(folderId: number, count?: number): Promise<unknown> | undefined {
  if (!opening) return undefined;
  const sealed = childrenInOrder(opening.tree, folderId)
    .slice(0, count)
    .filter(({ decrypted }) => !decrypted);
  return sealed.length ? Promise.all(sealed.map(AppState.security!.decryptStack)) : undefined;
}

/** Whether some texts haven't been decrypted yet */
export function isTreeDecrypting(): boolean {
  return opening !== undefined;
}

/** Resolves when the whole tree is decrypted. Await this before searching, sorting or analyzing it. */
export async function wholeTreeDecrypted(): Promise<void> {
  await opening?.done;
}
