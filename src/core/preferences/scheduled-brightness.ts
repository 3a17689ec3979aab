/**
 * The brightness to which an account's look changes with the time of day, as this device remembers it. A page that opens after such
 * a time takes it from here until the change is made, and doesn't flash.
 */
import { keepDeviceChoice, readDeviceChoice } from "./device-choices.ts";
import type { Brightness } from "./display-preferences.ts";

const KEY = "dovenix_brightness_plan";

export interface BrightnessPlan {
  /** The times of each day, in minutes after midnight; null where nobody knows yet what the change leads to. */
  changes: readonly { minutes: number; brightness: Brightness | null }[];
  /** No change up to this moment waits any more: it was made, or somebody has chosen otherwise. */
  settledAt: number;
}

/** The plan of an account, or of the one that was open last. */
export function readBrightnessPlan(accountHash = ""): BrightnessPlan | null {
  const stored = readDeviceChoice(KEY + (accountHash && `_${accountHash}`));
  try {
    const plan = stored && (JSON.parse(stored) as BrightnessPlan);
    return plan && Array.isArray(plan.changes) ? plan : null;
  } catch {
    return null;
  }
}

/** Keeps the plan of the account that is open; null where its look doesn't change by itself. */
export function keepBrightnessPlan(accountHash: string, plan: BrightnessPlan | null): void {
  const text = plan && JSON.stringify(plan);
  keepDeviceChoice(KEY, text);
  keepDeviceChoice(`${KEY}_${accountHash}`, text);
}

function latestMoment(minutes: number, now: Date): number {
  const moment = new Date(now.getFullYear(), now.getMonth(), now.getDate(), 0, minutes);
  if (moment > now) moment.setDate(moment.getDate() - 1);
  return moment.getTime();
}

/** The brightness of the change that has come and not been made; null when none waits, or nobody knows. */
export function awaitedBrightness(plan: BrightnessPlan | null, now = new Date()): Brightness | null {
  const changes = (plan?.changes ?? []).map((change) => ({ ...change, at: latestMoment(change.minutes, now) }));
  // Of two at the same time the later one wins, as in the schedule.
  const latest = changes.findLast(({ at }) => changes.every((other) => other.at <= at));
  return latest && latest.at > plan!.settledAt ? latest.brightness : null;
}
