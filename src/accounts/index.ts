/** What the manager page starts of accounts. Their folders show what else others may use. */
export { accountSettings, startAccounts } from "./feature.ts";
