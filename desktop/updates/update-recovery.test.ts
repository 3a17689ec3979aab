/*
 * Runs the recovery dialog with a fake message box and a fake browser, so no Electron window is
 * needed. The helper answers the dialog with a given button index, and returns the options it was
 * shown with and the browser mock for the tests to inspect.
 */
import type { MessageBoxOptions } from "electron";
import { expect, test, vi } from "vitest";
import { showUpdateRecovery } from "./update-recovery.ts";

async function recover(platform: string, response: number, error?: unknown) {
  const showMessageBox = vi.fn(async (_options: MessageBoxOptions) => ({ response }));
  const openExternalUrl = vi.fn(async () => true);
  await showUpdateRecovery({
    error,
    dialog: { showMessageBox },
    // Strips the marker's brackets and key, then fills in the placeholders: "[[Download {label}
    // =ihdymq]]" with the label "DMG" becomes "Download DMG".
    translate: (text, replacements = {}) =>
      text.replace(/^\[\[(.*) =\w+\]\]$/, "$1").replace(/\{(\w+)\}/g, (_match, key) => replacements[key] ?? ""),
    openExternalUrl,
    downloadUrl: "https://files.test/dmg",
    installerLabel: platform === "darwin" ? "DMG" : "Installer",
    platform,
  });
  return { box: showMessageBox.mock.lastCall![0], openExternalUrl };
}

test("explains the manual installation and opens the download once", async () => {
  const { box, openExternalUrl } = await recover("darwin", 0, new Error("No app-update.yml."));
  expect(box.buttons).toEqual(["Download DMG", "Cancel"]);
  // The instructions must stay on one line, followed by the address and the error's message, each
  // after a blank line.
  expect(box.detail).toMatch(/^Download the DMG, [^\n]+\n\nhttps:\/\/files\.test\/dmg\n\nNo app-update\.yml\.$/);
  expect(openExternalUrl).toHaveBeenCalledExactlyOnceWith("https://files.test/dmg");
});

test('shows the address last if there is no message, and opens nothing after "Cancel"', async () => {
  const { box, openExternalUrl } = await recover("win32", 1);
  expect(box.buttons).toEqual(["Download Installer", "Cancel"]);
  expect(box.detail).toMatch(/^Download the installer, [^\n]+\n\nhttps:\/\/files\.test\/dmg$/);
  expect(openExternalUrl).not.toHaveBeenCalled();
});
