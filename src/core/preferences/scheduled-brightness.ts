/**
 * The brightness changes scheduled in an account's look, stored on this device. A page opened after a scheduled time
 * uses them until the change is made, to avoid a flash.
 */
import { readDeviceChoice, storeDeviceChoice } from "./device-choices.ts";
import type { Brightness } from "./display-preferences.ts";

const KEY = "dovenix_brightness_plan";

export interface BrightnessPlan {
  /** The times of day, in minutes after midnight. `brightness` is null if it isn't known yet. */
  changes: readonly { minutes: number; brightness: Brightness | null }[];
  /** Changes up to this time are done: they were made, or the user has chosen otherwise. */
  settledAt: number;
}

/** The plan of an account, by default of the one that was open last */
export function readBrightnessPlan(accountHash = ""): BrightnessPlan | null {
  const stored = readDeviceChoice(KEY + (accountHash && `_${accountHash}`));
  try {
    const plan = stored && (JSON.parse(stored) as BrightnessPlan);
    return plan && Array.isArray(plan.changes) ? plan : null;
  } catch {
    return null;
  }
}

/** Stores the plan of the open account; null if its look doesn't change by itself. */
export function storeBrightnessPlan(accountHash: string, plan: BrightnessPlan | null): void {
  const text = plan && JSON.stringify(plan);
  storeDeviceChoice(KEY, text);
  storeDeviceChoice(`${KEY}_${accountHash}`, text);
}

function latestMoment(minutes: number, now: Date): number {
  const moment = new Date(now.getFullYear(), now.getMonth(), now.getDate(), 0, minutes);
  if (moment > now) moment.setDate(moment.getDate() - 1);
  return moment.getTime();
}

/** The brightness of the latest scheduled change that hasn't been made yet; null if there is none or it isn't known */
export function pendingBrightness(plan: BrightnessPlan | null, now = new Date()): Brightness | null {
  const changes = (plan?.changes ?? []).map((change) => ({ ...change, at: latestMoment(change.minutes, now) }));
  // If two changes are at the same time, the later entry wins, as in the schedule.
  const latest = changes.findLast(({ at }) => changes.every((other) => other.at <= at));
  return latest && latest.at > plan!.settledAt ? latest.brightness : null;
}
