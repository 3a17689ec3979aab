/** The account server's database */
export { copyOf, Database, isDamage, NewerDataError, type View } from "./database.ts";
