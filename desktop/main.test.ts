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

/** Starts the application. Electron becomes ready when the returned function is called. */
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

it("opens only the last of the links that arrived before it was ready", async () => {
  const ready = await start(link("a"));
  app.emit("open-url", { preventDefault() {} }, link("b"));
  app.emit("second-instance", {}, ["dovenix", link("c")]);
  app.emit("second-instance", {}, ["dovenix"]);
  expect(addresses()).toEqual([]);
  await ready();
  expect(addresses()).toEqual([`dovenix-desktop://app/${"c".repeat(30)}`]);
});

it("opens links from later starts, and shows its window if there is none", async () => {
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

it("quits if another instance is already running", async () => {
  app.requestSingleInstanceLock.mockReturnValueOnce(false);
  const ready = await start();
  await ready();
  expect([app.quit.mock.calls.length, addresses(), app.eventNames()]).toEqual([1, [], []]);
});

it("opens its window even if an earlier step of the start has failed", async () => {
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

it("starts with the onboarding, even if it was started by a link", async () => {
  freshUserData();
  const ready = await start(link("a"));
  await ready();
  expect([addresses(), [...globalShortcut.registered.keys()]]).toEqual([
    [expect.stringMatching(/^file:.*onboarding\.html$/)],
    [],
  ]);
});
