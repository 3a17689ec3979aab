/** Connects the update controller to the self-update engine, the only part that verifies and installs a package. */
import type { AppUpdater, UpdateInfo } from "electron-updater";
import type { UpdateAdapter } from "../../updates/index.ts";

/** What is used of the engine. */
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
  /** Gets the engine's own log. */
  logger: UpdateEngine["logger"];
  /** Runs just before the engine is asked to quit and install. */
  beforeInstall(): void;
  /** Gets every error of the engine, also those that it reports by itself. */
  onError(error: Error): void;
}

/** An adapter for the update controller. It configures the engine when it is first used. */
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
      // The engine's notice counts, not that its download came to an end.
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
