/**
 * Opens the tree of an encrypted account while people look at it already. Opening takes a while for each text, and ten thousands of
 * items have many: what is to be shown comes first, the rest follows by itself. An account that isn't encrypted is open at once.
 */
import { childrenInOrder, type StackMap } from "../../../shared/bookmarks/index.ts";
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { AppState } from "../../server/state/index.ts";

/** The tree that is being opened, and when all of it is. */
let opening: { tree: StackMap; done: Promise<unknown> } | undefined;

/**
 * Opens a tree. What isn't sealed is open when this returns, the rest once the returned function has been called: until then only what
 * somebody looks at is opened.
 */
export function openTree(tree: StackMap): () => void {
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

/** Opens a folder's items, all or the first ones, ahead of all others. Answers nothing when they are open already. */
export function openFolder(folderId: number, count?: number): Promise<unknown> | undefined {
  if (!opening) return undefined;
  const sealed = childrenInOrder(opening.tree, folderId)
    .slice(0, count)
    .filter(({ decrypted }) => !decrypted);
  return sealed.length ? Promise.all(sealed.map(AppState.security!.decryptStack)) : undefined;
}

/** Whether texts are still missing somewhere. */
export function isTreeOpening(): boolean {
  return opening !== undefined;
}

/** Resolves when the whole tree is open: for those who search it, sort it or learn from it. */
export async function wholeTreeOpen(): Promise<void> {
  await opening?.done;
}
