/** What others may use of `local-server/database/`. */
export { copyOf, Database, isDamage, NewerDataError, type View } from "./database.ts";
