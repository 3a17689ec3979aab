/** Opens the addresses of bookmarks, with a message if that fails. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { isPublicContext, isScriptUrl, openBookmarkUrl } from "../../bookmarks/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { isOutsideDesktop } from "../../core/preferences/index.ts";
import { lang } from "../../core/texts/index.ts";
import { openDesktopExternalUrl } from "../../desktop/index.ts";
import { mayLeave } from "../../server/requests/index.ts";
import { opensInThisTab } from "./open-behavior.ts";

/** Opens a bookmark's address outside the page. The record tells who has written code in it. */
export async function openAddress(address: string, record?: StackRecord): Promise<void> {
  if (isScriptUrl(address)) {
    await openBookmarkUrl(address, { publicCollection: isPublicContext(record) });
  } else if (isOutsideDesktop) {
    window.open(address, "_blank", "noopener,noreferrer");
  } else if (!(await openDesktopExternalUrl(address))) {
    const text = "[[Dovenix can only open web addresses. Copy this one into the program it belongs to. =lstadr]]";
    showHardMessage(lang(text));
  }
}

/**
 * Opens a link's address in a new tab, or in this one after everything has been saved, depending on the user's
 * settings.
 */
export async function openInPreferredTab(address: string): Promise<void> {
  if (!opensInThisTab(address)) await openAddress(address);
  else if (await mayLeave()) window.open(address, "_self", "noreferrer");
}
