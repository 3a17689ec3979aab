/**
 * Tells a look that was chosen on another device. An account has one look for all its devices: what somebody has chosen on one of them
 * after a rule had begun isn't taken back because another one comes to that rule later. `runtime.ts` asks.
 */
import { SETTINGS, type SettingName } from "../../../shared/protocol/index.ts";
import { callNow } from "../../server/requests/index.ts";
import { account, onAccountChange, settingValue } from "../../server/state/index.ts";
import { currentSelection, LOOK_KEYS } from "../apply/index.ts";
import { getThemeScheduleRuntime, noteInThemeSchedule } from "./device-record.ts";
import type { ActiveThemeScheduleRule } from "./rules.ts";

const LOOK: readonly SettingName[] = [...LOOK_KEYS, "selectedThemeSource", "selectedThemeId"];
/** A choice that lies further ahead than this shows that the device's clock is wrong, and can't be compared with its rules. */
const CLOCK_ERROR = 60 * 60_000;

const lookNow = () => JSON.stringify(LOOK.map((name) => String(settingValue(name) ?? "")));

/** Notes that the account's look comes from this device. */
export function noteOwnLook(): void {
  noteInThemeSchedule(account.hash, { ownLook: lookNow() });
}

/** Notes each look that somebody chooses here, until the visit ends. */
export function followOwnLook(visit: AbortSignal): void {
  const isLook = (name: string) => LOOK.some((each) => each === name);
  onAccountChange("settings", ({ isSaved, name }, isOwn) => isOwn && isSaved && isLook(name) && noteOwnLook(), visit);
}

/** Whether somebody has chosen the look on another device since a rule's turn began. Asks the server, and takes over its news. */
export async function isChosenElsewhere({ rule, since }: ActiveThemeScheduleRule): Promise<boolean> {
  const post = { sync: () => account.sync, public_theme: true };
  const { settings } = await callNow("sync", post, { takesEvents: true });
  if (lookNow() === getThemeScheduleRuntime(account.hash).ownLook) return false;
  // Another device has applied the rule. Its theme may have something for this one's window, too.
  const { id, source } = currentSelection();
  if (rule.themeId && source === rule.themeSource && id === rule.themeId) return false;
  const timeOf = (name: SettingName) => Number(settings?._modified?.[SETTINGS[name].group]?.[name] ?? 0);
  const chosen = Math.max(...LOOK.map(timeOf));
  // Whoever has changed the schedule since wants to see it take effect.
  return chosen > Math.max(since, timeOf("themeSchedule")) && chosen < Date.now() + CLOCK_ERROR;
}
