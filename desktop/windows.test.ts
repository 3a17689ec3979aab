/** Tests the parts of the main process that are only used on Windows. */
import { expect, it, vi } from "vitest";

vi.hoisted(() => {
  process.env["DOVENIX_DESKTOP_CHANNEL"] = "development";
  process.env["DOVENIX_PLATFORM"] = "win32";
});
vi.mock("electron", () => import("./testing/electron.ts"));

const { BrowserWindow, freshUserData, screen } = await import("./testing/electron.ts");
const { normalizeSettings } = await import("../shared/desktop/index.ts");
const { PlayerWindow } = await import("./media/player-window.ts");
const { applyDesktopAppearanceToWindow } = await import("./windows/window-appearance.ts");

it("keeps windows transparent, and only changes their material if the user wants a blurred background", () => {
  freshUserData();
  const window = new BrowserWindow({});
  const apply = (desktopBackdropBlur: boolean) => {
    const settings = normalizeSettings({ desktopWindowBackgroundEnabled: true, desktopBackdropBlur });
    applyDesktopAppearanceToWindow(window as never, settings);
    return [window.setBackgroundMaterial.mock.calls.flat(), window.setBackgroundColor.mock.lastCall];
  };
  const transparent = ["#00000000"];
  expect(apply(false)).toEqual([[], transparent]);
  expect(apply(true)).toEqual([["acrylic"], transparent]);
  expect(apply(false)).toEqual([["acrylic", "none"], transparent]);
});

it("gives the small player and then its manager the right size, even on displays with different scales", () => {
  const second = { x: 1920, y: 0, width: 1920, height: 1040 };
  const isThere = ({ x }: { x: number }) => x >= second.x;
  const display = screen.getDisplayMatching();
  vi.spyOn(screen, "getDisplayMatching").mockImplementation(((bounds: typeof second) =>
    isThere(bounds) ? { workArea: second } : display) as never);
  // An overlay that fills its display counts as maximized.
  const window = Object.assign(new BrowserWindow({}), {
    isMaximizable: () => false,
    isMaximized: () => true,
    getNormalBounds: () => ({ x: 0, y: 0, width: 0, height: 0 }),
  });
  const setBounds = window.setBounds.bind(window);
  // Windows scales the size of a window that has moved to another display.
  window.setBounds = (bounds) => {
    const scale = isThere(bounds) === isThere(window.getBounds()) ? 1 : isThere(bounds) ? 1.5 : 1 / 1.5;
    setBounds({ ...bounds, width: bounds.width * scale, height: bounds.height * scale });
  };
  const manager = window.getBounds();
  const placement = { x: 2500, y: 600, width: 400, height: 161 };
  const host = { readPlacement: () => placement, savePlacement() {}, changed() {}, shown() {} };
  const player = new PlayerWindow(window as never, host);
  player.applyCompactShape();
  expect(window.getBounds()).toEqual(placement);
  player.applyNormalShape();
  expect(window.getBounds()).toEqual(manager);
});
