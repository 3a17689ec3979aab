/** Clears what this device keeps of an account, before somebody signs out of it. */
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { AppState } from "../../server/state/index.ts";
import { encryptionHooks } from "../encryption-hooks.ts";
import { Vault } from "./key-vault.ts";

/** Tries everything, and answers whether it is gone. What fails is reported, and keeps nobody signed in. */
export async function clearLocalAccountData(accountHash = AppState.bookmarks.hash ?? ""): Promise<boolean> {
  const steps = [
    Vault.clearAccount(accountHash),
    ...[...encryptionHooks.forgetAccountData].map((forget) => forget(accountHash)),
  ];
  const results = await Promise.allSettled(steps);
  for (const result of results) if (result.status === "rejected") reportCaughtError(result.reason);
  return results.every(({ status }) => status === "fulfilled");
}
