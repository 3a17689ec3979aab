import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";

vi.mock("electron", () => import("../testing/electron.ts"));

const { ask, BrowserWindow, freshUserData } = await import("../testing/electron.ts");
const { mediaTray, mediaWindows } = await import("../media/index.ts");
const { hideMainWindow, reattachMediaWindow, showMainWindow, toggleMainWindow } = await import("./index.ts");
const { withDialog } = await import("./overlay-blur-close.ts");
const { registerPageRequests } = await import("../requests/page-requests.ts");
const { saveSettings } = await import("../settings/settings.ts");
const { state } = await import("../state.ts");
const { showWindowedMainWindow } = await import("../windows/windowed-manager.ts");

type Fake = InstanceType<typeof BrowserWindow>;
const overlay = () => state.mainWindow as unknown as Fake;
/** Returns the messages to the overlay's page since the last call. */
const told = () => {
  const news = overlay().webContents.send.mock.calls.map(([channel]) => channel.replace("dovenix:", ""));
  overlay().webContents.send.mockClear();
  return news;
};
const loseFocus = () => overlay().emit("blur");

registerPageRequests();

beforeEach(() => {
  vi.useFakeTimers();
  freshUserData();
  saveSettings({ onboardingComplete: true });
  BrowserWindow.all.length = 0;
  Object.assign(state, { mainWindow: undefined, windowedWindow: undefined, isQuitting: false });
  showMainWindow();
  overlay().webContents.emit("did-finish-load");
  vi.advanceTimersByTime(1000);
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

describe("the fades", () => {
  it("show and hide the overlay, and tell its page", () => {
    expect([told(), overlay().getOpacity(), state.mainWindowHiddenAt]).toEqual([["onOverlayShown"], 1, 0]);
    toggleMainWindow();
    vi.advanceTimersByTime(250);
    expect([overlay().isVisible(), overlay().getOpacity()]).toEqual([true, expect.closeTo(0.5, 1)]);
    vi.advanceTimersByTime(280);
    // The opacity of a hidden window is reset to 1, in case something else shows it.
    expect([told(), overlay().isVisible(), overlay().getOpacity()]).toEqual([["onOverlayHiding"], false, 1]);
    expect(state.mainWindowHiddenAt).toBeGreaterThan(0);

    toggleMainWindow();
    expect([told(), overlay().isVisible(), overlay().getOpacity()]).toEqual([["onOverlayShown"], true, 0]);
    expect(state.mainWindowHiddenAt).toBe(0);
  });

  it("reverse at the current opacity, and cancel the previous hide", () => {
    toggleMainWindow();
    vi.advanceTimersByTime(250);
    const opacity = overlay().getOpacity();
    toggleMainWindow();
    expect(overlay().getOpacity()).toBe(opacity);
    vi.advanceTimersByTime(260);
    expect(overlay().getOpacity()).toBe(1);
    vi.advanceTimersByTime(1000);
    expect(overlay().isVisible()).toBe(true);
  });

  it("end early if the page's own effects are finished", async () => {
    hideMainWindow();
    vi.advanceTimersByTime(100);
    const stranger = new BrowserWindow({});
    await stranger.loadURL("dovenix-desktop://app/");
    await ask("dovenix:completeOverlayHide", stranger);
    expect(overlay().isVisible()).toBe(true);
    await ask("dovenix:completeOverlayHide", overlay());
    expect(overlay().isVisible()).toBe(false);

    showMainWindow();
    for (const [opacity, after] of [
      [0.9, 0.9],
      [0.96, 1],
    ] as const) {
      overlay().setOpacity(opacity);
      await ask("dovenix:completeOverlayShow", overlay());
      expect(overlay().getOpacity()).toBe(after);
    }
  });

  it("have a time limit for hiding if nothing else ends it", () => {
    hideMainWindow();
    // The clock of the fade stops, as if the system's time had been set back.
    vi.setSystemTime(0);
    vi.advanceTimersByTime(690);
    expect(overlay().isVisible()).toBe(true);
    vi.advanceTimersByTime(20);
    expect(overlay().isVisible()).toBe(false);
  });
});

it("tells a page that it is shown after it has loaded, unless it was hidden in the meantime", () => {
  told();
  showMainWindow("/w/ab");
  showMainWindow();
  expect(told()).toEqual([]);
  overlay().webContents.emit("did-finish-load");
  expect(told()).toEqual(["onOverlayShown"]);

  showMainWindow("/w/cd");
  hideMainWindow();
  vi.advanceTimersByTime(1000);
  overlay().webContents.emit("did-finish-load");
  expect(told()).toEqual(["onOverlayHiding"]);
});

it("tells a page that it is shown, even if it has refused to be left or was a player in the meantime", () => {
  hideMainWindow();
  vi.advanceTimersByTime(1000);
  showMainWindow("/w/ab");
  overlay().webContents.emit("did-stop-loading");
  expect(told()).toEqual(["onOverlayShown", "onOverlayHiding", "onOverlayShown"]);

  hideMainWindow();
  vi.advanceTimersByTime(1000);
  vi.spyOn(mediaWindows, "reattach").mockImplementation((_window, onRestore) => {
    onRestore();
    return true;
  });
  reattachMediaWindow(overlay() as never);
  expect(told()).toEqual(["onOverlayHiding", "onOverlayShown"]);
});

describe("losing the focus", () => {
  it("hides the overlay, but not immediately after it was shown", () => {
    // macOS sends this event when another window covers this one.
    overlay().emit("hide");
    loseFocus();
    vi.advanceTimersByTime(1000);
    expect(overlay().isVisible()).toBe(false);

    showMainWindow();
    vi.advanceTimersByTime(290);
    loseFocus();
    vi.advanceTimersByTime(1000);
    expect(overlay().isVisible()).toBe(true);
  });

  it("keeps the overlay open while one of our dialogs is open", async () => {
    let close = () => {};
    const dialog = withDialog(() => new Promise<void>((resolve) => (close = resolve)));
    loseFocus();
    // Pressing the shortcut activates this behavior again, but the dialog is still open.
    showMainWindow();
    vi.advanceTimersByTime(1000);
    loseFocus();
    vi.advanceTimersByTime(1000);
    expect(overlay().isVisible()).toBe(true);
    close();
    await dialog;
    vi.advanceTimersByTime(310);
    loseFocus();
    vi.advanceTimersByTime(1000);
    expect(overlay().isVisible()).toBe(false);
  });

  it.each([
    ["is closed", () => ask("dovenix:setFileChooserOpen", overlay(), [false])],
    [
      "is left open when its page disappears",
      () => overlay().webContents.emit("did-start-navigation", { isMainFrame: true }),
    ],
  ])("keeps the overlay open until a page's file dialog %s", async (_how, end) => {
    await ask("dovenix:setFileChooserOpen", overlay(), [true]);
    loseFocus();
    vi.advanceTimersByTime(1000);
    expect(overlay().isVisible()).toBe(true);
    await end();
    vi.advanceTimersByTime(310);
    loseFocus();
    vi.advanceTimersByTime(1000);
    expect(overlay().isVisible()).toBe(false);
  });
});

describe("the shortcut", () => {
  it("shows the windowed manager if there is one, and hides nothing", () => {
    showWindowedMainWindow();
    const windowed = state.windowedWindow as unknown as Fake;
    windowed.hide();
    toggleMainWindow();
    toggleMainWindow();
    vi.advanceTimersByTime(1000);
    expect([windowed.isVisible(), overlay().isVisible()]).toEqual([true, true]);
  });

  it("restores a minimized overlay, which some systems consider visible", () => {
    overlay().isMinimized = () => true;
    toggleMainWindow();
    expect(overlay().restore).toHaveBeenCalled();
  });

  it("doesn't affect the full-screen stage, and turns a playing overlay into the compact player", () => {
    const staged = vi.spyOn(mediaWindows, "isStaged").mockReturnValue(true);
    toggleMainWindow();
    vi.advanceTimersByTime(1000);
    expect(overlay().isVisible()).toBe(true);
    const compact = vi.spyOn(mediaWindows, "isCompact").mockReturnValue(true);
    const preventDefault = vi.fn();
    overlay().webContents.emit("before-input-event", { preventDefault }, { type: "keyDown", key: "Escape" });
    expect(preventDefault).not.toHaveBeenCalled();

    staged.mockReturnValue(false);
    compact.mockReturnValue(false);
    vi.spyOn(mediaTray, "isPlaying").mockReturnValue(true);
    const detach = vi.spyOn(mediaWindows, "detach").mockReturnValue(true);
    toggleMainWindow();
    vi.advanceTimersByTime(1000);
    expect([detach.mock.calls.length, overlay().isVisible()]).toEqual([1, true]);
  });
});
