/** How accounts start with a visit of the manager page */
import type { SettingsParts } from "../core/ui/index.ts";
import { requestServices } from "../server/requests/index.ts";
import { AppState } from "../server/state/index.ts";
import { askToDeleteAccount, leaveDeletedAccount } from "./logout/index.ts";

/** Makes the page leave an account when it is deleted, here or elsewhere. */
export function startAccounts(): void {
  requestServices().leaveDeletedAccount = leaveDeletedAccount;
  AppState.bookmarks.deleteAccount = (_event, options) => askToDeleteAccount(options);
}

/** The lines for accounts in the settings */
export async function accountSettings(): Promise<SettingsParts> {
  const { accountRows } = await import("./settings-rows.ts");
  return { rows: accountRows };
}
