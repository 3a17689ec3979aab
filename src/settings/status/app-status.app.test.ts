/** The status button of the header when there is an update, which only an installed application can have */
import { existsSync, mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { install, startFeed } from "../../../desktop/updates/update-fixture.ts";
import { Application } from "../../../tests/application.ts";
import { openAccount } from "../../../tests/open-account.ts";

test("counts and lists the versions up to the update before it can be installed", {
  timeout: 90_000,
  // The installer is a shell script.
  skip: process.platform === "win32",
}, async () => {
  const feed = await startFeed();
  const folder = mkdtempSync(join(tmpdir(), "dovenix-status-"));
  const releases = join(folder, "releases.json");
  // The installed version is 1.0.0, so this list makes it two versions behind: 1.0.5 and 1.1.0 are
  // newer, and its own entry must not be listed.
  writeFileSync(
    releases,
    JSON.stringify([
      { version: "1.1.0", created: "2026-12-29 10:00", message: "-New- Reminders can repeat." },
      { version: "1.0.5", message: "-Fixed- Dragging over a long folder." },
      { version: "1.0.0", message: "The first one." },
    ]),
  );
  vi.stubEnv("DOVENIX_RELEASES", releases);
  onTestFinished(() => void vi.unstubAllEnvs());
  // The cache goes into the test's own folder, so a run neither finds nor leaves files in the
  // user's cache.
  const env = { DOVENIX_PACKAGED: "1", XDG_CACHE_HOME: join(folder, "cache") };
  const script = install(folder, feed.address);
  const application = new Application({ script, args: ["--windowed"], env }, folder);
  onTestFinished(() => application.remove());
  await application.startServer();
  await application.start();
  const { page } = await openAccount(application);

  const call = page.locator("#appStatusCall");
  // The application checks for updates when it starts.
  await vi.waitFor(async () => expect(await application.control.dialogs()).toHaveLength(1));
  // Declining the dialog keeps the update available, so the button in the header now has to offer
  // it.
  await application.control.answerDialog("Later");
  await expect.poll(() => call.getAttribute("aria-label")).toBe("Review Dovenix update");

  await call.click();
  const menu = page.locator("#appStatusMenu");
  const update = menu.getByRole("button", { name: "Update Dovenix" });
  // The button is enabled only once the versions have been counted. The two expectations below
  // read the menu once without retrying, so they depend on this wait.
  await expect.poll(() => update.isEnabled()).toBe(true);
  expect(await menu.locator(".app-status-update-metrics dd").allTextContents()).toEqual(["1.0.0", "1.1.0", "2"]);
  expect(await menu.locator(".app-status-update h4[aria-label]").allTextContents()).toEqual(["1.1.0", "1.0.5"]);

  const notes = join(folder, "notes");
  // This script takes the place of the program that runs the installer. It needs the executable
  // mode, and creating `notes` is the proof that it was started.
  writeFileSync(join(folder, "elevate.exe"), `#!/bin/sh\ncat "$1" > "${notes}"\n`, { mode: 0o755 });
  await update.click();
  expect(await application.ended()).toBe(0);
  // The script can outlive the application, so its file may appear only after the exit code is
  // known.
  await vi.waitFor(() => expect(existsSync(notes)).toBe(true));
});
