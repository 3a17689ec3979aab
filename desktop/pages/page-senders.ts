/** Finds the window from which a page's message comes. Messages from anywhere else are ignored. */
import type { BrowserWindow, IpcMainEvent, IpcMainInvokeEvent } from "electron";
import { ownWindows, state } from "../state.ts";
import { isDesktopAppUrl, isSafeDesktopWindowUrl } from "./page-addresses.ts";

type Sender = Pick<IpcMainEvent | IpcMainInvokeEvent, "sender" | "senderFrame">;

/** Returns the window whose main frame has sent the message, if it shows one of our pages. */
export function windowFromEvent({ sender, senderFrame: frame }: Sender): BrowserWindow | undefined {
  if (!frame || frame.parent || !isSafeDesktopWindowUrl(frame.url)) return undefined;
  return ownWindows().find((window) => window.webContents === sender);
}

/** Returns the same only for managers, including those that are players now. Their pages use the app scheme. */
export function managerFromEvent(event: Sender): BrowserWindow | undefined {
  const window = windowFromEvent(event);
  if (!window || window === state.onboardingWindow || window === state.emptyPlayerWindow) return undefined;
  return isDesktopAppUrl(event.senderFrame?.url ?? "") ? window : undefined;
}
