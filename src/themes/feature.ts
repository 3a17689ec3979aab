/** How themes take part in a visit of the manager page, and what they add to the settings */
import type { SettingsParts } from "../core/ui/index.ts";
import type { FirstRunThemeOptions, FirstRunThemeResult } from "./apply/first-theme.ts";
import { followCustomizing, themeHooks } from "./apply/index.ts";
import { followPendingLook, startThemeSchedule } from "./schedule/start.ts";

export function followThemes(visit: AbortSignal): void {
  themeHooks.loadLibrary = () => import("./library/index.ts");
  followCustomizing(visit);
  followPendingLook(visit);
}

/**
 * Call this when an account's lists are shown. Replaces a theme that no longer exists, lets the user choose a first one
 * if `mayAsk` allows it, then starts the schedule. Resolves with whether the user was asked.
 */
export async function startThemes(visit: AbortSignal, { mayAsk }: { mayAsk: boolean }): Promise<boolean> {
  const { prepareTheme } = await import("./prepare-theme.ts");
  const wasAsked = await prepareTheme(visit, mayAsk);
  if (!visit.aborted) startThemeSchedule(visit);
  return wasAsked;
}

/** For the first steps of an account, which include choosing a theme */
export async function applyFirstRunCuratedThemeIfNeeded(options: FirstRunThemeOptions): Promise<FirstRunThemeResult> {
  return (await import("./apply/first-theme.ts")).applyFirstRunCuratedThemeIfNeeded(options);
}

export async function themeSettings(): Promise<SettingsParts> {
  const [{ brightnessRow }, { themesPage }] = await Promise.all([
    import("./apply/brightness-row.ts"),
    import("./settings-page/index.ts"),
  ]);
  return { pages: [themesPage], rows: [brightnessRow] };
}
