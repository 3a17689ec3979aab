/** An account with sample data, for trying out the application */
export { SEED_ACCOUNT, seedAccount } from "./seed.ts";
export { describeSeedCollections } from "./seed-collections.ts";
export { seedNotifications } from "./seed-notifications.ts";
