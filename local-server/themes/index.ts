/** What others may use of `local-server/themes/`. */
export { themeProcedures } from "./themes.ts";
export { userThemeProcedures } from "./user-themes.ts";
