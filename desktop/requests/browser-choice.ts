/** Lets the user choose the program that opens external links. */
import { type BaseWindow, dialog, type OpenDialogOptions } from "electron";
import type { BrowserChoice } from "../../shared/desktop/index.ts";
import { IS_MAC, IS_WINDOWS, tDesktop } from "../core/index.ts";
import { withDialog } from "../overlay/index.ts";
import { loadSettings, saveSettings } from "../settings/index.ts";
import { isWindowAvailable, state } from "../state.ts";

function dialogOptions(): OpenDialogOptions {
  const options: OpenDialogOptions = {
    title: tDesktop("[[Choose Browser =d6a213]]"),
    properties: ["openFile"],
  };
  if (IS_MAC) {
    return { ...options, defaultPath: "/Applications", filters: [{ name: "Applications", extensions: ["app"] }] };
  }
  if (IS_WINDOWS) {
    const defaultPath = process.env["ProgramFiles"] || "C:\\Program Files";
    return { ...options, defaultPath, filters: [{ name: "Applications", extensions: ["exe"] }] };
  }
  return options;
}

/** Lets the user choose a program, and stores the choice. Returns null if they cancel. */
export async function chooseBrowser(): Promise<BrowserChoice | null> {
  // A dialog of a hidden window would be hidden too.
  const overlay = state.mainWindow;
  const parent: BaseWindow | undefined = isWindowAvailable(overlay) && overlay.isVisible() ? overlay : undefined;
  const options = dialogOptions();
  const answer = await withDialog(() =>
    parent ? dialog.showOpenDialog(parent, options) : dialog.showOpenDialog(options),
  );
  const browserPath = answer.canceled ? undefined : answer.filePaths[0];
  if (!browserPath) return null;
  return { settings: saveSettings({ ...loadSettings(), browserMode: "custom", browserPath }), browserPath };
}
