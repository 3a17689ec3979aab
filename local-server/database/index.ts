/** The account server's database */
export { backupPathOf, Database, isCorruptionError, NewerDataError, type View } from "./database.ts";
