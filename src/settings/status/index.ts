/** How the account and the application stand: the status button of the header. */
export { mountAppStatus } from "./app-status.ts";
