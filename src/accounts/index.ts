/**
 * What the manager page starts for accounts. The subfolders have their own `index.ts`.
 *
 * - `logout/`: signing out on this device or on others, and deleting accounts
 * - `devices/`: signing in on another device, and the code that a login may ask for
 * - `onboarding/`: the first steps of a new account
 * - `prompts/`: ways to start with a new account, and occasional questions and news. `manager/account-load.ts` shows
 *   one at a time.
 */
export { accountSettings, startAccounts } from "./feature.ts";
