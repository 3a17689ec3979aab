/** Which of our windows a page's message comes from. What comes from anywhere else is not answered. */
import type { BrowserWindow, IpcMainEvent, IpcMainInvokeEvent } from "electron";
import { ownWindows, state } from "../state.ts";
import { isDesktopAppUrl, isSafeDesktopWindowUrl } from "./page-addresses.ts";

type Sender = Pick<IpcMainEvent | IpcMainInvokeEvent, "sender" | "senderFrame">;

/** The window whose main frame sent the message, if it shows a page of ours. */
export function windowFromEvent({ sender, senderFrame: frame }: Sender): BrowserWindow | undefined {
  if (!frame || frame.parent || !isSafeDesktopWindowUrl(frame.url)) return undefined;
  return ownWindows().find((window) => window.webContents === sender);
}

/** The same for the managers alone, also those that are players now. Their pages come from the app scheme. */
export function managerFromEvent(event: Sender): BrowserWindow | undefined {
  const window = windowFromEvent(event);
  if (!window || window === state.onboardingWindow || window === state.emptyPlayerWindow) return undefined;
  return isDesktopAppUrl(event.senderFrame?.url ?? "") ? window : undefined;
}
