/** Distinguishes a second window of an account from a restart. After a restart, the schedule applies again. */
import { readBrightnessPlan, storeBrightnessPlan } from "../../core/preferences/index.ts";
import { updateThemeScheduleRecord } from "./device-record.ts";

/** By account. A page counts as one of its windows until it is closed, whatever else it shows. */
const entered = new Map<string, Promise<void>>();

/** The first window that opens the account forgets what was applied before. */
function forgetAppliedRule(accountHash: string): void {
  updateThemeScheduleRecord(accountHash, { lastAppliedKey: "", reason: "start" });
  const plan = readBrightnessPlan(accountHash);
  if (plan) storeBrightnessPlan(accountHash, { ...plan, settledAt: 0 });
}

/**
 * Registers this page as one of the account's windows. Resolves when the device's record of its schedule is up to date.
 */
export function registerAccountWindow(accountHash: string): Promise<void> {
  const known = entered.get(accountHash);
  if (known) return known;
  const { promise, reject, resolve } = Promise.withResolvers<void>();
  entered.set(accountHash, promise);
  const name = `dovenix_account_windows_${accountHash}`;
  const isFirst = (lock: Lock | null) => {
    // Requested before the first lock is released, so that no other window thinks it is the first one. Held until the
    // page is closed. Safari releases it earlier, and rejects when the user goes back to the page.
    navigator.locks.request(name, { mode: "shared" }, () => new Promise(() => {})).catch(() => {});
    if (lock) forgetAppliedRule(accountHash);
    resolve();
  };
  navigator.locks.request(name, { ifAvailable: true }, isFirst).catch(reject);
  return promise;
}
