/** Tests the parts of the main process that are only used on macOS. */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";

vi.hoisted(() => {
  process.env["DOVENIX_DESKTOP_CHANNEL"] = "development";
  process.env["DOVENIX_PLATFORM"] = "darwin";
});
vi.mock("electron", () => import("./testing/electron.ts"));

const { app, BrowserWindow, freshUserData, Menu, shell, systemPreferences } = await import("./testing/electron.ts");
const { activationTarget, registerMacOverlayFocus } = await import("./overlay/mac-overlay-focus.ts");
const { mediaWindows } = await import("./media/index.ts");
const { hideMainWindow, showMainWindow } = await import("./overlay/index.ts");
const { saveSettings } = await import("./settings/settings.ts");
const { state } = await import("./state.ts");
const { getActiveTrayIcon } = await import("./tray/tray-icon.ts");
const { installApplicationMenu } = await import("./windows/application-menu.ts");
const { applyDesktopAppearance } = await import("./windows/window-appearance.ts");
const { isWindowedFocusSuppressed, showWindowedMainWindow } = await import("./windows/windowed-manager.ts");

type Fake = InstanceType<typeof BrowserWindow>;
const slot = (name: "mainWindow" | "windowedWindow") => state[name] as unknown as Fake;

beforeEach(() => {
  vi.useFakeTimers();
  freshUserData();
  saveSettings({ onboardingComplete: true });
  Object.assign(state, { mainWindow: undefined, windowedWindow: undefined });
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

describe("the overlay", () => {
  const self = `(com.example.dovenix - ${process.pid})`;
  const browser = "<NSRunningApplication: 0x6000 (com.example.browser - 10) LSASN:{hi=0x0;lo=0x1}>";
  const editor = "<NSRunningApplication: 0x6001 (com.example.editor - 11)>";
  const palette = "<NSRunningApplication: 0x6002 (com.apple.CharacterPaletteIM - 12)>";
  const dismiss = vi.fn(hideMainWindow);
  let armed = true;
  const notice = (name: string) => (application: string) =>
    systemPreferences.sendWorkspaceNotification(`NSWorkspaceDid${name}ApplicationNotification`, {
      NSWorkspaceApplicationKey: application,
    });
  /** Moves the focus from one application to another. */
  const change = (from: string, to: string) => {
    notice("Deactivate")(from);
    notice("Activate")(to);
  };

  beforeEach(() => {
    app.emit("will-quit");
    app.removeAllListeners();
    registerMacOverlayFocus(
      app as never,
      systemPreferences as never,
      () => (armed ? state.mainWindow : undefined),
      dismiss,
    );
    armed = true;
    showMainWindow();
    dismiss.mockClear();
    app.focus.mockClear();
    // The browser had the focus when the shortcut was pressed.
    change(browser, self);
  });

  it("is hidden when another application or another window of Dovenix receives the focus", () => {
    expect(activationTarget({ NSWorkspaceApplicationKey: browser })).toEqual({
      bundle: "com.example.browser",
      pid: 10,
    });
    expect(dismiss).not.toHaveBeenCalled();
    change(self, editor);
    expect(dismiss).toHaveBeenCalledTimes(1);
    app.emit("browser-window-focus", {}, state.mainWindow);
    expect(dismiss).toHaveBeenCalledTimes(1);
    app.emit("browser-window-focus", {}, new BrowserWindow({}));
    expect(dismiss).toHaveBeenCalledTimes(2);
    armed = false;
    change(editor, browser);
    expect(dismiss).toHaveBeenCalledTimes(2);
  });

  it("stays open with the character palette, and takes the focus back from the previous application", () => {
    change(self, palette);
    change(palette, browser);
    expect([dismiss.mock.calls.length, app.focus.mock.calls]).toEqual([0, [[{ steal: true }]]]);
    // Only once, because the next time the user wants to use that application.
    change(self, browser);
    expect(dismiss).toHaveBeenCalledTimes(1);
  });

  it("is hidden when the focus moves from the palette to a third application", () => {
    change(self, palette);
    change(palette, editor);
    expect([dismiss.mock.calls.length, app.focus.mock.calls.length]).toEqual([1, 0]);
  });

  it("returns the focus to the previous application instead of the windowed manager", () => {
    hideMainWindow();
    vi.advanceTimersByTime(200);
    expect(app.hide).toHaveBeenCalledTimes(1);
    showMainWindow();
    showWindowedMainWindow();
    slot("windowedWindow").isFocused = () => false;
    const state = () => [isWindowedFocusSuppressed(), slot("windowedWindow").setFocusable.mock.lastCall];
    hideMainWindow();
    vi.advanceTimersByTime(200);
    expect(state()).toEqual([true, [false]]);
    // Hide it again before the manager can receive the focus
    showMainWindow();
    hideMainWindow();
    vi.advanceTimersByTime(200);
    expect(state()).toEqual([true, [false]]);
    vi.advanceTimersByTime(260);
    expect(state()).toEqual([false, [true]]);
    expect(app.hide).toHaveBeenCalledTimes(1);
    // The window has become a player, which stays on screen anyway.
    slot("windowedWindow").isAlwaysOnTop = () => true;
    showMainWindow();
    hideMainWindow();
    vi.advanceTimersByTime(200);
    expect(app.hide).toHaveBeenCalledTimes(2);
  });
});

it("shows the dock icon only once for the windowed manager, even if its window is covered in the meantime", () => {
  const dock = { show: vi.fn(), hide: vi.fn() };
  app.dock = dock;
  showWindowedMainWindow();
  showMainWindow();
  const window = slot("windowedWindow");
  window.emit("hide");
  window.emit("show");
  expect([dock.show.mock.calls.length, dock.hide.mock.calls.length]).toEqual([1, 0]);
  window.close();
  expect(dock.hide).toHaveBeenCalledTimes(1);
  // The first call may have had no effect on the system.
  vi.advanceTimersByTime(1100);
  expect(dock.hide).toHaveBeenCalledTimes(2);
  showWindowedMainWindow();
  expect(dock.show).toHaveBeenCalledTimes(2);
  app.dock = undefined;
});

it("tells the page of the windowed manager about the state of its frame", () => {
  showWindowedMainWindow();
  const window = slot("windowedWindow");
  const told = () => window.webContents.send.mock.lastCall;
  window.webContents.emit("did-finish-load");
  expect(told()).toEqual(["dovenix:onWindowChrome", { compact: false, focused: true, fullScreen: false }]);
  window.isFocused = () => false;
  window.emit("blur");
  expect(told()?.[1]).toMatchObject({ focused: false });
});

it("blurs the background of the managers if the user wants this, but never that of the compact player", () => {
  showMainWindow();
  const vibrancy = () => slot("mainWindow").setVibrancy.mock.lastCall?.[0];
  const apply = (enabled: boolean, blur: boolean) =>
    applyDesktopAppearance(saveSettings({ desktopWindowBackgroundEnabled: enabled, desktopBackdropBlur: blur }));
  for (const [enabled, blur, material] of [
    [true, true, "hud"],
    [true, false, null],
    [false, true, null],
  ] as const) {
    apply(enabled, blur);
    expect([enabled, blur, vibrancy()]).toEqual([enabled, blur, material]);
  }
  vi.spyOn(mediaWindows, "isCompact").mockReturnValue(true);
  apply(true, true);
  expect([vibrancy(), slot("mainWindow").setHasShadow.mock.lastCall]).toEqual([null, [false]]);
});

it("opens links in the system's browser if the chosen one was removed", async () => {
  const { openExternalUrl } = await import("./pages/external-links.ts");
  vi.useRealTimers();
  saveSettings({ browserMode: "custom", browserPath: "/Applications/Removed.app" });
  expect(await openExternalUrl("https://example.com/")).toBe(true);
  expect(shell.openExternal).toHaveBeenCalledWith("https://example.com/");
});

it("has menus in the system's language, from which macOS takes the usual shortcuts", () => {
  vi.spyOn(app, "getLocale").mockReturnValue("de-AT");
  installApplicationMenu();
  const menus = Menu.getApplicationMenu()?.read() ?? [];
  expect(menus.map(({ label }) => label).slice(1)).toEqual(["Ablage", "Bearbeiten", "Darstellung", "Fenster"]);
  const roles = menus.flatMap(({ submenu = [] }) => submenu.map(({ role }) => role));
  expect(roles).toEqual(expect.arrayContaining(["quit", "hide", "close", "undo", "copy", "paste", "minimize"]));
});

it("has a menu bar icon with a size of 18 points", () => {
  expect(getActiveTrayIcon().getSize()).toEqual({ width: 18, height: 18 });
});

it("shows the tip about the media keys once, with the name from the system's list", async () => {
  const { openMediaKeySettings, takeMediaKeyTip } = await import("./media/mac-media-keys.ts");
  expect([takeMediaKeyTip(), takeMediaKeyTip()]).toEqual([expect.any(String), null]);
  await openMediaKeySettings();
  expect(shell.openExternal.mock.lastCall?.[0]).toMatch(/^x-apple\.systempreferences:/);
});
