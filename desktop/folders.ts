/**
 * The folders of the application's own files. Both are found relative to the main process, which is a single bundled
 * file.
 */
import { join } from "node:path";

/** Contains the main process, the bridge script, the onboarding page and the icons */
export const DESKTOP_FOLDER: string = import.meta.dirname;
/** Contains the pages that are served under the app scheme */
export const PAGE_FOLDER: string = join(DESKTOP_FOLDER, "..", "desktop-dist");
