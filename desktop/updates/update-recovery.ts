/** Tells the user how to install a release manually after the application has failed to install it. */
import type { MessageBoxOptions } from "electron";

interface UpdateRecoveryOptions {
  /** The error to report, if any */
  error?: unknown;
  dialog: { showMessageBox(options: MessageBoxOptions): Promise<{ response: number }> };
  translate(text: string, replacements?: Readonly<Record<string, string>>): string;
  openExternalUrl(address: string): Promise<unknown>;
  downloadUrl: string;
  installerLabel: string;
  platform: string;
}

const MAC_INSTRUCTIONS =
  "[[Download the DMG, quit Dovenix from its menu bar menu, then open the DMG and drag Dovenix into Applications. Choose Replace, then reopen Dovenix. =updrc1]]";
const INSTRUCTIONS = "[[Download the installer, quit Dovenix, then run the installer and reopen Dovenix. =updrc2]]";

/**
 * Shows the dialog. Resolves after it was answered and, if the user has chosen the download, the browser was opened.
 */
export async function showUpdateRecovery(options: UpdateRecoveryOptions): Promise<void> {
  const { error, dialog, translate, openExternalUrl, downloadUrl, installerLabel, platform } = options;
  const message = error instanceof Error ? error.message : "";
  const { response } = await dialog.showMessageBox({
    type: "error",
    buttons: [translate("[[Download {label} =ihdymq]]", { label: installerLabel }), translate("[[Cancel =b4995d]]")],
    defaultId: 0,
    cancelId: 1,
    title: translate("[[Update Could Not Be Installed =9dda9w]]"),
    message: translate("[[Dovenix could not install the update. =jp6xow]]"),
    detail: [
      translate(platform === "darwin" ? MAC_INSTRUCTIONS : INSTRUCTIONS),
      downloadUrl,
      ...(message ? [message] : []),
    ].join("\n\n"),
  });
  if (response === 0) await openExternalUrl(downloadUrl);
}
