/** Connects the update controller to the update engine, which is the only part that verifies and installs packages. */
import type { AppUpdater, UpdateInfo } from "electron-updater";
import type { UpdateAdapter } from "../../updates/index.ts";

/** The members of the engine that are used here */
export type UpdateEngine = Pick<
  AppUpdater,
  | "logger"
  | "autoDownload"
  | "autoInstallOnAppQuit"
  | "allowDowngrade"
  | "disableDifferentialDownload"
  | "setFeedURL"
  | "on"
  | "checkForUpdates"
  | "downloadUpdate"
  | "quitAndInstall"
>;

interface UpdateEngineAdapterOptions {
  updater: UpdateEngine;
  feedUrl: string;
  /** Receives the engine's own log messages */
  logger: UpdateEngine["logger"];
  /** Called just before the engine is told to quit and install */
  beforeInstall(): void;
  /** Called for every error of the engine, including those outside of a request */
  onError(error: Error): void;
}

/** Returns an adapter for the update controller. It configures the engine when it is first used. */
export function createUpdateEngineAdapter(options: UpdateEngineAdapterOptions): UpdateAdapter<UpdateInfo> {
  const { updater, feedUrl, logger, beforeInstall, onError } = options;
  let isConfigured = false;
  let lastDownloaded: UpdateInfo | undefined;

  function configure(): void {
    if (isConfigured) return;
    isConfigured = true;
    updater.logger = logger;
    updater.autoDownload = false;
    updater.autoInstallOnAppQuit = false;
    updater.allowDowngrade = false;
    updater.disableDifferentialDownload = false;
    updater.setFeedURL({ provider: "generic", url: feedUrl, channel: "latest", useMultipleRangeRequest: true });
    updater.on("update-downloaded", (event) => {
      lastDownloaded = event;
    });
    updater.on("error", onError);
  }

  return {
    async check() {
      configure();
      const result = await updater.checkForUpdates();
      if (!result?.updateInfo) throw new Error("The update engine returned no update information.");
      return result.updateInfo;
    },
    async download(release) {
      configure();
      lastDownloaded = undefined;
      await updater.downloadUpdate();
      // Only the engine's event confirms the download, not the resolved promise.
      const downloaded = lastDownloaded as UpdateInfo | undefined;
      if (downloaded?.version !== release.version) {
        throw new Error("The update engine did not confirm the selected update download.");
      }
      return downloaded;
    },
    install() {
      beforeInstall();
      try {
        updater.quitAndInstall(false, true);
      } catch (error) {
        onError(error as Error);
        throw error;
      }
    },
  };
}
