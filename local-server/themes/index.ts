/** The themes that accounts use and have saved */
export { themeProcedures } from "./themes.ts";
export { userThemeProcedures } from "./user-themes.ts";
