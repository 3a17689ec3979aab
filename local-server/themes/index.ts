/** What others may use of `local-server/themes/`. */
export { themeProcedures } from "./themes.ts";
