/** Loads the settings when somebody first opens them, and ends them with the visit of the manager page. */
import type { Feature } from "../server/state/index.ts";
import type { SettingsScreen } from "./screen/settings-screen.ts";

let screen: SettingsScreen | undefined;

/** Gives the screen, with the pages and rows that these features offer. There is one for the life of the document. */
export async function loadSettingsScreen(features: readonly Feature[]): Promise<SettingsScreen> {
  const { SettingsScreen } = await import("./screen/settings-screen.ts");
  screen ??= new SettingsScreen(features);
  return screen;
}

/** The screen goes with the visit, whatever is open in it. */
export function endSettingsWith(visit: AbortSignal): void {
  visit.addEventListener("abort", () => {
    screen?.close();
    screen?.unload();
  });
}
