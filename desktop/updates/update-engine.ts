/**
 * The update engine. It is built as a separate file, because it is as large as the rest of the main process, which only
 * loads it when necessary.
 */
import { existsSync } from "node:fs";
import { autoUpdater } from "electron";
import { MacUpdater, NsisUpdater } from "electron-updater";

/**
 * The update engine for Windows. The original one ends the application even if the installer can't be started; this one
 * continues to run.
 */
class WindowsUpdater extends NsisUpdater {
  override quitAndInstall(isSilent = false, isForceRunAfter = false): void {
    let hasFailed = false;
    const noteFailure = () => {
      hasFailed = true;
    };
    this.on("error", noteFailure);
    // After a late failure, the engine would otherwise silently ignore every further call.
    this.quitAndInstallCalled = false;
    let hasStarted = false;
    if (this.installerPath && !existsSync(this.installerPath)) {
      this.dispatchError(new Error(`The downloaded installer no longer exists: ${this.installerPath}`));
    } else {
      hasStarted = this.install(isSilent, isSilent ? isForceRunAfter : this.autoRunAppAfterInstall);
    }
    // If the installer can't be started, the error is emitted asynchronously.
    setImmediate(() => {
      this.off("error", noteFailure);
      if (!hasStarted || hasFailed) return;
      autoUpdater.emit("before-quit-for-update");
      this.app.quit();
    });
  }
}

/** Returns the engine for a platform, ready to be configured. */
export function createUpdateEngine(isMac: boolean): MacUpdater | NsisUpdater {
  return isMac ? new MacUpdater() : new WindowsUpdater();
}
