/**
 * The main process: one running instance, its start-up in a fixed order, and the application's own events. What each
 * step does stands in the module that it calls.
 */
import { join } from "node:path";
import { app, BrowserWindow, dialog, session } from "electron";
import { registerAppProtocol, registerAppScheme } from "./app-scheme.ts";
import { installApplicationMenu } from "./application-menu.ts";
import { DESKTOP_APP_NAME, IS_DEV_BUILD } from "./build-info.ts";
import {
  getDesktopProtocolUrlFromCommandLine,
  handleDesktopProtocolUrl,
  registerDesktopProtocolClient,
} from "./deep-links.ts";
import { showLaunchWindow } from "./manager-visibility.ts";
import { registerHostedWebAppRequestBlock } from "./navigation.ts";
import { createOnboardingWindow, isOnboardingNeeded, ONBOARDING_PAGE_IS_MISSING } from "./onboarding-window.ts";
import { registerPageRequests } from "./page-requests.ts";
import { IS_MAC } from "./platform.ts";
import { loadSettings } from "./settings.ts";
import { shellOperations } from "./shell-operations.ts";
import { isWindowAvailable, state } from "./state.ts";
import { createWindow } from "./windows.ts";

/** Flags only turn on: once any launch asked for the windowed manager, it stays the launch window of this run. */
function readFlags(commandLine: readonly string[]): void {
  if (commandLine.includes("--windowed")) state.windowedLaunch = true;
  if (IS_DEV_BUILD && commandLine.includes("--devtools")) state.developerToolsLaunch = true;
}

/** Runs one step of the start-up. A step that fails is reported and never keeps the later ones from running. */
function attempt(step: () => void): void {
  try {
    step();
  } catch (error) {
    console.error("A step of the start-up failed.", error);
  }
}

function openFirstWindow(): void {
  if (isOnboardingNeeded()) {
    createOnboardingWindow();
    return;
  }
  const link = state.pendingDesktopProtocolUrl;
  state.pendingDesktopProtocolUrl = undefined;
  if (!handleDesktopProtocolUrl(link)) showLaunchWindow();
}

/** The order of the steps matters: pages need their scheme before a window opens, links wait for the ready mark. */
function runReadySequence(): void {
  attempt(() => app.dock?.hide());
  attempt(installApplicationMenu);
  attempt(registerAppProtocol);
  attempt(registerHostedWebAppRequestBlock);
  // Answered without a source, every request of a page to capture the display fails.
  attempt(() => session.defaultSession.setDisplayMediaRequestHandler((_request, answer) => answer({})));
  state.desktopStartupReady = true;
  attempt(registerDesktopProtocolClient);
  attempt(() => {
    const { onboardingComplete, hotkey } = loadSettings();
    if (onboardingComplete) shellOperations.registerHotkey(hotkey);
  });
  attempt(shellOperations.scheduleUpdateChecks);
  try {
    openFirstWindow();
  } catch (error) {
    // Nobody could see or end a process without a window.
    console.error("No window could be opened.", error);
    dialog.showErrorBox(DESKTOP_APP_NAME, String(error));
    app.exit(1);
    return;
  }
  attempt(shellOperations.runStartupUpdateCheck);
  app.on("activate", activate);
}

/** macOS: the application was clicked in the dock or opened again. */
function activate(): void {
  if (BrowserWindow.getAllWindows().length === 0) {
    if (isOnboardingNeeded()) createOnboardingWindow();
    else if (!state.windowedLaunch) createWindow();
  }
  const window = [state.onboardingWindow, state.windowedWindow].find(isWindowAvailable);
  if (!window) {
    showLaunchWindow();
    return;
  }
  window.show();
  window.focus();
}

function registerApplicationEvents(): void {
  app.on("window-all-closed", () => {
    if (!IS_MAC) app.quit();
  });
  app.on("before-quit", () => {
    state.isQuitting = true;
    shellOperations.clearAutoInstallCheckTimer();
  });
  app.on("open-url", (event, url) => {
    event.preventDefault();
    if (state.desktopStartupReady) handleDesktopProtocolUrl(url);
    else state.pendingDesktopProtocolUrl = url;
  });
  app.on("second-instance", (_event, commandLine) => {
    readFlags(commandLine);
    const link = getDesktopProtocolUrlFromCommandLine(commandLine);
    if (!state.desktopStartupReady) state.pendingDesktopProtocolUrl = link ?? state.pendingDesktopProtocolUrl;
    else if (!handleDesktopProtocolUrl(link)) showLaunchWindow();
  });
}

function start(): void {
  registerAppScheme();
  app.setName(DESKTOP_APP_NAME);
  // Production and development builds keep their settings apart.
  app.setPath("userData", join(app.getPath("appData"), DESKTOP_APP_NAME));
  if (ONBOARDING_PAGE_IS_MISSING) state.windowedLaunch = true;
  readFlags(process.argv);
  if (!app.requestSingleInstanceLock()) {
    // The running instance has our command line now, and shows what it asks for.
    app.quit();
    return;
  }
  state.pendingDesktopProtocolUrl = getDesktopProtocolUrlFromCommandLine(process.argv);
  registerApplicationEvents();
  registerPageRequests();
  void app.whenReady().then(runReadySequence);
}

start();
