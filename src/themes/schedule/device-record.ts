/**
 * What this device knows of an account's schedule, for all windows that have the account open: none of them applies a rule that another
 * one has applied, or that somebody has overruled.
 */
import { type Brightness, keepDeviceChoice, readDeviceChoice } from "../../core/preferences/index.ts";
import { isPlainObject } from "../file/index.ts";

export interface ThemeScheduleRuntime {
  /** Names the rule that was applied or overruled last, and its day; "" when the next check is to apply whatever holds. */
  lastAppliedKey: string;
  /** As `getTimezoneOffset` answers it. Elsewhere the same rule holds at another time, and is applied anew. */
  timezoneOffset: number;
  /** How the key came there; only for those who look for a fault. */
  reason: string;
  /** What themes have led to, by source and id: only their files say so. */
  themeBrightness: Record<string, Brightness>;
  /** The account's look as somebody has chosen it here last, or a rule. Any other one comes from another device. */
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

/** Changes a part of it. */
export function noteInThemeSchedule(accountHash: string, change: Partial<ThemeScheduleRuntime>): void {
  const record = { ...getThemeScheduleRuntime(accountHash), ...change };
  keepDeviceChoice(keyOf(accountHash), JSON.stringify(record));
}
