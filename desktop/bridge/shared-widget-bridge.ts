/** The bridge of a page that runs a hidden player. It has no access to accounts, files or settings. */
import type { SharedWidgetBridge, SharedWidgetCommand } from "../../shared/desktop/index.ts";
import { listen, tell } from "./messages.ts";

/** Sends reports and receives commands. */
export function createSharedWidgetBridge(): SharedWidgetBridge {
  return {
    status: (report) => tell("sharedWidgetStatus", report),
    onCommand: (callback) => listen("sharedWidgetCommand", (command) => callback(command as SharedWidgetCommand)),
  };
}
