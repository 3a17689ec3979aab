/** The schedule as the account stores it */
import { lang } from "../../core/texts/index.ts";
import { callNow, ProcedureError, WriteRefused } from "../../server/requests/index.ts";
import { AppState, applySettingEvent, settingValue, themeSystemEnabled } from "../../server/state/index.ts";
import { normalizeThemeSchedule, serializeThemeSchedule, type ThemeSchedule } from "./rules.ts";

export function readThemeSchedule(): ThemeSchedule {
  return normalizeThemeSchedule(settingValue("themeSchedule"));
}

/**
 * Saves the schedule; the settings contain it afterwards. Rejects with a message for the user, without a network
 * immediately.
 */
export async function saveThemeSchedule(schedule: unknown): Promise<void> {
  const post = {
    sync: () => AppState.bookmarks.sync,
    theme_system_enabled: themeSystemEnabled(),
    schedule: serializeThemeSchedule(schedule),
  };
  try {
    const { settings } = await callNow("theme_schedule_save", post, { appliesEvents: true });
    const stored = settings?.themes?.["themeSchedule"];
    if (typeof stored === "string") await applySettingEvent("themeSchedule", stored, true);
  } catch (cause) {
    if (!(cause instanceof ProcedureError || cause instanceof WriteRefused)) throw cause;
    const reason = cause instanceof WriteRefused ? cause.answer.error : "";
    throw new Error(lang(reason || "[[Theme schedule could not be saved. =thm324]]"), { cause });
  }
}
