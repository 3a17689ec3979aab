/** The icon in the system tray and its menu */
export { createTray, updateTrayIcon } from "./tray.ts";
