/** Where the application's own files lie. The main process is one bundled file, so both follow from its place. */
import { join } from "node:path";

/** The main process, the bridge script, the onboarding page and the icons. */
export const DESKTOP_FOLDER: string = import.meta.dirname;
/** The pages that are served under the app scheme. */
export const PAGE_FOLDER: string = join(DESKTOP_FOLDER, "..", "desktop-dist");
