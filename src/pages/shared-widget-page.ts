/** The entry script for the hidden windows in which the desktop application runs players */
import { startWidgetPage } from "../media/widget-page/index.ts";

// In a browser, nothing would tell it what to play.
if (globalThis.dovenixSharedWidget) startWidgetPage(globalThis.dovenixSharedWidget);
