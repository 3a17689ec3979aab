/** The folders that a link can be moved to. The list is made once for each change of the folders, not for each opening. */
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

/** Folders came, went, moved or have other names. */
export function forgetFolderLocations(): void {
  made = undefined;
}

/** Where the open tree begins. */
function topFolder(): number {
  return Number(account.parent_id ?? ROOT_ID);
}

/** What a folder is called in the fields in which people choose one: they know the top of every tree as the root. */
export function inFolderField(folderId: number): number {
  return folderId === topFolder() ? ROOT_ID : folderId;
}

/** The folder that was chosen in such a field. */
export function fromFolderField(chosenId: number): number {
  return chosenId === ROOT_ID ? topFolder() : chosenId;
}
