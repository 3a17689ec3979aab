/**
 * Takes the place of the module `electron` where its binary can't be had: the part of its interface that our main process
 * uses, on a plain Chromium. What is missing here fails by its name, at build time or when it is called.
 */
import { createRequire, Module } from "node:module";
import { app } from "./application.ts";
import { BrowserWindow } from "./browser-window.ts";
import { answerCommands } from "./control.ts";
import { desktopCapturer } from "./desktop-capturer.ts";
import { dialog } from "./dialogs.ts";
import { ipcMain } from "./ipc.ts";
import { Menu, MenuItem } from "./menu.ts";
import { nativeImage } from "./native-image.ts";
import { nativeTheme } from "./native-theme.ts";
import { net } from "./net.ts";
import { safeStorage } from "./protected-storage.ts";
import { protocol } from "./scheme.ts";
import { screen } from "./screen.ts";
import { session } from "./session.ts";
import { shell } from "./shell.ts";
import { globalShortcut } from "./shortcuts.ts";
import { autoUpdater, powerMonitor, systemPreferences } from "./system.ts";
import { Tray } from "./tray.ts";
import { webContents } from "./web-contents.ts";

const electron = {
  app,
  autoUpdater,
  BrowserWindow,
  desktopCapturer,
  dialog,
  globalShortcut,
  ipcMain,
  Menu,
  MenuItem,
  nativeImage,
  nativeTheme,
  net,
  powerMonitor,
  protocol,
  safeStorage,
  screen,
  session,
  shell,
  systemPreferences,
  Tray,
  webContents,
};

/** Packages such as the update engine ask for the module themselves; they get this one too. */
function replaceModule(): void {
  const require = createRequire(import.meta.url);
  const file = require.resolve("electron");
  require.cache[file] = Object.assign(new Module(file), { exports: electron, filename: file, loaded: true });
}

replaceModule();
answerCommands(electron);

/** Only some builds of the platform carry the component service; this runtime is none of them. */
export const components = undefined;
export {
  app,
  autoUpdater,
  BrowserWindow,
  desktopCapturer,
  dialog,
  globalShortcut,
  ipcMain,
  Menu,
  MenuItem,
  nativeImage,
  nativeTheme,
  net,
  powerMonitor,
  protocol,
  safeStorage,
  screen,
  session,
  shell,
  systemPreferences,
  Tray,
  webContents,
};
export default electron;
