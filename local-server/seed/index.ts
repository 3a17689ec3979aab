/** What others may use of `local-server/seed/`. */
export { SEED_ACCOUNT, seedAccount } from "./seed.ts";
export { describeSeedCollections } from "./seed-collections.ts";
export { seedNotifications } from "./seed-notifications.ts";
