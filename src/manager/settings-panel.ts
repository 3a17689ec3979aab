/** The settings button: loads the settings screen on its first use, and opens or closes it. */

import "./settings-panel.css";
import { createReadGuard } from "../server/requests/index.ts";
import { AppState } from "../server/state/index.ts";
import { managerHooks, type SettingsScreen } from "./manager-hooks.ts";

let screen: SettingsScreen | undefined;
let isLoading = false;

/** Opens the settings, or closes them when they are open; with a section, opens them there. */
export async function openSettingsPanel({
  byKeyboard = false,
  section,
}: {
  byKeyboard?: boolean;
  section?: "import";
} = {}): Promise<void> {
  const { loadSettingsScreen } = managerHooks;
  if (isLoading || !loadSettingsScreen) return;
  if (AppState.bookmarks.settingsOpen && !section) {
    screen?.close(byKeyboard);
    return;
  }
  const button = document.querySelector<HTMLElement>("#settings")!;
  const guard = createReadGuard();
  if (!screen?.element?.isConnected) {
    isLoading = true;
    button.classList.add("loading");
    try {
      screen = await guard.waitView(loadSettingsScreen());
      await guard.waitView(screen.load({ isCurrent: () => guard.isCurrent() }));
    } finally {
      isLoading = false;
      button.classList.remove("loading");
    }
  }
  screen.open(byKeyboard);
  if (section === "import") screen.openImport();
}
