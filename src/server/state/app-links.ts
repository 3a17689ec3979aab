/** Links to folders of the open account, for the lists, the details view and for adding bookmarks. */
import {
  type AppFolderLinkTarget,
  buildAppFolderUrl,
  parseAppFolderUrl,
  resolveAppFolderUrl,
} from "../../../shared/bookmarks/index.ts";
import { serverAddress } from "../../core/addresses/index.ts";
import { AppState } from "./app-state.ts";

/** The base of links to folders. The account server also serves the pages to any browser. */
export const appAddress = new URL(serverAddress).origin;

/** Returns the address that opens a folder or item of the open account from anywhere. */
export function folderAppLink(folderId: number | string): string {
  return buildAppFolderUrl(folderId, AppState.bookmarks.hash ?? "", appAddress);
}

/** Whether an address links to a folder of any account */
export function isAppFolderLink(address: string): boolean {
  return parseAppFolderUrl(address, appAddress) !== null;
}

/** Returns the folder or item of the open account that an address links to, or null. */
export function resolveAppLink(address: string): AppFolderLinkTarget | null {
  const { layout, hash = "", stack = {} } = AppState.bookmarks;
  if (layout === "public") return null;
  return resolveAppFolderUrl(address, { appUrl: appAddress, account: hash, stacks: stack, allowItems: true });
}
