/** Folder links of the open account, as the lists, the details view and adding bookmarks use them. */

import {
  type AppFolderLinkTarget,
  buildAppFolderUrl,
  parseAppFolderUrl,
  resolveAppFolderUrl,
} from "../../../shared/bookmarks/index.ts";
import { serverAddress } from "../../core/addresses/index.ts";
import { AppState } from "./app-state.ts";

/** Where links to folders lead: the account server also serves the pages, to any browser. */
export const appAddress = new URL(serverAddress).origin;

/** The address under which a folder or item of the open account opens from anywhere. */
export function folderAppLink(folderId: number | string): string {
  return buildAppFolderUrl(folderId, AppState.bookmarks.hash ?? "", appAddress);
}

/** Whether an address is a link to a folder, of whichever account. */
export function isAppFolderLink(address: string): boolean {
  return parseAppFolderUrl(address, appAddress) !== null;
}

/** What an address stands for in the open account, or null. */
export function resolveAppLink(address: string): AppFolderLinkTarget | null {
  const { layout, hash = "", stack = {} } = AppState.bookmarks;
  if (layout === "public") return null;
  return resolveAppFolderUrl(address, { appUrl: appAddress, account: hash, stacks: stack, allowItems: true });
}
