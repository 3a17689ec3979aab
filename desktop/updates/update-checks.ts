/** Decides when to check for a new release, and whether to download it, to install it or to ask the user. */
import { app, BrowserWindow } from "electron";
import type { UpdateInfo } from "electron-updater";
import type { DesktopSettings, UpdateCheckResult } from "../../shared/desktop/index.ts";
import { compareVersions } from "../../shared/protocol/index.ts";
import { UPDATE_CHECK_INTERVAL } from "../../updates/index.ts";
import { loadSettings, onSettingsSaved, saveSettings } from "../settings/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { DESKTOP_DOWNLOAD_URL, UPDATE_FEED_URL } from "./addresses.ts";
import { createUpdateDiagnosticError, logUpdateCheckFailure, updateErrorResult } from "./update-diagnostics.ts";
import { promptForUpdate } from "./update-prompt.ts";
import { canUseUpdateEngine, findUpdateController, NOT_AVAILABLE } from "./update-state.ts";

/** How long the overlay must have been hidden before an update is installed automatically */
const HIDDEN_AUTO_INSTALL_DELAY = 60 * 60 * 1000;

interface UpdateCheckOptions {
  /** False to never ask the user */
  prompt?: boolean;
  /** Ask even about a version that the user has postponed */
  forcePrompt?: boolean;
}

let updateCheckTimer: NodeJS.Timeout | undefined;
let autoInstallCheckTimer: NodeJS.Timeout | undefined;
let startupUpdateCheckRun = false;

/** Whether the application may restart automatically: no window has been used for an hour, and no media is playing */
function canAutoInstallDownloadedUpdate(settings: DesktopSettings): boolean {
  const { mainWindow, mainWindowHiddenAt } = state;
  return (
    settings.autoInstallUpdates &&
    isWindowAvailable(mainWindow) &&
    mainWindowHiddenAt !== 0 &&
    Date.now() - mainWindowHiddenAt >= HIDDEN_AUTO_INSTALL_DELAY &&
    BrowserWindow.getAllWindows().every(
      (window) => window.isDestroyed() || (!window.isVisible() && !window.webContents.isCurrentlyAudible()),
    )
  );
}

/**
 * Checks for a new release and offers or installs it. Resolves with undefined if the application is about to install
 * it.
 */
export async function checkForUpdates(options: UpdateCheckOptions = {}): Promise<UpdateCheckResult | undefined> {
  const { prompt = true, forcePrompt = false } = options;
  const controller = findUpdateController();
  if (!controller) return updateErrorResult(createUpdateDiagnosticError("updcfg", NOT_AVAILABLE));
  const { autoDownloadUpdates } = saveSettings({ ...loadSettings(), lastUpdateCheck: Date.now() });
  const currentVersion = app.getVersion();

  let release: UpdateInfo | undefined;
  try {
    release = await controller.check();
    if (!release) throw new Error("The update check was overtaken by a download.");
  } catch (error) {
    return updateErrorResult(error);
  }
  const updateAvailable = compareVersions(currentVersion, release.version) > 0;
  if (updateAvailable && autoDownloadUpdates) {
    try {
      await controller.download();
      if (canAutoInstallDownloadedUpdate(loadSettings())) {
        await controller.install();
        return undefined;
      }
    } catch (error) {
      if (!forcePrompt) return updateErrorResult(error);
      logUpdateCheckFailure(error);
    }
  }
  if (updateAvailable && prompt && controller.getState().phase !== "installing") {
    await promptForUpdate({ version: release.version, downloadUrl: DESKTOP_DOWNLOAD_URL }, { force: forcePrompt });
  }
  return {
    currentVersion,
    latestVersion: release.version,
    updateAvailable,
    downloadUrl: DESKTOP_DOWNLOAD_URL,
    updateZipUrl: UPDATE_FEED_URL,
    checkedAt: Date.now(),
  };
}

/** Checks for updates without reporting errors to the user; they are only logged. */
export function checkInBackground(options?: UpdateCheckOptions): void {
  checkForUpdates(options).then((result) => {
    if (result?.error) logUpdateCheckFailure(new Error(result.rawMessage || result.message));
  }, logUpdateCheckFailure);
}

function canCheckByItself(settings: DesktopSettings): boolean {
  return settings.onboardingComplete && canUseUpdateEngine();
}

/** Starts or stops the periodic checks. Call this again after the settings have been saved. */
export function scheduleUpdateChecks(): void {
  onSettingsSaved(scheduleUpdateChecks);
  clearInterval(updateCheckTimer);
  updateCheckTimer = canCheckByItself(loadSettings())
    ? setInterval(checkInBackground, UPDATE_CHECK_INTERVAL)
    : undefined;
}

/** Runs the first check of this run. */
export function runStartupUpdateCheck(): void {
  if (startupUpdateCheckRun || !canCheckByItself(loadSettings())) return;
  startupUpdateCheckRun = true;
  setImmediate(checkInBackground);
}

export function clearAutoInstallCheckTimer(): void {
  clearTimeout(autoInstallCheckTimer);
  autoInstallCheckTimer = undefined;
}

/** Schedules another check for when the overlay has been hidden long enough to install an update. */
export function scheduleAutoInstallCheckAfterHiddenDelay(): void {
  clearAutoInstallCheckTimer();
  const settings = loadSettings();
  const { mainWindowHiddenAt } = state;
  if (!canCheckByItself(settings) || !settings.autoDownloadUpdates || !settings.autoInstallUpdates) return;
  if (mainWindowHiddenAt === 0) return;
  const rest = mainWindowHiddenAt + HIDDEN_AUTO_INSTALL_DELAY - Date.now();
  autoInstallCheckTimer = setTimeout(
    () => {
      autoInstallCheckTimer = undefined;
      checkInBackground({ prompt: false });
    },
    Math.max(0, rest),
  );
}

/** Whether automatic updates were just turned on */
function shouldRunAutomaticUpdateCheck(previous: DesktopSettings, settings: DesktopSettings): boolean {
  const isTurnedOn =
    (settings.autoDownloadUpdates && !previous.autoDownloadUpdates) ||
    (settings.autoInstallUpdates && !previous.autoInstallUpdates);
  return isTurnedOn && canCheckByItself(settings);
}

/** Applies a page's change of the settings. */
export function applyUpdateSettings(previous: DesktopSettings, settings: DesktopSettings): void {
  if (shouldRunAutomaticUpdateCheck(previous, settings)) checkInBackground({ prompt: false });
  if (settings.autoInstallUpdates) scheduleAutoInstallCheckAfterHiddenDelay();
  else clearAutoInstallCheckTimer();
}
