/**
 * Tests updates of the running application with the real engine, a feed on this machine, and an installer that only
 * writes a file.
 */
import { existsSync, mkdtempSync, readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { Application } from "../../tests/application.ts";
import { INSTALLER, install, startFeed } from "./update-fixture.ts";

// The steps build on each other: the postponed version must survive the restart, and the last
// upgrade starts from the state that the failed ones leave behind.
test("offers, postpones and installs a release, and reports a damaged download and a refusal of the system", {
  timeout: 90_000,
  // The installer is a shell script.
  skip: process.platform === "win32",
}, async () => {
  const feed = await startFeed();
  const folder = mkdtempSync(join(tmpdir(), "dovenix-updates-"));
  const application = new Application(
    {
      script: install(folder, feed.address),
      args: ["--windowed"],
      env: { DOVENIX_PACKAGED: "1", XDG_CACHE_HOME: join(folder, "cache") },
    },
    folder,
  );
  onTestFinished(() => application.remove());
  const dialogText = async () => (await application.control.dialogs()).map(({ options }) => options.message);
  const check = async () => (await application.page()).evaluate(() => dovenixDesktop!.checkForUpdates());
  const state = async () => (await application.page()).evaluate(() => dovenixDesktop!.getUpdateState());
  const offer = ["Dovenix 1.1.0 is available."];
  const recovery = ["Dovenix could not install the update."];

  let release = () => {};
  // The executor runs at once, so `release` is already the real function when the application
  // starts. Until it is called, the manifest stays unanswered and the phase remains "checking".
  feed.hold = new Promise((resolve) => {
    release = resolve;
  });
  await application.start();
  // The three calls overlap while the feed is held, so they must share one request and show one
  // dialog. They are awaited only after the answer, because the check that opened the dialog waits
  // for it.
  const checks = Promise.all([check(), check(), check()]);
  await vi.waitFor(async () => expect((await state()).phase).toBe("checking"));
  release();
  await vi.waitFor(async () => expect(await dialogText()).toEqual(offer));
  expect(feed.requests).toBe(1);
  await application.control.answerDialog("Later");
  expect(await checks).toMatchObject(Array(3).fill({ latestVersion: "1.1.0", updateAvailable: true }));

  await application.restart();
  // Nothing in the test requests this check. It is the one that the application runs at startup,
  // and it shows no dialog because "Later" has stored version 1.1.0.
  await vi.waitFor(async () => expect((await state()).status).toBe("available"));
  expect(feed.requests).toBe(2);
  expect(await dialogText()).toEqual([]);

  // The handle keeps the array in the page, so phases that are pushed later can still be read
  // through it.
  const phases = await (await application.page()).evaluateHandle(() => {
    const seen: (string | undefined)[] = [];
    dovenixDesktop!.onAppUpdateState(({ phase }) => seen.push(phase));
    return seen;
  });
  // One letter differs but the length is the same, so the size in the manifest still fits and only
  // the hash reveals the damage.
  feed.installer = "the new versiom";
  void check();
  await vi.waitFor(async () => expect(await dialogText()).toEqual(offer));
  await application.control.answerDialog("Install and Relaunch");
  await vi.waitFor(async () => expect(await dialogText()).toEqual(recovery));
  await application.control.answerDialog("Cancel");
  expect(await state()).toMatchObject({ phase: "failed", error: expect.stringContaining("checksum mismatch") });
  // "installing" is absent, since the download fails before an installation can begin.
  expect(await phases.jsonValue()).toEqual(["checking", "idle", "downloading", "failed"]);

  feed.installer = INSTALLER;
  const upgrade = async () => (await application.page()).evaluate(() => dovenixDesktop!.upgradeApp());
  void upgrade();
  // The system doesn't allow the downloaded program to run, and there is no alternative yet.
  await vi.waitFor(async () => expect(await dialogText()).toEqual(recovery));
  await application.control.answerDialog("Cancel");
  // This time the download has passed its check and only the start failed, so the file remains
  // ready.
  expect(await state()).toMatchObject({ phase: "failed", downloadedUpdateReady: true });

  const notes = join(folder, "notes");
  // The engine falls back to this program if it may not run the installer itself. The script gets
  // the installer's path as its first argument and copies the content to the notes.
  writeFileSync(join(folder, "elevate.exe"), `#!/bin/sh\ncat "$1" > "${notes}"\n`, { mode: 0o755 });
  upgrade().catch(() => {
    // The page ends before it receives the answer.
  });
  expect(await application.ended()).toBe(0);
  // The script can outlive the application, so the file may appear only after the exit.
  await vi.waitFor(() => expect(existsSync(notes) && readFileSync(notes, "utf8")).toBe(INSTALLER));
});
