/** The application's place in the system's tray. */
export { createTray, updateTrayIcon } from "./tray.ts";
