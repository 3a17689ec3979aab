/** The folder in which an order through all folders starts, and how it is chosen */
import {
  locateStackItem,
  type StackChildren,
  type StackMap,
  type StackRecord,
} from "../../../../shared/bookmarks/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { account } from "../../../server/state/index.ts";
import { buildFolderLocations } from "../../../suggestions/index.ts";
import type { FolderPin, PlaybackFolders } from "../../types/index.ts";
import { flattenFolder, isPlainFolder } from "../queue/index.ts";

const SEPARATOR = " › ";

/** `isReached`: the folder is below the queue's root. Otherwise nothing plays until another one is chosen. */
export interface FolderPinRecord extends FolderPin {
  isReached: boolean;
}

const allFolders = () => lang("[[All folders =mcorder5]]");
const untitled = () => lang("[[Untitled folder =fnvunt]]");

/** The path from a root down to a plain folder; null if there is none */
function wayTo(tree: StackMap, root: number, folderId: number): StackRecord[] | null {
  const way: StackRecord[] = [];
  const seen = new Set<number>();
  for (let id = folderId; id !== root; ) {
    const folder = seen.has(id) ? undefined : locateStackItem(tree, id)?.item;
    if (!folder || !isPlainFolder(folder)) return null;
    seen.add(id);
    way.unshift(folder);
    id = folder.parent_id;
  }
  return way;
}

/** Describes a pinned folder with its current data. */
export function describePin(tree: StackMap, root: string, folderId: string): FolderPinRecord {
  const way = wayTo(tree, Number(root), Number(folderId));
  if (!way?.length) {
    const path = way ? allFolders() : lang("[[This folder no longer exists =mcpin1]]");
    return { id: folderId, path, isReached: false };
  }
  const names = way.map(({ nickname }) => nickname?.trim() || untitled());
  return { id: folderId, path: [allFolders(), ...names].join(SEPARATOR), isReached: true };
}

/** The folders below a queue's root, for the folder tree. In the tree, the root has the id 0. */
export function playbackFolders(root: string, openId: PlaybackFolders["openId"]): PlaybackFolders {
  return {
    openId,
    getLocations() {
      const children: Record<number, Record<number, StackChildren[number]>> = {};
      for (const folder of flattenFolder(account.stack, root).filter(isPlainFolder)) {
        const parent_id = folder.parent_id === Number(root) ? 0 : folder.parent_id;
        children[parent_id] ??= {};
        children[parent_id][folder.stack_id] = [{ ...folder, parent_id }];
      }
      return buildFolderLocations(children, allFolders(), untitled());
    },
    previewFor(folderId) {
      const id = folderId || Number(root);
      return wayTo(account.stack, Number(root), id) && { stacks: account.stack, folderId: id, iconRenderer: account };
    },
  };
}
