import { beforeEach, expect, it, vi } from "vitest";
import type { RequestName } from "../../shared/desktop/channels.ts";
import type { HotkeyStatus, SettingsAnswer } from "../../shared/desktop/records.ts";

vi.mock("electron", () => import("../testing/electron.ts"));

const electron = await import("../testing/electron.ts");
const { registerStoredHotkey, releaseShortcuts } = await import("./hotkey.ts");
const { registerPageRequests } = await import("../requests/page-requests.ts");
const { cancelQuitting } = await import("../quitting/quitting.ts");
const { loadSettings, saveSettings } = await import("../settings/settings.ts");
const { state } = await import("../state.ts");
const { createWindowedWindow } = await import("../windows/windowed-manager.ts");

const { registered, taken } = electron.globalShortcut;
const shortcuts = () => [...registered.keys()];
let manager: InstanceType<typeof electron.BrowserWindow>;
const ask = (name: RequestName, ...args: unknown[]) => electron.ask(`dovenix:${name}`, manager, args);

registerPageRequests();

beforeEach(() => {
  electron.freshUserData();
  releaseShortcuts();
  taken.clear();
  saveSettings({ onboardingComplete: true, hotkey: "Alt+Space" });
  state.mainWindow = undefined;
  manager = createWindowedWindow() as unknown as typeof manager;
  registerStoredHotkey();
});

it("registers only one shortcut, the one that was last accepted", async () => {
  expect(await ask("registerHotkey", "F9")).toMatchObject({
    settings: { hotkey: "F9" },
    hotkeyStatus: { success: true, accelerator: "F9", message: "" },
  });
  await ask("setSettings", { desktopBackdropBlurAmount: 3 });
  expect(shortcuts()).toEqual(["F9"]);
});

it.each([
  ["another program uses", "F10", /already being used/],
  ["no operating system can read", "Control+Ö", /already being used/],
  ["is empty", "", /Choose a keyboard shortcut/],
])("stores a shortcut that %s, but registers none until another is chosen", async (_which, accelerator, message) => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  taken.add("F10");
  const { settings, hotkeyStatus } = (await ask("registerHotkey", accelerator)) as SettingsAnswer;
  expect([settings.hotkey, hotkeyStatus.success, shortcuts()]).toEqual([accelerator, false, []]);
  expect(hotkeyStatus.message).toMatch(message);
  const status = (await ask("getHotkeyStatus")) as HotkeyStatus;
  expect(status).toMatchObject({ success: false, accelerator });
  expect(status.message).toMatch(accelerator ? /not active/ : message);
});

it("is suspended while a page records a new shortcut, and registered again when that page is closed", async () => {
  const ways: [name: string, leave: () => void][] = [
    ["navigates", () => manager.webContents.emit("did-start-navigation", { isMainFrame: true })],
    ["crashes", () => manager.webContents.emit("render-process-gone", {}, { reason: "clean-exit" })],
    ["closes", () => manager.webContents.emit("destroyed")],
    ["hides", () => manager.emit("hide")],
  ];
  for (const [way, leave] of ways) {
    expect(await ask("suspendHotkeyRegistration")).toMatchObject({ success: false, accelerator: "Alt+Space" });
    // A second click on the recorder has no effect.
    await ask("suspendHotkeyRegistration");
    manager.webContents.emit("did-start-navigation", { isMainFrame: false });
    expect([way, shortcuts()]).toEqual([way, []]);
    leave();
    expect([way, shortcuts()]).toEqual([way, ["Alt+Space"]]);
  }
  await ask("suspendHotkeyRegistration");
  await ask("registerHotkey", "F9");
  for (const [, leave] of ways) leave();
  expect([shortcuts(), loadSettings().hotkey]).toEqual([["F9"], "F9"]);
});

it("is registered again if an installation that should have ended the application has failed", () => {
  state.isQuitting = true;
  releaseShortcuts();
  expect(shortcuts()).toEqual([]);
  cancelQuitting();
  expect([shortcuts(), state.isQuitting]).toEqual([["Alt+Space"], false]);
});

it("counts one press on Windows, which repeats a shortcut while it is held down", async () => {
  vi.stubEnv("DOVENIX_DESKTOP_CHANNEL", "development");
  vi.stubEnv("DOVENIX_PLATFORM", "win32");
  vi.resetModules();
  const toggle = vi.fn();
  vi.doMock("../overlay/index.ts", () => ({ toggleMainWindow: toggle }));
  const onWindows = await import("./hotkey.ts");
  vi.doUnmock("../overlay/index.ts");
  vi.unstubAllEnvs();
  onWindows.registerHotkey("F9");
  vi.useFakeTimers();
  /** Triggers the shortcut after each of these delays. */
  const send = (...pauses: number[]) => {
    toggle.mockClear();
    for (const pause of pauses) {
      vi.advanceTimersByTime(pause);
      registered.get("F9")!();
    }
    vi.advanceTimersByTime(100);
    return toggle.mock.calls.length;
  };
  const held = Array(30).fill(33);
  expect([send(5000, 500, ...held), send(5000, 1000, ...held), send(5000, 300), send(300, 500, 250)]).toEqual([
    1, 1, 2, 3,
  ]);
  vi.useRealTimers();
});
