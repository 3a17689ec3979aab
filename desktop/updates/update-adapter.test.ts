import { EventEmitter } from "node:events";
import { expect, test, vi } from "vitest";
import { createUpdateController } from "../../updates/controller.ts";
import { createUpdateEngineAdapter, type UpdateEngine } from "./update-adapter.ts";

/** Creates a controller for version 1.0.0 with an engine that offers and confirms version 2.0.0. */
function setup() {
  const engine = Object.assign(new EventEmitter(), {
    logger: null,
    autoDownload: true,
    autoInstallOnAppQuit: true,
    allowDowngrade: true,
    disableDifferentialDownload: true,
    setFeedURL: vi.fn(),
    checkForUpdates: vi.fn(async (): Promise<object | null> => ({ updateInfo: { version: "2.0.0" } })),
    downloadUpdate: vi.fn(async () => void engine.emit("update-downloaded", { version: "2.0.0" })),
    quitAndInstall: vi.fn(),
  });
  const main = { isQuitting: false };
  const onError = vi.fn((error: Error) => {
    if (controller.getState().phase !== "installing") return;
    main.isQuitting = false;
    controller.reportError(error);
  });
  const adapter = createUpdateEngineAdapter({
    updater: engine as unknown as UpdateEngine,
    feedUrl: "https://files.test",
    logger: console,
    beforeInstall: () => {
      main.isQuitting = true;
    },
    onError,
  });
  const controller = createUpdateController({ currentVersion: "1.0.0", adapter });
  return { engine, main, onError, controller };
}

test("configures the engine once, and only installs when told to", async () => {
  const { engine, main, controller } = setup();
  await controller.check();
  await controller.check();
  await controller.upgrade();
  expect(engine).toMatchObject({
    autoDownload: false,
    autoInstallOnAppQuit: false,
    allowDowngrade: false,
    disableDifferentialDownload: false,
  });
  expect(engine.setFeedURL).toHaveBeenCalledExactlyOnceWith({
    provider: "generic",
    url: "https://files.test",
    channel: "latest",
    useMultipleRangeRequest: true,
  });
  expect([engine.listenerCount("update-downloaded"), engine.listenerCount("error")]).toEqual([1, 1]);
  expect(engine.quitAndInstall).toHaveBeenCalledExactlyOnceWith(false, true);
  expect(main.isQuitting).toBe(true);
});

test("never installs a download that the engine hasn't confirmed", async () => {
  const { engine, controller } = setup();
  await controller.check();
  engine.downloadUpdate.mockResolvedValueOnce(undefined);
  await expect(controller.upgrade()).rejects.toThrow("did not confirm");
  expect(engine.quitAndInstall).not.toHaveBeenCalled();
  engine.checkForUpdates.mockResolvedValueOnce(null);
  await expect(controller.check()).rejects.toThrow("no update information");
});

test("continues to run however the engine refuses to install", async () => {
  const { engine, main, onError, controller } = setup();
  await controller.check();
  engine.quitAndInstall.mockImplementationOnce(() => {
    throw new Error("Thrown.");
  });
  await expect(controller.upgrade()).rejects.toThrow("Thrown.");
  engine.quitAndInstall.mockImplementationOnce(() => engine.emit("error", new Error("Reported at once.")));
  await expect(controller.install()).rejects.toThrow("Reported at once.");
  expect(await controller.install()).toBe(true);
  engine.emit("error", new Error("Reported later."));
  expect(controller.getState()).toMatchObject({ phase: "failed", error: "Reported later." });
  expect(main.isQuitting).toBe(false);
  expect(onError).toHaveBeenCalledTimes(3);
});
