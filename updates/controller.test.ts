/*
 * Drives the update controller through checks, downloads and installations, with mocks in place of
 * the platform. `setup` connects a controller to a feed whose version the test can change, and
 * records the phase after every change of the state. The tests compare these phases, the state and
 * the number of adapter calls, which shows whether overlapping requests shared one operation.
 * Later steps in a test build on the release and the download that earlier ones have left in the
 * controller.
 */
import { expect, test, vi } from "vitest";
import { createUpdateController, UPDATE_CHECK_INTERVAL, type UpdateRelease } from "./controller.ts";

/** Creates a controller for version 1.0.0 with an adapter whose answers the test can change. */
function setup(offered = "2.0.0") {
  // An object, because the mock reads the version at each check: a test can assign another one
  // between two checks.
  const feed = { version: offered };
  const adapter = {
    check: vi.fn(async (): Promise<UpdateRelease> => ({ version: feed.version })),
    download: vi.fn(async (release: UpdateRelease): Promise<UpdateRelease> => ({ ...release })),
    install: vi.fn((_record: UpdateRelease): void | Promise<void> => {}),
  };
  const controller = createUpdateController({ currentVersion: "1.0.0", adapter });
  const phases: string[] = [];
  // The listener isn't called on registration, so the initial "idle" is missing from `phases`.
  const stop = controller.onState((state) => phases.push(state.phase));
  return { feed, adapter, controller, phases, stop };
}

test("checks every two hours", () => {
  // The value comes from a JSON file, so this pins it to 7,200,000 milliseconds.
  expect(UPDATE_CHECK_INTERVAL).toBe(2 * 60 * 60 * 1000);
});

test("calls the adapter once for overlapping checks", async () => {
  const { adapter, controller, phases, stop } = setup();
  expect(controller.getState()).toEqual({
    currentVersion: "1.0.0",
    latestVersion: "",
    phase: "idle",
    error: "",
    status: "unknown",
    downloadedVersion: "",
    downloadedUpdateReady: false,
  });
  const releases = await Promise.all([controller.check(), controller.check(), controller.check()]);
  expect(releases.map((release) => release?.version)).toEqual(["2.0.0", "2.0.0", "2.0.0"]);
  expect(adapter.check).toHaveBeenCalledOnce();
  expect(phases).toEqual(["checking", "idle"]);
  expect(controller.getState()).toMatchObject({ latestVersion: "2.0.0", status: "available" });
  stop();
  // This check changes the state twice more, but the removed listener adds nothing to the two
  // recorded phases.
  await controller.check();
  expect(phases).toHaveLength(2);
});

test("returns the same operation to a listener that requests it while it is starting", async () => {
  const { adapter, controller } = setup();
  // The listener runs inside the first change of the state, before the adapter is called. If the
  // shared promise weren't stored by then, each nested check would start another one without end.
  controller.onState((state) => void (state.phase === "checking" && controller.check()));
  await controller.check();
  expect(adapter.check).toHaveBeenCalledOnce();
});

// An equal and an older version: neither is newer than 1.0.0.
test.each(["1.0.0", "0.9"])("has nothing to download if the feed offers %s", async (version) => {
  const { adapter, controller } = setup(version);
  await controller.check();
  await expect(controller.download()).rejects.toThrow("No newer update is available to download.");
  // The download is refused before it enters a phase, so the state shows no failure.
  expect(controller.getState()).toMatchObject({ status: "current", phase: "idle", error: "" });
  expect(adapter.download).not.toHaveBeenCalled();
});

test("waits for a running check before an upgrade, and downloads and installs once", async () => {
  const { adapter, controller, phases } = setup();
  const check = controller.check();
  // Both upgrades share one download, which first waits for the check. The first to continue
  // starts the installation, and the second receives the same promise.
  expect(await Promise.all([controller.upgrade(), controller.upgrade(), check])).toMatchObject([true, true, {}]);
  expect(await controller.install()).toBe(true);
  expect(phases).toEqual(["checking", "idle", "downloading", "ready", "installing"]);
  expect(adapter.install).toHaveBeenCalledExactlyOnceWith({ version: "2.0.0" });
  // The release that is being installed stays selected.
  expect(await controller.check()).toEqual({ version: "2.0.0" });
  expect(adapter.check).toHaveBeenCalledOnce();
});

test("keeps a download for its release, and discards it for another one", async () => {
  const { feed, adapter, controller } = setup();
  await controller.check();
  await controller.download();
  // The feed still offers 2.0.0, so the package is kept and the phase returns to "ready" instead
  // of "idle".
  await controller.check();
  expect(controller.getState()).toMatchObject({ phase: "ready", downloadedUpdateReady: true });
  await controller.download();
  expect(adapter.download).toHaveBeenCalledOnce();
  feed.version = "2.1.0";
  await controller.check();
  expect(controller.getState()).toMatchObject({ phase: "idle", downloadedVersion: "", downloadedUpdateReady: false });
  await expect(controller.install()).rejects.toThrow("No downloaded update is ready to install.");
});

test("reports failures to the caller and in the state, and clears them for the next attempt", async () => {
  const { feed, adapter, controller, phases } = setup();
  feed.version = "";
  await expect(controller.check()).rejects.toThrow("The update check did not return a release version.");
  // A failed check selects no release and doesn't count as a check, so the status stays "unknown"
  // rather than "current".
  expect(controller.getState()).toMatchObject({ phase: "failed", status: "unknown" });
  feed.version = "2.0.0";
  await controller.check();
  // Only the version is compared: 3.0.0 isn't the selected 2.0.0, so the record is dropped and the
  // next upgrade has to download again.
  adapter.download.mockResolvedValueOnce({ version: "3.0.0" });
  await expect(controller.upgrade()).rejects.toThrow("The downloaded update does not match the selected release.");
  expect(adapter.install).not.toHaveBeenCalled();
  adapter.install.mockImplementationOnce(() => {
    throw new Error("No room.");
  });
  // Emptied in place, because the listener in `setup` keeps adding to this same array.
  phases.length = 0;
  await expect(controller.upgrade()).rejects.toThrow("No room.");
  expect(phases).toEqual(["downloading", "ready", "installing", "failed"]);
  expect(controller.getState()).toMatchObject({ error: "No room.", downloadedUpdateReady: true });
  // The failed attempt was cleared but the package was kept, so this installs without another
  // download.
  expect(await controller.install()).toBe(true);
  expect(controller.getState()).toMatchObject({ phase: "installing", error: "" });
});

test("ends the installation if the platform reports a failure, at its start or later", async () => {
  const { adapter, controller, phases } = setup();
  await controller.check();
  // The mock reports the failure and then returns normally. The controller still has to reject the
  // upgrade with that cause, and to enter "failed" just once.
  adapter.install.mockImplementationOnce(() => controller.reportError(new Error("Refused.")));
  await expect(controller.upgrade()).rejects.toThrow("Refused.");
  expect(phases.filter((phase) => phase === "failed")).toHaveLength(1);
  expect(await controller.install()).toBe(true);
  // The installation was already accepted. The report releases it, so the next call reaches the
  // adapter a third time instead of returning the earlier promise.
  controller.reportError(new Error("Stopped."));
  expect(controller.getState()).toMatchObject({ phase: "failed", error: "Stopped." });
  expect(await controller.install()).toBe(true);
  expect(adapter.install).toHaveBeenCalledTimes(3);
});
