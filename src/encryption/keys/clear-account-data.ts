/** Deletes an account's data from this device before the user signs out. */
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { AppState } from "../../server/state/index.ts";
import { encryptionHooks } from "../encryption-hooks.ts";
import { Vault } from "./key-vault.ts";

/**
 * Deletes all local data of an account. Resolves with whether that worked. Errors are only reported, so that the user
 * can always sign out.
 */
export async function clearLocalAccountData(accountHash = AppState.bookmarks.hash ?? ""): Promise<boolean> {
  const steps = [
    Vault.clearAccount(accountHash),
    ...[...encryptionHooks.forgetAccountData].map((forget) => forget(accountHash)),
  ];
  const results = await Promise.allSettled(steps);
  for (const result of results) if (result.status === "rejected") reportCaughtError(result.reason);
  return results.every(({ status }) => status === "fulfilled");
}
