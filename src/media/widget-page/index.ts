/** The page of a hidden window, which runs a single player for another page */
export { startWidgetPage } from "./widget-page.ts";
