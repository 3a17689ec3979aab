/** All windows and frames. This is a separate module because the classes import the application, which imports this. */
import type { BrowserWindow } from "./browser-window.ts";
import type { WebContents } from "./web-contents.ts";
import type { WebFrame } from "./web-frame.ts";

/** Windows by id */
export const windows = new Map<number, BrowserWindow>();
/** Frames by Chromium's id, each with its page */
export const frames = new Map<string, { contents: WebContents; frame: WebFrame }>();
/** Addresses for which pages have requested a new window, until the first request of that window arrives */
export const refusedWindows = new Set<string>();
