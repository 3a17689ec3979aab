/** Loads the settings in advance, and removes them when the visit of the manager page ends. */
import type { Feature } from "../server/state/index.ts";
import type { SettingsScreen } from "./screen/settings-screen.ts";

/** The delay before preloading, so that neither the lists nor the first click have to wait. In milliseconds */
const LOADED_AFTER = 2000;

let screen: SettingsScreen | undefined;

/** Loads the screen with the pages and rows that these features offer. There is one per document. */
export async function loadSettingsScreen(features: readonly Feature[]): Promise<SettingsScreen> {
  const { SettingsScreen } = await import("./screen/settings-screen.ts");
  screen ??= new SettingsScreen(features);
  return screen;
}

/** Removes the screen when the visit ends, whatever is open in it. */
export function endSettingsWith(visit: AbortSignal): void {
  visit.addEventListener("abort", () => {
    screen?.close();
    screen?.unload();
  });
}

/** Loads the code of the screen once the lists are there. */
export function prepareSettings(visit: AbortSignal): void {
  const load = () => {
    import("./screen/settings-screen.ts").catch((error: unknown) => {
      console.error("The settings could not be loaded.", error);
    });
  };
  const timer = setTimeout(load, LOADED_AFTER);
  visit.addEventListener("abort", () => clearTimeout(timer));
}
