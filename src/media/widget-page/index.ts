/** The page of a hidden window that runs one player for the page that shows it. */
export { startWidgetPage } from "./widget-page.ts";
