/** What others may use of `local-server/database/`. */
export { Database, NewerDataError, type View } from "./database.ts";
