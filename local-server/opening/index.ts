/** What others may use of `local-server/opening/`. */
export { openingProcedures } from "./load.ts";
