import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";

vi.mock("electron", () => import("../testing/electron.ts"));

const { app, BrowserWindow, freshUserData } = await import("../testing/electron.ts");
const { handleDesktopProtocolUrl } = await import("../links/deep-links.ts");
const { showLaunchWindow } = await import("../links/launch-window.ts");
const { mediaWindows } = await import("../media/index.ts");
const { closeOnboarding, completeOnboarding } = await import("../onboarding/index.ts");
const { createOnboardingWindow } = await import("./onboarding-window.ts");
const { showMainWindow } = await import("../overlay/overlay.ts");
const { saveSettings } = await import("../settings/settings.ts");
const { readStartRecord } = await import("../../shared/desktop/start-arguments.ts");
const { state } = await import("../state.ts");
const { showWindowedMainWindow } = await import("./windowed-manager.ts");

type Fake = InstanceType<typeof BrowserWindow>;
const slot = (name: "mainWindow" | "windowedWindow" | "onboardingWindow") => state[name] as unknown as Fake;

beforeEach(() => {
  vi.useFakeTimers();
  freshUserData();
  saveSettings({ onboardingComplete: true });
  BrowserWindow.all.length = 0;
  app.quit.mockClear();
  Object.assign(state, {
    mainWindow: undefined,
    windowedWindow: undefined,
    onboardingWindow: undefined,
    onboardingOpenedFromSettings: false,
    windowedLaunch: false,
    isQuitting: false,
  });
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

describe("managers", () => {
  it("hides the overlay instead of closing it, and closes it when the application quits", () => {
    showMainWindow();
    const overlay = slot("mainWindow");
    overlay.close();
    vi.advanceTimersByTime(1000);
    expect([overlay.isDestroyed(), overlay.isVisible()]).toEqual([false, false]);

    showMainWindow("/w/ab");
    expect([BrowserWindow.all.length, overlay.webContents.address]).toEqual([1, "dovenix-desktop://app/w/ab"]);
    const preventDefault = vi.fn();
    overlay.webContents.emit("before-input-event", { preventDefault }, { type: "keyDown", key: "Escape" });
    vi.advanceTimersByTime(1000);
    expect([overlay.isVisible(), preventDefault.mock.calls.length]).toEqual([false, 1]);

    state.isQuitting = true;
    overlay.close();
    expect(state.mainWindow).toBeUndefined();
  });

  it("doesn't change a slot that already belongs to another window", () => {
    showMainWindow();
    const former = slot("mainWindow");
    state.mainWindow = undefined;
    showMainWindow();
    former.close();
    expect([former.isDestroyed(), slot("mainWindow").isVisible()]).toEqual([false, true]);
    state.isQuitting = true;
    former.close();
    expect(state.mainWindow).toBe(BrowserWindow.all[1]);

    showWindowedMainWindow();
    const player = slot("windowedWindow");
    state.windowedWindow = undefined;
    vi.spyOn(mediaWindows, "detach").mockReturnValueOnce(true);
    player.close();
    expect(player.isDestroyed()).toBe(true);
  });

  it("turns a playing windowed manager into the compact player instead of closing it", () => {
    showWindowedMainWindow();
    vi.spyOn(mediaWindows, "detach").mockReturnValueOnce(true);
    slot("windowedWindow").close();
    expect(slot("windowedWindow").isDestroyed()).toBe(false);
    slot("windowedWindow").close();
    expect(state.windowedWindow).toBeUndefined();
  });

  it("opens the windowed manager with the overlay's page, and keeps using it", () => {
    showMainWindow("/w/ab?x=1");
    showWindowedMainWindow();
    expect(slot("windowedWindow").webContents.address).toBe("dovenix-desktop://app/w/ab?x=1");
    showLaunchWindow();
    expect(BrowserWindow.all).toHaveLength(2);
    slot("windowedWindow").close();
    expect(state.windowedWindow).toBeUndefined();
  });

  it("tells the page its language, its look and its window", () => {
    const argumentsOf = (window: Fake) =>
      (window.options["webPreferences"] as { additionalArguments: string[] }).additionalArguments;
    showMainWindow();
    expect(argumentsOf(slot("mainWindow"))[1]).toBe("--dovenix-desktop-language=null");
    saveSettings({ onboardingComplete: true, language: "fr", desktopWindowTransparency: 30 });
    showWindowedMainWindow();
    const passed = argumentsOf(slot("windowedWindow"));
    expect(readStartRecord(passed, "--dovenix-desktop-language")).toEqual({ language: "fr", modified: 1 });
    expect(readStartRecord(passed, "--dovenix-desktop-appearance")).toMatchObject({ mode: "transparent" });
    expect(passed[2]).toBe("--dovenix-desktop-window=windowed");
  });
});

describe("deep links", () => {
  const account = "Ab3".repeat(10);

  it.each([
    [`dovenix://open/${account}`, `/${account.toLowerCase()}`],
    [`dovenix://open/${account}/?a=1#b`, `/${account.toLowerCase()}/`],
    [`dovenix://open/%41${account.slice(1)}`, `/${account.toLowerCase()}`],
  ])("opens %s", (link, path) => {
    expect(handleDesktopProtocolUrl(link)).toBe(true);
    expect(slot("mainWindow").webContents.address).toBe(`dovenix-desktop://app${path}`);
  });

  it("ignores all others", () => {
    const warning = vi.spyOn(console, "warn").mockImplementation(() => {});
    for (const link of [
      undefined,
      "",
      "dovenix:",
      "no address",
      "dovenix://open/%E0%A4%A",
      `dovenix://open/${account}1`,
      `dovenix://open/${account.slice(1)}`,
      `dovenix://other/${account}`,
      `dovenix-dev://open/${account}`,
    ]) {
      expect([link, handleDesktopProtocolUrl(link)]).toEqual([link, false]);
    }
    expect(BrowserWindow.all).toHaveLength(0);
    warning.mockRestore();
  });
});

describe("onboarding", () => {
  it("opens the application before closing its own window, so that there always is one", () => {
    saveSettings({});
    showLaunchWindow("/w/ab");
    expect([BrowserWindow.all.length, state.mainWindow]).toEqual([1, undefined]);
    const onboarding = slot("onboardingWindow");
    onboarding.on("closed", () => expect(slot("mainWindow").isVisible()).toBe(true));
    const { settings } = completeOnboarding({ hotkey: "F9", onboardingComplete: false });
    expect(settings).toMatchObject({ hotkey: "F9", onboardingComplete: true, autoUpdatePrompted: true });
    expect([onboarding.isDestroyed(), app.quit.mock.calls.length]).toEqual([true, 0]);
  });

  it("quits the application if the first run is canceled, by the page or by closing the window", () => {
    saveSettings({});
    createOnboardingWindow();
    closeOnboarding();
    expect([state.isQuitting, app.quit.mock.calls.length]).toEqual([true, 1]);
    state.isQuitting = false;
    slot("onboardingWindow").close();
    expect([state.isQuitting, app.quit.mock.calls.length]).toEqual([true, 2]);
  });

  it("returns to the overlay if it was opened from the settings", () => {
    createOnboardingWindow();
    createOnboardingWindow({ fromSettings: true });
    closeOnboarding();
    expect([state.onboardingWindow, slot("mainWindow").isVisible()]).toEqual([undefined, true]);
    expect(app.quit).not.toHaveBeenCalled();
  });
});
