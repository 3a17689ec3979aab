/**
 * The self-update engine, built as a program file of its own: it is as large as the rest of the main process, which loads
 * it only when it is needed.
 */
import { existsSync } from "node:fs";
import { autoUpdater } from "electron";
import { MacUpdater, NsisUpdater } from "electron-updater";

/** The engine for Windows. Its own way ends the application even where the installer can't start; this one runs on. */
class WindowsUpdater extends NsisUpdater {
  override quitAndInstall(isSilent = false, isForceRunAfter = false): void {
    let hasFailed = false;
    const noteFailure = () => {
      hasFailed = true;
    };
    this.on("error", noteFailure);
    // After a late failure the engine would ignore every further request without a word.
    this.quitAndInstallCalled = false;
    let hasStarted = false;
    if (this.installerPath && !existsSync(this.installerPath)) {
      this.dispatchError(new Error(`The downloaded installer is gone: ${this.installerPath}`));
    } else {
      hasStarted = this.install(isSilent, isSilent ? isForceRunAfter : this.autoRunAppAfterInstall);
    }
    // A program that can't be started says so after this turn.
    setImmediate(() => {
      this.off("error", noteFailure);
      if (!hasStarted || hasFailed) return;
      autoUpdater.emit("before-quit-for-update");
      this.app.quit();
    });
  }
}

/** The engine of one platform, ready to be configured. */
export function createUpdateEngine(isMac: boolean): MacUpdater | NsisUpdater {
  return isMac ? new MacUpdater() : new WindowsUpdater();
}
