/** The settings of the desktop application. */
export { appPage } from "./app-page.ts";
