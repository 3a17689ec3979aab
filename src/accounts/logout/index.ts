/** Signing out, on this device or on others, and deleting accounts */
export { askToDeleteAccount } from "./delete-account.ts";
export { forgetAccount, leaveDeletedAccount } from "./forget-account.ts";
export { askToLogOut } from "./log-out.ts";
export { askToLogOutEverywhere, askToLogOutOthers } from "./log-out-devices.ts";
