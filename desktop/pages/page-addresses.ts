/** The addresses of the application's own pages: building them, reading them, telling them from foreign ones. */
import { sep } from "node:path";
import { fileURLToPath } from "node:url";
import type { BrowserWindow } from "electron";
import { DESKTOP_APP_HOST } from "../core/index.ts";
import { DESKTOP_FOLDER } from "../folders.ts";
import { isWindowAvailable } from "../state.ts";

/** The page address of a relative path, which begins with "/" and may have a query and a fragment. */
export function getDesktopAppUrl(relativePath = "/"): string {
  // Joined, not resolved: a path with two leading slashes would name another host.
  return new URL(DESKTOP_APP_HOST + relativePath.replace(/^\/+/, "")).href;
}

/** Path, query and fragment of the page that a window shows; "" when there is none. */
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

/** Whether the address is a page under the application's private scheme. */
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

/** Whether the file lies in the folder. Windows starts programs under drive letters of either case, pages show large ones. */
export function isFileIn(folder: string, file: string, separator: string = sep): boolean {
  const [root, path] = [folder, file].map((name) => name.replace(/^[a-z]:/, (drive) => drive.toUpperCase()));
  return path!.startsWith(root + separator);
}

/** Whether the address is a file inside the folder of the main process, such as the onboarding page. */
function isDesktopOwnedFileUrl(address: string): boolean {
  try {
    const url = new URL(address);
    return url.protocol === "file:" && isFileIn(DESKTOP_FOLDER, fileURLToPath(url));
  } catch (error) {
    console.warn("Could not parse desktop file URL.", error);
    return false;
  }
}

/** Whether the address is one that our windows may show. */
export function isSafeDesktopWindowUrl(address: string): boolean {
  return isDesktopAppUrl(address) || isDesktopOwnedFileUrl(address);
}

/** The address as it may appear in a log: without its query and fragment, which can hold secrets. */
export function withoutQuery(address: string): string {
  return address.replace(/[?#].*$/s, "");
}
