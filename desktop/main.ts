/**
 * The main process: one running instance, its start-up in a fixed order, and the application's own events. What each
 * step does stands in the module that it calls.
 */
import { join } from "node:path";
import * as electron from "electron";
import { app, BrowserWindow, dialog, nativeTheme, type Streams, session, systemPreferences } from "electron";
import {
  DESKTOP_APP_NAME,
  DESKTOP_DISTRIBUTION,
  IS_DEV_BUILD,
  IS_MAC,
  IS_WINDOWS,
  runtimeConfig,
} from "./core/index.ts";
import { installEmptyPlayer } from "./empty-player/index.ts";
import { registerStoredHotkey, releaseShortcuts } from "./hotkey/index.ts";
import {
  getDesktopProtocolUrlFromCommandLine,
  handleDesktopProtocolUrl,
  registerDesktopProtocolClient,
  showLaunchWindow,
} from "./links/index.ts";
import {
  type ComponentService,
  initializeWidevine,
  isHiddenPlayerRun,
  onMediaModeChange,
  registerPermissionRules,
  registerRedditEmbedPolicy,
  registerSharedWidgets,
  registerYouTubeEmbedPolicy,
} from "./media/index.ts";
import {
  createWindow,
  getArmedOverlay,
  hideMainWindow,
  onOverlayVisibility,
  registerMacOverlayFocus,
  registerSaveDialogs,
} from "./overlay/index.ts";
import { registerAppProtocol, registerAppScheme, registerHostedWebAppRequestBlock } from "./pages/index.ts";
import { keepUnsavedEdits } from "./quitting/index.ts";
import { registerReminderNotifications } from "./reminders/index.ts";
import { registerMediaMessages, registerPageRequests } from "./requests/index.ts";
import { isOnboardingNeeded, loadSettings } from "./settings/index.ts";
import { isWindowAvailable, state } from "./state.ts";
import { createTray, updateTrayIcon } from "./tray/index.ts";
import {
  clearAutoInstallCheckTimer,
  runStartupUpdateCheck,
  scheduleAutoInstallCheckAfterHiddenDelay,
  scheduleUpdateChecks,
} from "./updates/index.ts";
import {
  createOnboardingWindow,
  followMediaMode,
  installApplicationMenu,
  isWindowedFocusSuppressed,
  onWindowCreated,
  pagePreferences,
} from "./windows/index.ts";

/** How long the system takes to change its colours, in milliseconds */
const COLOURS_SETTLED = 1000;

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

/** No page captures the display. */
function refuseDisplay(_request: unknown, answer: (streams: Streams) => void): void {
  try {
    answer({});
  } catch {
    // Where a picture was asked for, the platform refuses it and throws as well.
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
async function runReadySequence(): Promise<void> {
  const profile = session.defaultSession;
  if (IS_MAC) {
    // The dock shows the application only with its windowed manager.
    attempt(() => app.dock?.hide());
    attempt(() => registerMacOverlayFocus(app, systemPreferences, getArmedOverlay, hideMainWindow));
  }
  attempt(installApplicationMenu);
  attempt(registerAppProtocol);
  attempt(registerHostedWebAppRequestBlock);
  attempt(() => registerRedditEmbedPolicy(profile, runtimeConfig.bundledAppBaseUrl));
  attempt(() => registerYouTubeEmbedPolicy(profile, runtimeConfig.appId));
  attempt(() => registerPermissionRules(profile));
  attempt(() => profile.setDisplayMediaRequestHandler(refuseDisplay));
  attempt(() => registerSaveDialogs(profile));
  const { components } = electron as { components?: ComponentService };
  await initializeWidevine(components, DESKTOP_DISTRIBUTION);
  state.desktopStartupReady = true;
  attempt(registerDesktopProtocolClient);
  attempt(loadSettings);
  attempt(createTray);
  // Windows tells of new colours before the one of its task bar can be read.
  attempt(() => nativeTheme.on("updated", () => setTimeout(updateTrayIcon, COLOURS_SETTLED)));
  attempt(registerStoredHotkey);
  attempt(scheduleUpdateChecks);
  try {
    openFirstWindow();
  } catch (error) {
    // Nobody could see or end a process without a window.
    console.error("No window could be opened.", error);
    dialog.showErrorBox(DESKTOP_APP_NAME, String(error));
    app.exit(1);
    return;
  }
  attempt(runStartupUpdateCheck);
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
  if (window === state.windowedWindow && isWindowedFocusSuppressed()) return;
  window.show();
  window.focus();
}

function registerApplicationEvents(): void {
  app.on("window-all-closed", () => {
    if (!IS_MAC) app.quit();
  });
  app.on("before-quit", () => {
    state.isQuitting = true;
    clearAutoInstallCheckTimer();
    releaseShortcuts();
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

/** Who follows the news of whom. Modules know only those below them. */
function connect(): void {
  onMediaModeChange(followMediaMode);
  onWindowCreated(keepUnsavedEdits);
  installEmptyPlayer();
  onOverlayVisibility((isVisible) => {
    if (isVisible) clearAutoInstallCheckTimer();
    else scheduleAutoInstallCheckAfterHiddenDelay();
  });
}

function start(): void {
  registerAppScheme();
  app.setName(DESKTOP_APP_NAME);
  // Windows shows notifications only of applications that it can name.
  if (IS_WINDOWS) app.setAppUserModelId(runtimeConfig.appId);
  // Production and development builds keep their settings apart.
  app.setPath("userData", join(app.getPath("appData"), DESKTOP_APP_NAME));
  // Otherwise what pages have stored is written up to a minute later, and goes with a program that is killed.
  app.commandLine.appendSwitch("enable-aggressive-domstorage-flushing");
  readFlags(process.argv);
  if (!app.requestSingleInstanceLock()) {
    // The running instance has our command line now, and shows what it asks for.
    console.info("Dovenix is running already, and comes forward.");
    app.quit();
    return;
  }
  state.pendingDesktopProtocolUrl = getDesktopProtocolUrlFromCommandLine(process.argv);
  registerApplicationEvents();
  connect();
  registerPageRequests();
  registerMediaMessages();
  if (isHiddenPlayerRun()) registerSharedWidgets(pagePreferences());
  registerReminderNotifications();
  void app.whenReady().then(runReadySequence);
}

start();
