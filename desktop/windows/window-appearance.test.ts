import { expect, it, vi } from "vitest";

vi.hoisted(() => {
  process.env["DOVENIX_DESKTOP_CHANNEL"] = "development";
  process.env["DOVENIX_PLATFORM"] = "win32";
});
vi.mock("electron", () => import("../testing/electron.ts"));

const { BrowserWindow, freshUserData } = await import("../testing/electron.ts");
const { normalizeSettings } = await import("../../shared/desktop/index.ts");
const { applyDesktopAppearanceToWindow } = await import("./window-appearance.ts");

it("keeps windows transparent on Windows, and only changes their material if the user wants a blurred background", () => {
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
