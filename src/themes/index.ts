/** What others may use of `src/themes/`. */
export { startThemes, themeSettings } from "./feature.ts";
