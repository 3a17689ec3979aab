import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, expect, it, vi } from "vitest";

vi.mock("electron", () => import("./testing/electron.ts"));

const { app, BrowserWindow, freshUserData, globalShortcut, protocol } = (await import(
  "electron"
)) as unknown as typeof import("./testing/electron.ts");

const commandLine = process.argv;
const link = (letter: string) => `dovenix://open/${letter.repeat(30)}`;
const addresses = () => BrowserWindow.getAllWindows().map((window) => window.webContents.address);

/** Starts the application; the platform is ready when the answered function is called. */
async function start(...args: string[]): Promise<() => Promise<void>> {
  process.argv = [...commandLine, ...args];
  await import("./main.ts");
  return async () => {
    app.emit("ready");
    await new Promise(setImmediate);
  };
}

beforeEach(() => {
  vi.spyOn(console, "info").mockImplementation(() => {});
  writeFileSync(join(freshUserData(), "desktop-settings.json"), '{ "onboardingComplete": true }');
  vi.resetModules();
  app.removeAllListeners();
  app.quit.mockClear();
  BrowserWindow.all.length = 0;
  globalShortcut.unregisterAll();
});

it("opens the last of the links that came before it was ready, once", async () => {
  const ready = await start(link("a"));
  app.emit("open-url", { preventDefault() {} }, link("b"));
  app.emit("second-instance", {}, ["dovenix", link("c")]);
  app.emit("second-instance", {}, ["dovenix"]);
  expect(addresses()).toEqual([]);
  await ready();
  expect(addresses()).toEqual([`dovenix-desktop://app/${"c".repeat(30)}`]);
});

it("follows the links of later starts, and shows itself when there is none to follow", async () => {
  const ready = await start();
  await ready();
  const [window] = BrowserWindow.all;
  window?.hide();
  app.emit("open-url", { preventDefault() {} }, "dovenix://elsewhere/");
  expect(window?.isVisible()).toBe(false);
  app.emit("second-instance", {}, ["dovenix", "dovenix://elsewhere/"]);
  expect(window?.isVisible()).toBe(true);
  app.emit("second-instance", {}, ["dovenix", link("d")]);
  expect(addresses()).toEqual([`dovenix-desktop://app/${"d".repeat(30)}`]);
});

it("leaves everything to the instance that runs already", async () => {
  app.requestSingleInstanceLock.mockReturnValueOnce(false);
  const ready = await start();
  await ready();
  expect([app.quit.mock.calls.length, addresses(), app.eventNames()]).toEqual([1, [], []]);
});

it("opens its window though an earlier step of the start failed", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  app.setAsDefaultProtocolClient.mockImplementationOnce(() => {
    throw new Error("no such service");
  });
  protocol.handle.mockClear();
  const ready = await start();
  await ready();
  expect([addresses(), protocol.handle.mock.calls.length, log.mock.calls.length]).toEqual([
    ["dovenix-desktop://app/"],
    1,
    1,
  ]);
  log.mockRestore();
});

it("begins with the first choices, whatever link it was started by", async () => {
  freshUserData();
  const ready = await start(link("a"));
  await ready();
  expect([addresses(), [...globalShortcut.registered.keys()]]).toEqual([
    [expect.stringMatching(/^file:.*onboarding\.html$/)],
    [],
  ]);
});
