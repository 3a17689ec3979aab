/** Asks once whether updates may be downloaded automatically, after an account has been used for several days. */
import type { AutoUpdateAnswer } from "../../shared/desktop/index.ts";
import { IS_MAC, tDesktop } from "../core/index.ts";
import { showMessageBox } from "../overlay/index.ts";
import { loadSettings, saveSettings } from "../settings/index.ts";
import { checkInBackground } from "./update-checks.ts";
import { canUseUpdateEngine } from "./update-state.ts";

const MINIMUM_ACCOUNT_AGE = 3 * 24 * 60 * 60 * 1000;

/** Both managers ask for this after loading their account, but only one dialog may be shown. */
let isAsking = false;

/** `userCreatedAt` comes from the account, such as "2031-04-05 06:07:08". */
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

/** Asks the question if it is due. Returns the settings after that, and whether the question was asked. */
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
