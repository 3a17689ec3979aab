/** Links to a folder or an item of the open account. They open it in the lists instead of in a browser. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import { account, resolveAppLink } from "../../server/state/index.ts";

/**
 * Opens the item that an address refers to. Returns false if the address doesn't refer to the open account; true even
 * if the item no longer exists.
 */
export function openInternalFolderLink(address: string, origin?: StackRecord): boolean {
  const target = resolveAppLink(address);
  if (!target) return false;
  const record = target.item ?? target.folder;
  if (record) {
    const options = { details: true, documentOrigin: origin?.stack_id };
    void account.proc.search.openStack!(record, !target.item, options);
  }
  return true;
}

/** A description of the item that an address leads to in the open account; "" if it leads elsewhere */
export function folderLinkDestination(address: string): string {
  const target = resolveAppLink(address);
  if (!target) return "";
  if (!target.item && !target.folder) return lang("[[This folder is no longer available. =flmissing1]]");
  const places = [...target.path, ...(target.item ? [target.item] : [])];
  return `↪ ${[lang("[[Home =d6a10b]]"), ...places.map(({ nickname }) => nickname)].join(" / ")}`;
}
