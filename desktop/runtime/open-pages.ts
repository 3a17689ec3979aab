/** The windows and frames that exist. They stand apart from their classes, which ask the application, which asks these. */
import type { BrowserWindow } from "./browser-window.ts";
import type { WebContents } from "./web-contents.ts";
import type { WebFrame } from "./web-frame.ts";

/** Every window by its id. */
export const windows = new Map<number, BrowserWindow>();
/** Every frame by Chromium's name for it, with the page that it belongs to. */
export const frames = new Map<string, { contents: WebContents; frame: WebFrame }>();
/** Addresses for which pages asked a window of their own: its first request is still to come. */
export const refusedWindows = new Set<string>();
