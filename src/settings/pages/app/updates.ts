/** Checks for new releases, installs a downloaded one, and sets what happens automatically. */
import type { DesktopSettings, DesktopUpdateState } from "../../../../shared/desktop/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { addButtonRow, addToggleRow, fill } from "../../../core/ui/index.ts";
import {
  checkDesktopUpdates,
  getDesktopSettings,
  getDesktopUpdateState,
  installDesktopUpdate,
  onDesktopUpdateState,
} from "../../../desktop/index.ts";

const CHECK_FAILED = "[[The update check failed. Please try again. =apchkf]]";

export interface UpdateLines {
  show(settings: DesktopSettings): void;
  /** Requests the state of the application's update. */
  refresh(): Promise<void>;
}

/** `save` changes desktop settings and shows them. */
export function addUpdates(
  group: HTMLElement,
  save: (updates: Partial<DesktopSettings>) => Promise<unknown>,
  signal: AbortSignal,
): UpdateLines {
  const version = addButtonRow(group, { name: "Dovenix" }, { label: "[[Check =apchck]]", press: () => check() });
  const status = version.hint;
  status.id = "desktopUpdateStatus";
  status.className = "settingsStatus";
  status.role = "status";
  const downloaded = addButtonRow(
    group,
    { name: "Dovenix", hint: "[[Downloaded. Installing restarts Dovenix. =apdwnl]]" },
    { label: "[[Install =apinst]]", look: "primary", press: () => install() },
  );
  downloaded.row.hidden = true;
  const downloads = addToggleRow(group, { name: "[[Download automatically =apauto]]" });
  downloads.row.id = "desktopToggleAutoDownloadUpdates";
  const installs = addToggleRow(group, { name: "[[Install automatically =apauti]]" });
  installs.row.id = "desktopToggleAutoInstallUpdates";

  const say = (text: string, isError = false) => {
    status.textContent = text;
    status.classList.toggle("error", isError);
  };
  const showState = ({ currentVersion, downloadedUpdateReady, downloadedVersion }: DesktopUpdateState) => {
    version.name.textContent = `Dovenix ${currentVersion}`.trim();
    downloaded.name.textContent = `Dovenix ${downloadedVersion}`.trim();
    downloaded.row.hidden = !downloadedUpdateReady;
  };
  const refresh = async () => {
    const state = await getDesktopUpdateState();
    if (state && !signal.aborted) showState(state);
  };
  const showInstallFailure = () => say(lang("[[Could not install the downloaded update. =d6a2e3]]"), true);
  let phase: string | undefined;
  const unsubscribe = onDesktopUpdateState((state) => {
    // A download may finish while the page is open.
    showState(state);
    // The system can still refuse an installation after the request for it has succeeded.
    if (phase === "installing" && state.phase === "failed") showInstallFailure();
    phase = state.phase;
  });
  signal.addEventListener("abort", () => unsubscribe());

  const check = async () => {
    const [button] = version.buttons;
    button!.disabled = true;
    say(lang("[[Checking for updates … =aplook]]"));
    try {
      const result = await checkDesktopUpdates();
      if (!result) {
        say(lang("[[Updates can’t be checked here. =apnoch]]"), true);
        return;
      }
      if (result.error) {
        say(result.message || lang(CHECK_FAILED), true);
        return;
      }
      const { latestVersion, updateAvailable } = result;
      say(
        updateAvailable
          ? fill(lang("[[Dovenix {version} is available. =d7ekna]]"), { version: latestVersion })
          : lang("[[Dovenix is up to date. =d6a2e1]]"),
      );
      await refresh();
    } catch (error) {
      console.error("The update check failed.", error);
      say(lang(CHECK_FAILED), true);
    } finally {
      button!.disabled = false;
    }
  };
  const install = async () => {
    say(lang("[[Installing downloaded update... =d6a2e2]]"));
    try {
      await installDesktopUpdate();
    } catch (error) {
      // The message only goes to the log, because the bridge adds technical text before the reason.
      console.error("The downloaded update could not be installed.", error);
      showInstallFailure();
      await refresh();
    }
  };

  const show = ({ autoDownloadUpdates, autoInstallUpdates }: DesktopSettings) => {
    downloads.row.ariaPressed = String(autoDownloadUpdates);
    installs.row.ariaPressed = String(autoInstallUpdates);
  };
  /** The displayed value may be outdated, so invert the stored one. */
  const turn = async (
    changes: (stored: DesktopSettings) => Partial<DesktopSettings>,
    text: (stored: DesktopSettings) => string,
  ) => {
    const before = await getDesktopSettings();
    if (!before || !(await save(changes(before)))) return;
    const stored = await getDesktopSettings();
    if (!stored || signal.aborted) return;
    show(stored);
    await refresh();
    say(lang(text(stored)));
  };
  downloads.row.addEventListener(
    "click",
    () =>
      void turn(
        ({ autoDownloadUpdates, autoInstallUpdates }) => ({
          autoDownloadUpdates: !autoDownloadUpdates,
          autoInstallUpdates: !autoDownloadUpdates && autoInstallUpdates,
          autoUpdatePrompted: true,
        }),
        ({ autoDownloadUpdates }) =>
          autoDownloadUpdates ? "[[Automatic downloads are on. =d6a2e4]]" : "[[Automatic downloads are off. =d6a2e5]]",
      ),
  );
  installs.row.addEventListener(
    "click",
    () =>
      void turn(
        ({ autoDownloadUpdates, autoInstallUpdates }) => ({
          autoDownloadUpdates: !autoInstallUpdates || autoDownloadUpdates,
          autoInstallUpdates: !autoInstallUpdates,
        }),
        ({ autoInstallUpdates }) =>
          autoInstallUpdates ? "[[Automatic installs are on. =apinon]]" : "[[Automatic installs are off. =apinof]]",
      ),
  );
  return { show, refresh };
}
