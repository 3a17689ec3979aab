/** Links that lead to a folder or an item of the open account: they open it in the lists and never a browser. */

import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import { account, resolveAppLink } from "../../server/state/index.ts";

/** Opens what an address names. False when it names no place in the open account; true also when that is gone. */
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

/** Where an address leads within the open account, in words; "" when it leads elsewhere. */
export function folderLinkDestination(address: string): string {
  const target = resolveAppLink(address);
  if (!target) return "";
  if (!target.item && !target.folder) return lang("[[This folder is no longer available. =flmissing1]]");
  const places = [...target.path, ...(target.item ? [target.item] : [])];
  return `↪ ${[lang("[[Home =d6a10b]]"), ...places.map(({ nickname }) => nickname)].join(" / ")}`;
}
