/** The addresses of the application's own pages: creates them, parses them and distinguishes them from others. */
import { sep } from "node:path";
import { fileURLToPath } from "node:url";
import type { BrowserWindow } from "electron";
import { DESKTOP_APP_HOST } from "../core/index.ts";
import { DESKTOP_FOLDER } from "../folders.ts";
import { isWindowAvailable } from "../state.ts";

/** Returns the address of the page at a relative path, which starts with "/" and may contain a query and a fragment. */
export function getDesktopAppUrl(relativePath = "/"): string {
  // Concatenated instead of resolved, because a path with two leading slashes would name another host.
  return new URL(DESKTOP_APP_HOST + relativePath.replace(/^\/+/, "")).href;
}

/** Returns the path, query and fragment of the page in a window, or "" if there is none. */
export function getWindowRelativePath(window: BrowserWindow | undefined): string {
  if (!isWindowAvailable(window)) return "";
  try {
    const { pathname, search, hash } = new URL(window.webContents.getURL());
    return pathname + search + hash;
  } catch (error) {
    console.warn("Could not read current desktop window URL.", error);
    return "";
  }
}

/** Whether an address is a page under the application's private scheme */
export function isDesktopAppUrl(address: string): boolean {
  try {
    const url = new URL(address);
    const own = new URL(DESKTOP_APP_HOST);
    return url.protocol === own.protocol && url.host === own.host;
  } catch (error) {
    console.warn("Could not parse desktop app URL.", error);
    return false;
  }
}

/**
 * Whether a file is inside a folder. The case of drive letters is ignored: Windows starts programs with either, pages
 * use uppercase.
 */
export function isFileIn(folder: string, file: string, separator: string = sep): boolean {
  const [root, path] = [folder, file].map((name) => name.replace(/^[a-z]:/, (drive) => drive.toUpperCase()));
  return path!.startsWith(root + separator);
}

/** Whether an address is a file in the folder of the main process, such as the onboarding page */
function isDesktopOwnedFileUrl(address: string): boolean {
  try {
    const url = new URL(address);
    return url.protocol === "file:" && isFileIn(DESKTOP_FOLDER, fileURLToPath(url));
  } catch (error) {
    console.warn("Could not parse desktop file URL.", error);
    return false;
  }
}

/** Whether our windows may show an address */
export function isSafeDesktopWindowUrl(address: string): boolean {
  return isDesktopAppUrl(address) || isDesktopOwnedFileUrl(address);
}

/** Returns an address for the log, without its query and fragment, which can contain secrets. */
export function withoutQuery(address: string): string {
  return address.replace(/[?#].*$/s, "");
}
