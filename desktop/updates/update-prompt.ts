/** Offers a new release to the user, installs it after the user has agreed, and helps if that fails. */
import { PLATFORM, tDesktop } from "../core/index.ts";
import { showMessageBox } from "../overlay/index.ts";
import { openExternalUrl } from "../pages/index.ts";
import { loadSettings, saveSettings } from "../settings/index.ts";
import { DESKTOP_DOWNLOAD_URL, DESKTOP_INSTALLER_LABEL } from "./addresses.ts";
import { logUpdateCheckFailure } from "./update-diagnostics.ts";
import { showUpdateRecovery } from "./update-recovery.ts";
import { getHeaderUpdateState, getUpdateController } from "./update-state.ts";

/** A release as described by a feed or a manifest */
interface OfferedRelease {
  latestVersion?: string;
  version?: string;
  downloadUrl?: string;
  url?: string;
}

let updatePromptActive = false;
let headerUpgradeInProgress = false;

/** Installs the release, after downloading it if necessary. */
function installDownloadedUpdate(): Promise<true> {
  return getUpdateController().upgrade();
}

/** Tells the user how to install the release manually. */
function showUpdateInstallFailure(error: unknown): Promise<void> {
  return showUpdateRecovery({
    error,
    dialog: { showMessageBox },
    translate: tDesktop,
    openExternalUrl,
    downloadUrl: DESKTOP_DOWNLOAD_URL,
    installerLabel: DESKTOP_INSTALLER_LABEL,
    platform: PLATFORM,
  });
}

/**
 * An installation can still fail after it was accepted. Its promise has already resolved then, so the user is told
 * here.
 */
function watchAcceptedInstall(): void {
  const end = getUpdateController().onState(({ phase, error }) => {
    if (phase !== "failed") return;
    end();
    showUpdateInstallFailure(new Error(error)).catch(logUpdateCheckFailure);
  });
}

/** Installs the update because the user has requested it. Returns whether the application is about to quit. */
async function installForUser(): Promise<boolean> {
  try {
    await installDownloadedUpdate();
  } catch (error) {
    logUpdateCheckFailure(error);
    await showUpdateInstallFailure(error);
    return false;
  }
  watchAcceptedInstall();
  return true;
}

/** Stores that background checks shouldn't offer this version again. */
function rememberUpdatePromptVersion(version: string): void {
  saveSettings({ ...loadSettings(), lastUpdatePromptVersion: version });
}

async function askAboutUpdate(version: string): Promise<"install" | "download" | "later"> {
  updatePromptActive = true;
  try {
    const { response } = await showMessageBox({
      type: "info",
      buttons: [
        tDesktop("[[Install and Relaunch =zdx7oq]]"),
        tDesktop("[[Download {label} =ihdymq]]", { label: DESKTOP_INSTALLER_LABEL }),
        tDesktop("[[Later =xihibg]]"),
      ],
      defaultId: 0,
      cancelId: 2,
      title: tDesktop("[[Dovenix Update Available =wwyizq]]"),
      message: tDesktop("[[Dovenix {version} is available. =d7ekna]]", { version }),
      detail: tDesktop("[[Dovenix can install the update and relaunch. =rfoo8q]]"),
    });
    return response === 0 ? "install" : response === 1 ? "download" : "later";
  } finally {
    updatePromptActive = false;
  }
}

/** Offers the release, once for each version unless forced, and does what the user chooses. */
export async function promptForUpdate(release: OfferedRelease, { force = false } = {}): Promise<void> {
  const version = release.latestVersion || release.version;
  if (!version || updatePromptActive) return;
  if (!force && loadSettings().lastUpdatePromptVersion === version) return;
  const choice = await askAboutUpdate(version);
  if (choice === "install") {
    // The version isn't stored, so that the next check offers it again if the installation fails.
    await installForUser();
    return;
  }
  rememberUpdatePromptVersion(version);
  if (choice === "download") await openExternalUrl(release.downloadUrl || release.url || DESKTOP_DOWNLOAD_URL);
}

/** Installs the update that a page offers in its header. Called by the page. */
export async function upgradeApp(): Promise<{ started: boolean }> {
  if (headerUpgradeInProgress) return { started: true };
  if (getHeaderUpdateState().status !== "available") throw new Error("No desktop update is ready to install.");
  headerUpgradeInProgress = true;
  try {
    return { started: await installForUser() };
  } finally {
    headerUpgradeInProgress = false;
  }
}
