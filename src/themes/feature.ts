/** How themes take part in a visit of the manager page, and what they add to the settings. */
import type { SettingsParts } from "../core/ui/index.ts";
import {
  applyFirstRunCuratedThemeIfNeeded,
  followCustomizing,
  needsFirstTheme,
  reconcileMissingPrivateCuratedTheme,
  themeHooks,
} from "./apply/index.ts";
import { followAwaitedLook, startThemeSchedule } from "./schedule/start.ts";

export function followThemes(visit: AbortSignal): void {
  themeHooks.loadLibrary = () => import("./library/index.ts");
  followCustomizing(visit);
  followAwaitedLook(visit);
}

/**
 * Once an account's lists are there: replaces a theme that is gone, has somebody choose their first one, if they may be asked anything
 * now, and then lets the schedule take effect. Answers whether they were asked.
 */
export async function startThemes(visit: AbortSignal, { mayAsk }: { mayAsk: boolean }): Promise<boolean> {
  const wasAsked = await prepareTheme(visit, mayAsk);
  if (!visit.aborted) startThemeSchedule(visit);
  return wasAsked;
}

async function prepareTheme(visit: AbortSignal, mayAsk: boolean): Promise<boolean> {
  try {
    const result = await reconcileMissingPrivateCuratedTheme();
    if (!result.ok) console.warn("[Dovenix Theme Recovery] Default theme recovery failed.", result);
  } catch (error) {
    console.warn("[Dovenix Theme Recovery] Default theme recovery skipped.", error);
  }
  if (visit.aborted || !mayAsk || !needsFirstTheme()) return false;
  try {
    await applyFirstRunCuratedThemeIfNeeded();
  } catch (error) {
    console.warn("[Dovenix Theme] The first theme could not be applied.", error);
  }
  return true;
}

export async function themeSettings(): Promise<SettingsParts> {
  const [{ brightnessRow }, { themesPage }] = await Promise.all([
    import("./apply/brightness-row.ts"),
    import("./settings-page/index.ts"),
  ]);
  return { pages: [themesPage], rows: [brightnessRow] };
}
