/** The folders that a link can be moved to. The list is made once for each change of the folders, not for each opening. */
import type { StackMap } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import { account } from "../../server/state/index.ts";
import { buildFolderLocations, type FolderLocation } from "../../suggestions/index.ts";

let made: { tree: StackMap; locations: readonly FolderLocation[] } | undefined;

export function folderLocations(): readonly FolderLocation[] {
  const { stack: tree } = account;
  if (made?.tree !== tree) {
    const names = [lang("[[Home =d6a10b]]"), lang("[[Untitled folder =fnvunt]]")] as const;
    made = { tree, locations: buildFolderLocations(tree, ...names) };
  }
  return made.locations;
}

/** Folders came, went, moved or have other names. */
export function forgetFolderLocations(): void {
  made = undefined;
}
