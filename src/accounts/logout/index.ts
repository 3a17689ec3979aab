/** What others may use of `src/accounts/logout/`. */
export { askToLogOut } from "./log-out.ts";
export { askToLogOutEverywhere, askToLogOutOthers } from "./log-out-devices.ts";
