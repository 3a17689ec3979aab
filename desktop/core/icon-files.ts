/** The application's icons, which are next to the main process. */
import { join } from "node:path";
import { DESKTOP_FOLDER } from "../folders.ts";
import { IS_DEV_BUILD } from "./build-info.ts";
import { IS_WINDOWS } from "./platform.ts";

/** Returns the path of a file in the icon folder. */
export function getDesktopAssetPath(fileName: string): string {
  return join(DESKTOP_FOLDER, "assets", fileName);
}

/** The icon of the application's windows */
export function getAppIconFileName(): string {
  if (IS_WINDOWS) return "dovenix.ico";
  return IS_DEV_BUILD ? "dovenix-dev.png" : "dovenix.png";
}
