/** The bridge of a page that runs a hidden player. It reaches neither an account nor files nor settings. */
import type { SharedWidgetBridge, SharedWidgetCommand } from "../../shared/desktop/index.ts";
import { listen, tell } from "./messages.ts";

/** Reports go out, commands come in. */
export function createSharedWidgetBridge(): SharedWidgetBridge {
  return {
    status: (report) => tell("sharedWidgetStatus", report),
    onCommand: (callback) => listen("sharedWidgetCommand", (command) => callback(command as SharedWidgetCommand)),
  };
}
