/**
 * The part of the schedule that is loaded with the page. The rest is loaded once an account has a schedule. Before
 * that, the page only displays the brightness of a pending rule. If it were written to the settings, the rule would
 * count as applied and never be saved.
 */
import {
  pendingBrightness,
  readBrightnessPlan,
  showPendingBrightness,
  storeBrightnessPlan,
} from "../../core/preferences/index.ts";
import { isAccountHash } from "../../server/last-account/index.ts";
import { account, applySettingEvent, followSetting, onAccountChange, settingValue } from "../../server/state/index.ts";
import { registerAccountWindow } from "./windows.ts";

/** Follows the account in the page's address, from before it is loaded until the visit ends. */
export function followPendingLook(visit: AbortSignal): void {
  onAccountChange("themes", ({ key, value }, isOwn) => applySyncedThemeSchedule(key, value, isOwn), visit);
  const hash = account.url().split("/").at(-1);
  if (!isAccountHash(hash)) return;
  const show = () => showPendingBrightness(pendingBrightness(readBrightnessPlan(hash)));
  show();
  const end = () => showPendingBrightness(null);
  visit.addEventListener("abort", end, { once: true });
  onAccountChange("settings", ({ name }, isOwn) => name === "brightness" && isOwn && end(), visit);
  registerAccountWindow(hash).then(
    () => visit.aborted || show(),
    (error: unknown) => console.warn("[Dovenix Theme Schedule] The open windows are unknown.", error),
  );
}

/** Applies a schedule from the account's log. Listeners of the setting are notified. */
async function applySyncedThemeSchedule(key: string, value: unknown, isOwn: boolean): Promise<void> {
  if (key !== "theme_schedule") return;
  await applySettingEvent("themeSchedule", typeof value === "string" ? value : JSON.stringify(value ?? {}), isOwn);
}

/** Applies the open account's schedule until the visit ends, as soon as it has one. */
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
  // Without a schedule, a stored plan is outdated or belongs to another account.
  if (!settingValue("themeSchedule")) storeBrightnessPlan(account.hash, null);
  followSetting("themeSchedule", follow, AbortSignal.any([visit, found.signal]));
}
