import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import {
  DEFAULT_SETTINGS,
  type DesktopCoreBridge,
  type DesktopSettings,
  type DesktopUpdateState,
  type HotkeyStatus,
  normalizeSettings,
} from "../../../../shared/desktop/index.ts";
import { installBookmarks } from "../../../bookmarks/index.ts";
import "../../../core/styles/base.css";
import { installPagePlugins } from "../../../core/page-plugins/index.ts";
import { appPage } from "./index.ts";

const hotkeyStatus: HotkeyStatus = { success: true, accelerator: "", message: "" };
const updateState: DesktopUpdateState = {
  currentVersion: "6.0.2",
  latestVersion: "",
  status: "unknown",
  downloadedVersion: "",
  downloadedUpdateReady: false,
  supported: true,
  lastUpdateCheck: 0,
  error: "",
};
let tellUpdateState: (state: DesktopUpdateState) => void;
let stored: DesktopSettings;
const bridge = {
  getWindowKind: () => "overlay",
  getInitialAppearance: () => null,
  getSettings: vi.fn(async () => stored),
  setSettings: vi.fn(async (updates: Partial<DesktopSettings>) => {
    stored = normalizeSettings({ ...stored, ...updates });
    return { settings: stored, hotkeyStatus };
  }),
  getHotkeyStatus: async () => hotkeyStatus,
  getUpdateState: async () => updateState,
  onAppUpdateState: (callback) => {
    tellUpdateState = callback;
    return () => {};
  },
  installPreparedUpdate: async () => true,
} satisfies Partial<DesktopCoreBridge>;

let visit: AbortController;
const find = <Kind extends HTMLElement>(selector: string) => document.querySelector<Kind>(selector)!;
const handle = (id: string) => find(`#${id} ._xyselect-handle`);
const button = (name: string) =>
  [...document.querySelectorAll<HTMLElement>("button.settingsRow")].find(({ textContent }) =>
    textContent.startsWith(name),
  )!;
/** What was saved since the last call */
const saved = () => bridge.setSettings.mock.calls.splice(0).map(([updates]) => updates);

async function open(settings: Partial<DesktopSettings> = {}): Promise<void> {
  stored = normalizeSettings({ ...DEFAULT_SETTINGS, ...settings });
  const body = document.createElement("div");
  body.style.width = "360px";
  document.body.replaceChildren(body);
  await appPage.mount!(body, visit.signal);
  body.dispatchEvent(new Event("activated"));
  await vi.waitFor(() => expect(body.textContent).toContain("Dovenix 6.0.2"));
}

beforeEach(() => {
  installPagePlugins();
  installBookmarks();
  vi.clearAllMocks();
  vi.stubGlobal("dovenixDesktop", bridge);
  visit = new AbortController();
});
afterEach(() => visit.abort());

it("shows the window's look without saving it, and saves each choice with what depends on it", async () => {
  const look = { desktopWindowBackgroundEnabled: true, desktopWindowTransparency: 30, desktopBackdropBlur: true };
  const platform = vi.spyOn(navigator, "platform", "get").mockReturnValue("MacIntel");
  await open({ ...look, desktopVibrancyMaterial: "menu" });
  const picker = () => find("#desktopVibrancyMaterialPicker");
  expect([handle(picker().id).ariaValueText, picker().checkVisibility()]).toEqual(["Menu", true]);
  expect(handle("desktopWindowTransparencySlider").ariaValueText).toBe("30%");
  expect(saved()).toEqual([]);

  await userEvent.click(button("Window Blur On"));
  const transparent = { desktopAppearanceMode: "transparent", desktopWindowTransparency: 30 };
  expect(saved()).toEqual([{ ...transparent, desktopBackdropBlur: false }]);
  expect(picker().checkVisibility()).toBe(false);
  handle("desktopWindowTransparencySlider").focus();
  await userEvent.keyboard("{Home}");
  expect(saved()).toEqual([{ desktopAppearanceMode: "solid", desktopWindowTransparency: 0 }]);
  await userEvent.click(find("#desktopWindowBackgroundSlider"));
  expect(saved()).toEqual([{ desktopWindowBackgroundEnabled: false }]);
  await vi.waitFor(() => expect(find("#desktopWindowBackgroundControls").checkVisibility()).toBe(false));

  platform.mockReturnValue("Win32");
  await open(look);
  expect(picker().checkVisibility()).toBe(false);
  platform.mockRestore();
});

it("keeps a newer choice when an earlier answer arrives, and reverts a refused one", async () => {
  await open({ desktopWindowBackgroundEnabled: true });
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  bridge.setSettings.mockImplementationOnce(async (updates) => {
    const settings = normalizeSettings({ ...stored, ...updates });
    await answered;
    return { settings, hotkeyStatus };
  });
  handle("desktopBackgroundImageOpacitySlider").focus();
  await userEvent.keyboard("{ArrowLeft}{ArrowLeft}");
  answer();
  await vi.waitFor(() => expect(stored.desktopBackgroundImageOpacity).toBe(98));
  expect(find("#desktopBackgroundImageOpacityStatus").textContent).toBe("98%");

  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  bridge.setSettings.mockRejectedValueOnce(new Error("EACCES: permission denied"));
  await userEvent.keyboard("{ArrowLeft}");
  await vi.waitFor(() => expect(find("#desktopBackgroundImageOpacityStatus").textContent).toBe("98%"));
  expect(find("#hard_message").textContent).toContain("could not save this setting");
  log.mockRestore();
});

it("only installs updates automatically if they are downloaded automatically", async () => {
  await open();
  await userEvent.click(button("Install automatically"));
  await vi.waitFor(() => expect(find("#desktopUpdateStatus").textContent).toBe("Automatic installs are on."));
  expect(saved()).toEqual([{ autoDownloadUpdates: true, autoInstallUpdates: true }]);
  await userEvent.click(button("Download automatically"));
  await vi.waitFor(() => expect(find("#desktopUpdateStatus").textContent).toBe("Automatic downloads are off."));
  expect(saved()).toEqual([{ autoDownloadUpdates: false, autoInstallUpdates: false, autoUpdatePrompted: true }]);
  expect(["Install", "Download"].map((name) => button(name).ariaPressed)).toEqual(["false", "false"]);
});

it("says that an update could not be installed if the system refuses it after a moment", async () => {
  await open();
  const ready = { ...updateState, downloadedVersion: "6.1.0", downloadedUpdateReady: true };
  const status = () => find("#desktopUpdateStatus").textContent;
  tellUpdateState({ ...ready, phase: "ready" });
  await userEvent.click(find("button.primary"));
  tellUpdateState({ ...ready, phase: "installing" });
  expect(status()).toBe("Installing downloaded update...");
  tellUpdateState({ ...ready, phase: "failed", error: "Cannot update while running on a read-only volume" });
  expect(status()).toBe("Could not install the downloaded update.");
});
