/** Has the settings ready when somebody first opens them, and ends them with the visit of the manager page. */
import type { Feature } from "../server/state/index.ts";
import type { SettingsScreen } from "./screen/settings-screen.ts";

/** The first press shouldn't wait, and neither should the lists. In milliseconds. */
const LOADED_AFTER = 2000;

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

/** Loads what the screen is made of once the lists are there. */
export function prepareSettings(visit: AbortSignal): void {
  const load = () => {
    import("./screen/settings-screen.ts").catch((error: unknown) => {
      console.error("The settings could not be loaded.", error);
    });
  };
  const timer = setTimeout(load, LOADED_AFTER);
  visit.addEventListener("abort", () => clearTimeout(timer));
}
