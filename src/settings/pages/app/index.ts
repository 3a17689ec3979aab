/** The settings of the desktop application */
export { appPage } from "./app-page.ts";
export { formShortcutRow } from "./form-shortcut.ts";
