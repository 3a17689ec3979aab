/**
 * What the manager page starts of accounts. `logout/`: signs out here, elsewhere or everywhere, and deletes accounts; `devices/`: lets
 * another device in, and asks for the code that a login waits for; `onboarding/`: the first steps of a new account; `prompts/`: its ways
 * to start, and what people are asked or told now and then (one thing at each opening, in `manager/account-load.ts`). These folders show
 * what else others may use.
 */
export { accountSettings, startAccounts } from "./feature.ts";
