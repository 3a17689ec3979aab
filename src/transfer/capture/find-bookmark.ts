/** Finds an address among the account's bookmarks, before it is offered for saving again. */
import {
  FOLDER,
  isPublicItem,
  LINK,
  ROOT_ID,
  type StackMap,
  type StackRecord,
} from "../../../shared/bookmarks/index.ts";
import { asOwnItem } from "../own-items.ts";

export interface BookmarkLocation {
  bookmark: StackRecord;
  /** The names of its folders, outermost first; none at the top level */
  folderNames: string[];
}

interface Frame {
  id: number;
  name: string;
  parent?: Frame;
}

function recordsIn(tree: StackMap, folderId: number): StackRecord[] {
  return Object.values(tree[folderId] ?? {}).flatMap(({ 0: record }) => record ?? []);
}

function isBookmarkOf(record: StackRecord, address: string): boolean {
  return record.value === address && Number(asOwnItem(record).is_url) === LINK;
}

/** The first bookmark with exactly this address, in any folder */
export function findBookmarkByUrl(tree: StackMap | undefined, address: string): StackRecord | false {
  if (!tree) return false;
  // Numeric keys are sorted by id; the shortcuts of the quick bar come last.
  for (const id of Object.keys(tree).map(Number)) {
    const found = recordsIn(tree, id).find((record) => isBookmarkOf(record, address));
    if (found) return found;
  }
  return false;
}

/**
 * All of the account's bookmarks with exactly this address that can be reached from the root, with those of a folder
 * before those further down
 */
export function findBookmarkLocations(tree: StackMap, address: string): BookmarkLocation[] {
  const found: BookmarkLocation[] = [];
  const visited = new Set([ROOT_ID]);
  const frames: Frame[] = [{ id: ROOT_ID, name: "" }];
  for (let frame = frames.pop(); frame; frame = frames.pop()) {
    for (const record of recordsIn(tree, frame.id)) {
      if (isPublicItem(record)) continue;
      if (isBookmarkOf(record, address)) found.push({ bookmark: record, folderNames: namesTo(frame) });
      const id = Number(record.stack_id);
      if (Number(record.is_url) !== FOLDER || id <= 0 || visited.has(id)) continue;
      visited.add(id);
      frames.push({ id, name: record.nickname, parent: frame });
    }
  }
  return found;
}

function namesTo(folder: Frame): string[] {
  const names: string[] = [];
  for (let frame = folder; frame.parent; frame = frame.parent) names.unshift(frame.name);
  return names;
}
