/** Tells a second window of an account from a restart, which gives the look back to the schedule. */
import { keepBrightnessPlan, readBrightnessPlan } from "../../core/preferences/index.ts";
import { noteInThemeSchedule } from "./device-record.ts";

/** By account. A page stays among its windows for its life, whatever else it shows. */
const entered = new Map<string, Promise<void>>();

/** The first window that opens the account forgets what was applied before. */
function beginAnew(accountHash: string): void {
  noteInThemeSchedule(accountHash, { lastAppliedKey: "", reason: "start" });
  const plan = readBrightnessPlan(accountHash);
  if (plan) keepBrightnessPlan(accountHash, { ...plan, settledAt: 0 });
}

/** Takes a place among the account's windows. Resolves when the device's record of its schedule can be relied on. */
export function enterAccountWindows(accountHash: string): Promise<void> {
  const known = entered.get(accountHash);
  if (known) return known;
  const { promise, reject, resolve } = Promise.withResolvers<void>();
  entered.set(accountHash, promise);
  const name = `dovenix_account_windows_${accountHash}`;
  const isFirst = (lock: Lock | null) => {
    // In line before the first lock ends, so that no other window takes itself for the first one. It ends with the page.
    void navigator.locks.request(name, { mode: "shared" }, () => new Promise(() => {}));
    if (lock) beginAnew(accountHash);
    resolve();
  };
  navigator.locks.request(name, { ifAvailable: true }, isFirst).catch(reject);
  return promise;
}
