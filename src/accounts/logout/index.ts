/** What others may use of `src/accounts/logout/`. */
export { askToDeleteAccount, type DeletionOptions } from "./delete-account.ts";
export { forgetAccount, leaveDeletedAccount } from "./forget-account.ts";
export { askToLogOut } from "./log-out.ts";
export { askToLogOutEverywhere, askToLogOutOthers } from "./log-out-devices.ts";
