/** The status button in the header: the state of the account and the application */
export { mountAppStatus } from "./app-status.ts";
