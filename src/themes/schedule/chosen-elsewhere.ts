/**
 * Detects a look that was chosen on another device. All devices of an account share one look. If the user has changed
 * it after a rule of the schedule began, another device must not undo that when it applies the rule later. Used by
 * `runtime.ts`.
 */
import { SETTINGS, type SettingName } from "../../../shared/protocol/index.ts";
import { callNow } from "../../server/requests/index.ts";
import { account, onAccountChange, settingValue } from "../../server/state/index.ts";
import { currentSelection, LOOK_KEYS } from "../apply/index.ts";
import { getThemeScheduleRuntime, updateThemeScheduleRecord } from "./device-record.ts";
import type { ActiveThemeScheduleRule } from "./rules.ts";

const LOOK: readonly SettingName[] = [...LOOK_KEYS, "selectedThemeSource", "selectedThemeId"];
/** If a choice is further in the future than this, the device's clock is wrong and can't be compared. */
const CLOCK_ERROR = 60 * 60_000;

const lookNow = () => JSON.stringify(LOOK.map((name) => String(settingValue(name) ?? "")));

/** Remembers that the account's current look was chosen on this device. */
export function rememberOwnLook(): void {
  updateThemeScheduleRecord(account.hash, { ownLook: lookNow() });
}

/** Remembers every look that is chosen on this device, until the visit ends. */
export function followOwnLook(visit: AbortSignal): void {
  const isLook = (name: string) => LOOK.some((each) => each === name);
  onAccountChange(
    "settings",
    ({ isSaved, name }, isOwn) => isOwn && isSaved && isLook(name) && rememberOwnLook(),
    visit,
  );
}

/**
 * Whether the look was chosen on another device since a rule took effect. Asks the server, and applies the events that
 * it returns.
 */
export async function isChosenElsewhere({ rule, since }: ActiveThemeScheduleRule): Promise<boolean> {
  const post = { sync: () => account.sync, public_theme: true };
  const { settings } = await callNow("sync", post, { appliesEvents: true });
  if (lookNow() === getThemeScheduleRuntime(account.hash).ownLook) return false;
  // Another device has already applied the rule. Its theme may also contain settings for this device's window.
  const { id, source } = currentSelection();
  if (rule.themeId && source === rule.themeSource && id === rule.themeId) return false;
  const timeOf = (name: SettingName) => Number(settings?._modified?.[SETTINGS[name].group]?.[name] ?? 0);
  const chosen = Math.max(...LOOK.map(timeOf));
  // After a change of the schedule, the user expects it to take effect.
  return chosen > Math.max(since, timeOf("themeSchedule")) && chosen < Date.now() + CLOCK_ERROR;
}
