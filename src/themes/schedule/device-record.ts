/**
 * What this device knows about an account's schedule, shared by all its windows. It prevents them from applying a rule
 * that another window has already applied or the user has overridden.
 */
import { type Brightness, readDeviceChoice, storeDeviceChoice } from "../../core/preferences/index.ts";
import { isPlainObject } from "../file/index.ts";

export interface ThemeScheduleRuntime {
  /** The rule that was last applied or overridden, and its day; "" if the next check should apply the current rule. */
  lastAppliedKey: string;
  /** As returned by `getTimezoneOffset`. In another time zone, the rule starts at another time and is applied again. */
  timezoneOffset: number;
  /** How the key was set, only for debugging */
  reason: string;
  /** The brightness of themes, by source and id. Only their files contain it. */
  themeBrightness: Record<string, Brightness>;
  /** The look that the user or a rule has last set on this device. Any other look comes from another device. */
  ownLook: string;
}

const keyOf = (accountHash: string) => `dovenix_theme_schedule_${accountHash}`;

export function getThemeScheduleRuntime(accountHash: string): ThemeScheduleRuntime {
  const empty = { lastAppliedKey: "", timezoneOffset: 0, reason: "", themeBrightness: {}, ownLook: "" };
  try {
    const stored: unknown = JSON.parse(readDeviceChoice(keyOf(accountHash)) ?? "null");
    return { ...empty, ...(isPlainObject(stored) && stored) };
  } catch {
    return empty;
  }
}

/** Changes a part of the record. */
export function updateThemeScheduleRecord(accountHash: string, change: Partial<ThemeScheduleRuntime>): void {
  const record = { ...getThemeScheduleRuntime(accountHash), ...change };
  storeDeviceChoice(keyOf(accountHash), JSON.stringify(record));
}
