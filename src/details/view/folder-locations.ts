/** The folders to which a link can be moved. The list is only rebuilt when folders change. */
import { ROOT_ID, type StackMap } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import { account } from "../../server/state/index.ts";
import { buildFolderLocations, type FolderLocation } from "../../suggestions/index.ts";

let made: { tree: StackMap; locations: readonly FolderLocation[] } | undefined;

export function folderLocations(): readonly FolderLocation[] {
  const { stack: tree } = account;
  if (made?.tree !== tree) {
    const names = [lang("[[Home =d6a10b]]"), lang("[[Untitled folder =fnvunt]]")] as const;
    const top = topFolder();
    const locations = buildFolderLocations(tree, ...names).map((folder) =>
      folder.parentId === top ? { ...folder, parentId: ROOT_ID } : folder,
    );
    made = { tree, locations };
  }
  return made.locations;
}

/** Call this when folders were added, deleted, moved or renamed. */
export function forgetFolderLocations(): void {
  made = undefined;
}

/** The root of the open tree */
function topFolder(): number {
  return Number(account.parent_id ?? ROOT_ID);
}

/** Converts a folder's id for fields in which a folder is chosen. They regard the top of every tree as the root. */
export function toFolderFieldId(folderId: number): number {
  return folderId === topFolder() ? ROOT_ID : folderId;
}

/** Converts the id chosen in such a field to the folder's id. */
export function fromFolderFieldId(chosenId: number): number {
  return chosenId === ROOT_ID ? topFolder() : chosenId;
}
