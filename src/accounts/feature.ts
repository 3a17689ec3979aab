/** How accounts start with a visit of the manager page. What people seldom need is loaded when they do. */
import type { SettingsParts } from "../core/ui/index.ts";
import { requestServices } from "../server/requests/index.ts";
import { AppState } from "../server/state/index.ts";

/** Has the page leave an account that is deleted, by somebody here or elsewhere. */
export function startAccounts(): void {
  const loadLogout = () => import("./logout/index.ts");
  requestServices().leaveDeletedAccount = async (hash) => (await loadLogout()).leaveDeletedAccount(hash);
  AppState.bookmarks.deleteAccount = async (_event, options) => (await loadLogout()).askToDeleteAccount(options);
}

/** The lines of accounts in the settings. */
export async function accountSettings(): Promise<SettingsParts> {
  const { accountRows } = await import("./settings-rows.ts");
  return { rows: accountRows };
}
