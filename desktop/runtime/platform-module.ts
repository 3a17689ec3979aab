/** The members of the `electron` module that the runtime replaces. Importing any other member fails with its name. */
export { app } from "./application.ts";
export { BrowserWindow } from "./browser-window.ts";
export { desktopCapturer } from "./desktop-capturer.ts";
export { dialog } from "./dialogs.ts";
export { ipcMain } from "./ipc.ts";
export { Menu, MenuItem } from "./menu.ts";
export { nativeImage } from "./native-image.ts";
export { nativeTheme } from "./native-theme.ts";
export { net } from "./net.ts";
export { Notification } from "./notification.ts";
export { safeStorage } from "./protected-storage.ts";
export { protocol } from "./scheme.ts";
export { screen } from "./screen.ts";
export { session } from "./session.ts";
export { sharedTexture } from "./shared-texture.ts";
export { shell } from "./shell.ts";
export { globalShortcut } from "./shortcuts.ts";
export { autoUpdater, systemPreferences } from "./system.ts";
export { Tray } from "./tray.ts";
export { webContents } from "./web-contents.ts";

/** Only some builds of Electron contain the component service, and this runtime doesn't. */
export const components = undefined;
