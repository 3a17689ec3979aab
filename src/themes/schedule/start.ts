/**
 * What of the schedule comes with the page; the rest is loaded once an account has one. Before that, the page shows the brightness of a rule that waits to be
 * applied. That is only drawn. Written into the settings, the rule would seem applied, and nobody would save it.
 */
import {
  awaitedBrightness,
  keepBrightnessPlan,
  readBrightnessPlan,
  showAwaitedBrightness,
} from "../../core/preferences/index.ts";
import { isAccountHash } from "../../server/last-account/index.ts";
import { account, followSetting, onAccountChange, settingValue, takeSettingEvent } from "../../server/state/index.ts";
import { enterAccountWindows } from "./windows.ts";

/** Follows the account of the page's address from before its load until the visit ends. */
export function followAwaitedLook(visit: AbortSignal): void {
  onAccountChange("themes", ({ key, value }, isOwn) => applySyncedThemeSchedule(key, value, isOwn), visit);
  const hash = account.url().split("/").at(-1);
  if (!isAccountHash(hash)) return;
  const show = () => showAwaitedBrightness(awaitedBrightness(readBrightnessPlan(hash)));
  show();
  const end = () => showAwaitedBrightness(null);
  visit.addEventListener("abort", end, { once: true });
  onAccountChange("settings", ({ name }, isOwn) => name === "brightness" && isOwn && end(), visit);
  enterAccountWindows(hash).then(
    () => visit.aborted || show(),
    (error: unknown) => console.warn("[Dovenix Theme Schedule] Nobody knows which windows are open.", error),
  );
}

/** Takes over a schedule that the account's log tells of. Whoever follows the setting hears of it. */
async function applySyncedThemeSchedule(key: string, value: unknown, isOwn: boolean): Promise<void> {
  if (key !== "theme_schedule") return;
  await takeSettingEvent("themeSchedule", typeof value === "string" ? value : JSON.stringify(value ?? {}), isOwn);
}

/** Has the open account's schedule take effect until the visit ends, from the moment that there is one. */
export function startThemeSchedule(visit: AbortSignal): void {
  const found = new AbortController();
  const start = async () => {
    try {
      const { installThemeScheduleRuntime } = await import("./runtime.ts");
      if (!visit.aborted) installThemeScheduleRuntime(visit);
    } catch (error) {
      console.warn("[Dovenix Theme Schedule] Runtime skipped.", error);
    }
  };
  const follow = (schedule: unknown) => {
    if (!schedule) return;
    found.abort();
    void start();
  };
  // What the last account was about to change to isn't for this one.
  if (!settingValue("themeSchedule")) keepBrightnessPlan(account.hash, null);
  followSetting("themeSchedule", follow, AbortSignal.any([visit, found.signal]));
}
