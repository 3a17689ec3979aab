import { afterEach, expect, it, vi } from "vitest";
import * as wrappers from "./desktop-bridge.ts";

afterEach(() => vi.unstubAllGlobals());

it("returns neutral values without a bridge, and for functions that an older bridge lacks", async () => {
  const answers = () =>
    Promise.all([
      wrappers.getDesktopInitialAppearance(),
      wrappers.getDesktopWindowKind(),
      wrappers.readDesktopBuildInfo(),
      wrappers.onDesktopOverlayShown(() => {})(),
      wrappers.onDesktopOverlayHiding(() => {})(),
      wrappers.completeDesktopOverlayShow(),
      wrappers.completeDesktopOverlayHide(),
    ]);
  const neutral = [null, "", null, undefined, undefined, undefined, undefined];
  expect(await answers()).toEqual(neutral);
  expect(await wrappers.getDesktopSettings()).toBeNull();
  expect(await wrappers.installDesktopUpdate()).toBe(false);
  expect(await wrappers.runDesktopSettingsAction()).toBe(false);
  expect(await wrappers.openDesktopExternalUrl("https://example.org")).toBe(false);

  vi.stubGlobal("dovenixDesktop", {});
  expect(await answers()).toEqual(neutral);
  // These must reject rather than invent an answer of the main process.
  await expect(wrappers.getDesktopSettings()).rejects.toThrow();
  await expect(wrappers.installDesktopUpdate()).rejects.toThrow();
});

it("names the shortcut as the platform does, and only while it is active", async () => {
  vi.stubGlobal("navigator", { platform: "MacIntel" });
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const getHotkeyStatus = vi.fn();
  vi.stubGlobal("dovenixDesktop", { getHotkeyStatus });
  getHotkeyStatus.mockResolvedValueOnce({ success: true, accelerator: "CommandOrControl+Alt+K" });
  expect(await wrappers.getDesktopHotkeyLabel()).toBe("Command+Option+K");
  getHotkeyStatus.mockResolvedValueOnce({ success: false, accelerator: "CommandOrControl+Alt+K" });
  expect(await wrappers.getDesktopHotkeyLabel()).toBe("");
  expect(warn).not.toHaveBeenCalled();
  getHotkeyStatus.mockRejectedValueOnce(new Error("Gone"));
  expect(await wrappers.getDesktopHotkeyLabel()).toBe("");
  expect(warn).toHaveBeenCalledOnce();
});
