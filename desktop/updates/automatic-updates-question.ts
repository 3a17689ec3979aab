/** Asks once, when an account has been in use for some days, whether updates may be downloaded by themselves. */
import type { AutoUpdateAnswer } from "../../shared/desktop/index.ts";
import { IS_MAC, tDesktop } from "../core/index.ts";
import { showMessageBox } from "../overlay/index.ts";
import { loadSettings, saveSettings } from "../settings/index.ts";
import { checkInBackground } from "./update-checks.ts";
import { canUseUpdateEngine } from "./update-state.ts";

const MINIMUM_ACCOUNT_AGE = 3 * 24 * 60 * 60 * 1000;

/** Both managers ask after their account has loaded; one box is enough. */
let isAsking = false;

/** The time comes from the account's record, such as "2031-04-05 06:07:08". */
function isOldEnough(userCreatedAt: unknown): boolean {
  if (typeof userCreatedAt !== "string") return false;
  const created = Date.parse(userCreatedAt.replace(" ", "T"));
  return Date.now() - created >= MINIMUM_ACCOUNT_AGE;
}

async function ask(): Promise<boolean> {
  const { response } = await showMessageBox(
    {
      type: "question",
      buttons: [tDesktop("[[Turn On =kh2b9g]]"), tDesktop("[[Not Now =ae7vma]]")],
      defaultId: 0,
      cancelId: 1,
      title: tDesktop("[[Download Dovenix Updates =u71ezg]]"),
      message: tDesktop(
        IS_MAC
          ? "[[Download Mac app updates automatically? =g2qe2a]]"
          : "[[Download app updates automatically? =wq7aud]]",
      ),
      detail: tDesktop(
        "[[Dovenix already checks for updates. Automatic downloads keep updates ready, and Dovenix will ask before relaunching unless the app window has been hidden for over an hour. =bipqga]]",
      ),
    },
    { attached: true },
  );
  return response === 0;
}

/** Asks if it is time to; answers the settings as they are then, and whether the question was asked. */
export async function maybePromptForAutomaticUpdates(userCreatedAt: unknown): Promise<AutoUpdateAnswer> {
  const settings = loadSettings();
  const { onboardingComplete, autoDownloadUpdates, autoUpdatePrompted } = settings;
  const isDecided = autoDownloadUpdates || autoUpdatePrompted || isAsking;
  if (!canUseUpdateEngine() || !onboardingComplete || isDecided || !isOldEnough(userCreatedAt)) {
    return { settings, prompted: false };
  }
  isAsking = true;
  try {
    const isWanted = await ask();
    const saved = saveSettings({ ...loadSettings(), autoDownloadUpdates: isWanted, autoUpdatePrompted: true });
    if (isWanted) checkInBackground();
    return { settings: saved, prompted: true };
  } finally {
    isAsking = false;
  }
}
