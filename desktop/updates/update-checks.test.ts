import { EventEmitter } from "node:events";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { DesktopSettings } from "../../shared/desktop/records.ts";

vi.mock("electron", () => import("../testing/electron.ts"));
const engine = vi.hoisted(() => ({ current: {} }));
vi.mock("./load-engine.ts", () => ({ loadUpdateEngine: () => engine.current, isUpdateEngineMissing: () => false }));
vi.stubEnv("DOVENIX_DESKTOP_CHANNEL", "development");
vi.stubEnv("DOVENIX_DESKTOP_UPDATE_FEED_URL", "http://127.0.0.1:9");

const HOUR = 60 * 60 * 1000;
const START = Date.parse("2031-04-10T12:00:00");
const electron = (await import("electron")) as unknown as typeof import("../testing/electron.ts");
const showMessageBox = vi.fn(async (..._args: unknown[]) => ({ response: 2 }));
Object.assign(electron.app, { getVersion: () => "1.0.0", getAppPath: () => process.cwd() });
Object.assign(electron.dialog, { showMessageBox });

/** Opens a window with the members that are used for updates. */
function openWindow({ visible = false, audible = false } = {}) {
  const window = new electron.BrowserWindow({});
  Object.assign(window.webContents, { isCurrentlyAudible: () => audible });
  if (visible) window.show();
  return window;
}

/**
 * Restarts the application as a packaged one, with an engine that offers version 2.0.0 and an overlay that has been
 * hidden for this time.
 */
async function start(settings: Partial<DesktopSettings>, hiddenFor = 0) {
  vi.resetModules();
  const updates = { ...(await import("./index.ts")), ...(await import("./update-checks.ts")) };
  const { loadSettings, saveSettings } = await import("../settings/settings.ts");
  const { state } = await import("../state.ts");
  saveSettings({ onboardingComplete: true, ...settings });
  Object.assign(state, { mainWindow: openWindow(), mainWindowHiddenAt: hiddenFor && Date.now() - hiddenFor });
  return { ...updates, loadSettings, saveSettings, state };
}

let updater = createEngine();
function createEngine() {
  const emitter = new EventEmitter();
  return Object.assign(emitter, {
    setFeedURL: vi.fn(),
    checkForUpdates: vi.fn(async () => ({ updateInfo: { version: "2.0.0" } })),
    downloadUpdate: vi.fn(async () => void emitter.emit("update-downloaded", { version: "2.0.0" })),
    quitAndInstall: vi.fn(),
  });
}

beforeEach(() => {
  vi.useFakeTimers({ now: START });
  vi.spyOn(console, "error").mockImplementation(() => {});
  electron.freshUserData();
  electron.app.isPackaged = true;
  electron.BrowserWindow.all.length = 0;
  updater = createEngine();
  engine.current = updater;
  showMessageBox.mockClear();
  onTestFinished(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });
});

const AUTOMATIC = { autoDownloadUpdates: true, autoInstallUpdates: true };

test.each([
  ["no activity for an hour", HOUR, undefined, true],
  ["the overlay was open less than an hour ago", HOUR - 1, undefined, false],
  ["another window is visible", HOUR, { visible: true }, false],
  ["a hidden window is playing", HOUR, { audible: true }, false],
])("decides whether to install an update automatically: %s", async (_when, hiddenFor, otherWindow, isInstalled) => {
  const { checkForUpdates, state } = await start(AUTOMATIC, hiddenFor);
  if (otherWindow) openWindow(otherWindow);
  const result = await checkForUpdates();
  expect(updater.quitAndInstall).toHaveBeenCalledTimes(isInstalled ? 1 : 0);
  expect(showMessageBox).toHaveBeenCalledTimes(isInstalled ? 0 : 1);
  expect(result === undefined).toBe(isInstalled);
  expect(state.isQuitting).toBe(isInstalled);
});

test("checks immediately when automatic installation is turned on, and again after an hour", async () => {
  const { applyUpdateSettings, loadSettings, saveSettings } = await start({}, 40 * 60 * 1000);
  const previous = loadSettings();
  applyUpdateSettings(previous, saveSettings({ ...previous, ...AUTOMATIC }));
  await vi.advanceTimersByTimeAsync(20 * 60 * 1000 - 1);
  expect(updater.checkForUpdates).toHaveBeenCalledTimes(1);
  expect(updater.quitAndInstall).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(updater.quitAndInstall).toHaveBeenCalledOnce();
  expect(showMessageBox).not.toHaveBeenCalled();
});

test("checks two hours after the last check, even if it has failed", async () => {
  const { checkForUpdates, loadSettings, scheduleUpdateChecks } = await start({ lastUpdatePromptVersion: "2.0.0" });
  scheduleUpdateChecks();
  await vi.advanceTimersByTimeAsync(HOUR);
  updater.checkForUpdates.mockRejectedValueOnce(new Error("No network."));
  expect(await checkForUpdates()).toMatchObject({
    latestVersion: "1.0.0",
    updateAvailable: false,
    error: true,
    code: "upderr",
    message: "Update check failed for http://127.0.0.1:9: No network. Code: upderr",
  });
  expect(loadSettings().lastUpdateCheck).toBe(START + HOUR);
  await vi.advanceTimersByTimeAsync(2 * HOUR - 1);
  expect(updater.checkForUpdates).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(updater.checkForUpdates).toHaveBeenCalledTimes(2);
  expect(showMessageBox).not.toHaveBeenCalled();
});

test("asks about automatic downloads once, and keeps settings that change in the meantime", async () => {
  const { loadSettings, maybePromptForAutomaticUpdates, saveSettings } = await start({});
  for (const young of ["2031-04-08 12:00:00", "soon", undefined]) {
    expect(await maybePromptForAutomaticUpdates(young)).toMatchObject({ prompted: false });
  }
  showMessageBox.mockImplementationOnce(async () => {
    saveSettings({ ...loadSettings(), hotkey: "Alt+K" });
    return { response: 1 };
  });
  const answers = ["2031-04-07 12:00:00", "2031-04-07 12:00:00"].map(maybePromptForAutomaticUpdates);
  expect((await Promise.all(answers)).map(({ prompted }) => prompted)).toEqual([true, false]);
  expect(loadSettings()).toMatchObject({ hotkey: "Alt+K", autoDownloadUpdates: false, autoUpdatePrompted: true });
  expect(await maybePromptForAutomaticUpdates("2031-04-07 12:00:00")).toMatchObject({ prompted: false });
  expect(showMessageBox).toHaveBeenCalledOnce();
});

test("reports that a build can't update itself, and doesn't check for updates", async () => {
  const CODE = { code: "updcfg", error: true, updateAvailable: false };
  electron.app.isPackaged = false;
  const unpackaged = await start({});
  unpackaged.runStartupUpdateCheck();
  unpackaged.scheduleUpdateChecks();
  await vi.advanceTimersByTimeAsync(2 * HOUR);
  expect(updater.checkForUpdates).not.toHaveBeenCalled();
  expect(await unpackaged.checkForUpdates()).toMatchObject(CODE);
  expect(unpackaged.getUpdateState()).toMatchObject({
    supported: false,
    status: "unknown",
    error: expect.stringContaining("updcfg"),
  });
  await expect(unpackaged.upgradeApp()).rejects.toThrow("No desktop update is ready to install.");
  expect(unpackaged.getUpdateController).toThrow("Desktop updates are not available in this build.");

  electron.app.isPackaged = true;
  vi.stubEnv("DOVENIX_DESKTOP_DISTRIBUTION", "mas");
  onTestFinished(() => void vi.stubEnv("DOVENIX_DESKTOP_DISTRIBUTION", ""));
  const store = await start({});
  expect(store.getUpdateState()).toMatchObject({ supported: false, status: "managed", error: "" });
  expect(await store.checkForUpdates()).toMatchObject(CODE);
});
