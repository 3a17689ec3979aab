/** The application's only update controller, and its state as pages see it. */
import { app, BrowserWindow } from "electron";
import type { UpdateInfo } from "electron-updater";
import type { DesktopUpdateState } from "../../shared/desktop/index.ts";
import { createUpdateController, type UpdateController } from "../../updates/index.ts";
import { DESKTOP_UPDATE_MODE } from "../core/index.ts";
import { sendToPage } from "../pages/index.ts";
import { cancelQuitting } from "../quitting/index.ts";
import { loadSettings } from "../settings/index.ts";
import { state } from "../state.ts";
import { UPDATE_FEED_URL } from "./addresses.ts";
import { isUpdateEngineMissing, loadUpdateEngine } from "./load-engine.ts";
import { createUpdateEngineAdapter } from "./update-adapter.ts";
import { createUpdateDiagnostic, logUpdateCheckFailure } from "./update-diagnostics.ts";

export const NOT_AVAILABLE = "[[Update checks are not available in this app build. Code: updcfg =u4p0cf]]";

let updateController: UpdateController<UpdateInfo> | undefined;

/**
 * Whether this build can update itself in this environment. The engine is considered available until loading it has
 * failed.
 */
export function canUseUpdateEngine(): boolean {
  return app.isPackaged && DESKTOP_UPDATE_MODE === "direct" && UPDATE_FEED_URL !== "" && !isUpdateEngineMissing();
}

function handleEngineError(error: Error): void {
  logUpdateCheckFailure(error);
  if (updateController?.getState().phase !== "installing") return;
  cancelQuitting();
  updateController.reportError(error);
}

function publishUpdateState(): void {
  const news = getUpdateState();
  for (const window of BrowserWindow.getAllWindows()) {
    if (!window.isDestroyed()) sendToPage(window.webContents, "onAppUpdateState", news);
  }
}

/** Returns the controller, which is created by the first call, or undefined if this build can't update itself. */
export function findUpdateController(): UpdateController<UpdateInfo> | undefined {
  if (!canUseUpdateEngine()) return undefined;
  if (updateController) return updateController;
  const updater = loadUpdateEngine();
  if (!updater) return undefined;
  const adapter = createUpdateEngineAdapter({
    updater,
    feedUrl: UPDATE_FEED_URL,
    logger: console,
    beforeInstall: () => {
      state.isQuitting = true;
    },
    onError: handleEngineError,
  });
  updateController = createUpdateController({ currentVersion: app.getVersion(), adapter });
  updateController.onState(publishUpdateState);
  return updateController;
}

/** Returns the controller, or throws if there is none. */
export function getUpdateController(): UpdateController<UpdateInfo> {
  const controller = findUpdateController();
  if (!controller) throw new Error("Desktop updates are not available in this build.");
  return controller;
}

/** Returns everything known about the latest release. */
export function getHeaderUpdateState(): Omit<DesktopUpdateState, "currentVersion" | "lastUpdateCheck"> {
  const controller = findUpdateController();
  if (controller) {
    const { currentVersion, ...known } = controller.getState();
    return { ...known, supported: true };
  }
  return {
    latestVersion: "",
    status: DESKTOP_UPDATE_MODE === "store" ? "managed" : "unknown",
    downloadedVersion: "",
    downloadedUpdateReady: false,
    supported: false,
    error: "",
  };
}

/** Answers the pages' request for the state of updates. */
export function getUpdateState(): DesktopUpdateState {
  const known = getHeaderUpdateState();
  const isUnavailable = !known.supported && DESKTOP_UPDATE_MODE === "direct";
  return {
    ...known,
    ...(isUnavailable && { error: createUpdateDiagnostic("updcfg", NOT_AVAILABLE).message }),
    currentVersion: app.getVersion(),
    lastUpdateCheck: loadSettings().lastUpdateCheck || 0,
  };
}
