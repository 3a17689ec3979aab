/**
 * The main process: ensures a single instance, starts everything in a fixed order, and handles events of the
 * application. The modules contain the details.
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
import { watchUnsavedEdits } from "./quitting/index.ts";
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

/** How long the system needs to change its colors, in milliseconds */
const COLOR_CHANGE_TIME = 1000;

/**
 * Reads the flags of a launch. They can only be turned on: once the windowed manager was requested, it is used until
 * the application quits.
 */
function readFlags(commandLine: readonly string[]): void {
  if (commandLine.includes("--windowed")) state.windowedLaunch = true;
  if (IS_DEV_BUILD && commandLine.includes("--devtools")) state.developerToolsLaunch = true;
}

/** Runs one step of the start. If it fails, the error is reported and the other steps still run. */
function attempt(step: () => void): void {
  try {
    step();
  } catch (error) {
    console.error("A step of the start-up failed.", error);
  }
}

/** Pages may not capture the display. */
function refuseDisplay(_request: unknown, answer: (streams: Streams) => void): void {
  try {
    answer({});
  } catch {
    // If a video was requested, Electron refuses the request and also throws.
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

/**
 * The order matters: the scheme has to be registered before a window opens, and links wait until everything is ready.
 */
async function runReadySequence(): Promise<void> {
  const profile = session.defaultSession;
  if (IS_MAC) {
    // The dock only shows the application while the windowed manager is open.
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
  // Windows reports new colors before that of the task bar has changed.
  attempt(() => nativeTheme.on("updated", () => setTimeout(updateTrayIcon, COLOR_CHANGE_TIME)));
  attempt(registerStoredHotkey);
  attempt(scheduleUpdateChecks);
  try {
    openFirstWindow();
  } catch (error) {
    // Without a window, the process would be invisible to the user.
    console.error("No window could be opened.", error);
    dialog.showErrorBox(DESKTOP_APP_NAME, String(error));
    app.exit(1);
    return;
  }
  attempt(runStartupUpdateCheck);
  app.on("activate", activate);
}

/** macOS: the application was clicked in the dock or opened again */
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

/** Connects the modules that listen to each other, because each of them knows only those below it. */
function connect(): void {
  onMediaModeChange(followMediaMode);
  onWindowCreated(watchUnsavedEdits);
  installEmptyPlayer();
  onOverlayVisibility((isVisible) => {
    if (isVisible) clearAutoInstallCheckTimer();
    else scheduleAutoInstallCheckAfterHiddenDelay();
  });
}

function start(): void {
  registerAppScheme();
  app.setName(DESKTOP_APP_NAME);
  // Windows requires this for notifications.
  if (IS_WINDOWS) app.setAppUserModelId(runtimeConfig.appId);
  // Production and development builds use separate settings.
  app.setPath("userData", join(app.getPath("appData"), DESKTOP_APP_NAME));
  // Otherwise data that pages have stored is written up to a minute later, and lost if the program is killed.
  app.commandLine.appendSwitch("enable-aggressive-domstorage-flushing");
  readFlags(process.argv);
  if (!app.requestSingleInstanceLock()) {
    // The running instance has received our command line.
    console.info("Dovenix is already running. Its window has been brought to the front.");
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
