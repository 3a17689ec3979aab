/** The menu of a folder in the path: the folder itself, and its siblings */
import { lang } from "../../core/texts/index.ts";
import { fill, makeElement } from "../../core/ui/index.ts";
import type { FolderChoice } from "./folder-choice.ts";
import { siblingFolders } from "./folder-map.ts";
import { fillWithRows, makeFolderRow } from "./folder-rows.ts";
import { FOLDER_NAVIGATOR as BASE } from "./types.ts";

/** Fills the menu of the folder with this id. Long lists are filled in steps until the signal aborts. */
export function fillFolderMenu(choice: FolderChoice, id: number, content: HTMLElement, signal: AbortSignal): void {
  const { folderId, map, pending, typed } = choice;
  const folder = map.byId[id];
  const isCurrent = id === folderId && !pending.length && !typed.trim();
  if (folder && !isCurrent) {
    const row = makeFolderRow(folder, "open-folder", "menuitem", {
      label: lang("[[Open folder =3c1b40]]"),
      meta: folder.name,
      className: `${BASE}-open-folder`,
    });
    row.ariaLabel = fill(lang("[[Open {path} =fnvopn]]"), { path: folder.path });
    content.append(row);
  }
  const siblings = siblingFolders(id, map.entries, map.byId);
  const folders = folder && !siblings.includes(folder) ? [folder, ...siblings] : siblings;
  const end = document.createComment("");
  content.append(end);
  if (!folders.length) {
    end.before(makeElement("p", `${BASE}-empty`, lang("[[No other folders at this level =79ce21]]")));
  }
  const makeRow = (each: (typeof folders)[number]) =>
    makeFolderRow(each, "choose-folder", "menuitem", { selected: each.id === id });
  fillWithRows(end, folders, makeRow, signal);
}
