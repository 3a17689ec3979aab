import { afterEach, beforeEach, expect, it, vi } from "vitest";

vi.mock("electron", () => import("../testing/electron.ts"));

const { app, BrowserWindow, freshUserData, nativeImage, nativeTheme } = await import("../testing/electron.ts");
const { getTray } = await import("../runtime/tray.ts");
const { mediaTray, playbackBadge } = await import("../media/index.ts");
const { saveSettings } = await import("../settings/settings.ts");
const { state } = await import("../state.ts");
const { createTray, updateTrayIcon, updateTrayMenu } = await import("./tray.ts");
const { faded, getActiveTrayIcon, withPlaybackBadge } = await import("./tray-icon.ts");

const tray = () => getTray()!;
const labels = () =>
  tray()
    .read()
    .menu.map(({ label, type, enabled }) => (enabled ? label || type : `(${label})`));
const turn = () => new Promise(setImmediate);

beforeEach(() => {
  freshUserData();
  saveSettings({ onboardingComplete: true });
  state.mainWindow = undefined;
  createTray();
});

afterEach(() => void vi.restoreAllMocks());

it("opens the managers and quits", () => {
  expect(labels()).toEqual(["Open Dovenix", "Open in Windowed Mode", "Open Detached Player", "Quit Dovenix"]);
  tray().menu?.choose(["Open Dovenix"]);
  expect((state.mainWindow as unknown as InstanceType<typeof BrowserWindow>).isVisible()).toBe(true);
  tray().menu?.choose(["Quit Dovenix"]);
  expect([state.isQuitting, app.quit.mock.calls.length]).toEqual([true, 1]);
  state.isQuitting = false;
});

it("uses the system's language", () => {
  vi.spyOn(app, "getLocale").mockReturnValue("de-AT");
  updateTrayMenu();
  expect(labels()).toEqual([
    "Dovenix öffnen",
    "Im Fenstermodus öffnen",
    "Player in eigenem Fenster öffnen",
    "Dovenix beenden",
  ]);
});

it("offers to pause playing media", () => {
  const playback = { sessionId: 1, playing: true, canToggle: true };
  vi.spyOn(mediaTray, "snapshot").mockReturnValue(playback);
  const toggle = vi.spyOn(mediaTray, "toggle");
  updateTrayMenu();
  expect(labels().slice(3)).toEqual(["separator", "Pause", "separator", "Quit Dovenix"]);
  tray().menu?.choose(["Pause"]);
  expect(toggle).toHaveBeenCalledWith(playback);
  updateTrayIcon();
  expect(tray().read().image).toBe(withPlaybackBadge(fadedIcon()).toDataURL());
});

it("uses the color scheme of the task bar, not the one of applications", () => {
  const light = getActiveTrayIcon().toDataURL();
  nativeTheme.shouldUseDarkColorsForSystemIntegratedUI = true;
  const dark = getActiveTrayIcon().toDataURL();
  nativeTheme.shouldUseDarkColorsForSystemIntegratedUI = false;
  expect(dark).not.toBe(light);
});

function fadedIcon() {
  const icon = getActiveTrayIcon();
  const size = icon.getSize();
  const image: unknown = nativeImage.createFromBitmap(faded({ bitmap: icon.toBitmap(), ...size }).bitmap, size);
  return image as typeof icon;
}

it("fades the icon while no window is on screen", async () => {
  const full = getActiveTrayIcon().toDataURL();
  updateTrayIcon();
  expect(tray().read().image).toBe(fadedIcon().toDataURL());
  tray().menu?.choose(["Open Dovenix"]);
  await turn();
  expect(tray().read().image).toBe(full);
  state.mainWindow?.hide();
  await turn();
  expect(tray().read().image).toBe(fadedIcon().toDataURL());
});

it("turns a picture gray, and fades its color and opacity equally", () => {
  const { bitmap } = faded({ bitmap: Buffer.from([100, 50, 0, 200]), width: 1, height: 1 });
  expect([...bitmap]).toEqual([23, 23, 23, 90]);
});

it("draws the triangle at the upper right, next to the picture", () => {
  const source = Buffer.alloc(18 * 18 * 4, 7);
  const badge = playbackBadge(source, 18, 18, true);
  const alphas = Array.from({ length: 18 }, (_, y) =>
    Array.from({ length: 25 }, (_, x) => badge.bitmap[(y * 25 + x) * 4 + 3]),
  );
  expect([badge.width, badge.height]).toEqual([25, 18]);
  expect(alphas[0]?.slice(0, 19)).toEqual([...Array(18).fill(7), 0]);
  // A column at its left edge, its tip, and the row below it
  expect(alphas.slice(0, 9).map((row) => row[19])).toEqual([175, 255, 255, 255, 255, 255, 255, 175, 0]);
  expect(alphas[3]?.slice(19)).toEqual([255, 255, 255, 255, 239, 80]);
  expect(alphas[8]?.slice(19)).toEqual([0, 0, 0, 0, 0, 0]);
  const dark = playbackBadge(source, 18, 18, false).bitmap;
  expect([...dark.subarray((3 * 25 + 19) * 4, (3 * 25 + 20) * 4)]).toEqual([0, 0, 0, 255]);
});
