import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, expect, it, onTestFinished, vi } from "vitest";
import type { RequestName } from "../../shared/desktop/channels.ts";
import type { DesktopSettings } from "../../shared/desktop/records.ts";

vi.mock("electron", () => import("../testing/electron.ts"));

const electron = (await import("electron")) as unknown as typeof import("../testing/electron.ts");

type Modules = typeof import("../state.ts") &
  typeof import("../windows/windowed-manager.ts") &
  typeof import("../windows/onboarding-window.ts");
let modules: Modules;
type Fake = InstanceType<typeof electron.BrowserWindow>;
let manager: Fake;
let folder: string;

/** Restarts the application with the same folder and a visible manager. */
async function restart(): Promise<void> {
  vi.resetModules();
  modules = {
    ...(await import("../state.ts")),
    ...(await import("../windows/windowed-manager.ts")),
    ...(await import("../windows/onboarding-window.ts")),
  };
  (await import("./page-requests.ts")).registerPageRequests();
  manager = modules.createWindowedWindow() as unknown as Fake;
}

const ask = (name: RequestName, args: unknown[] = [], window: Fake = manager, event: object = {}) =>
  electron.ask(`dovenix:${name}`, window, args, event);

beforeEach(async () => {
  folder = electron.freshUserData();
  await restart();
});

it("only answers our own pages in our own windows", async () => {
  const stranger = new electron.BrowserWindow({});
  await stranger.loadURL("dovenix-desktop://app/");
  const frame = (url: string, parent: unknown = null) => ({ senderFrame: { url, parent } });
  await expect(ask("getSettings")).resolves.toMatchObject({ browserPath: "" });
  for (const [window, event] of [
    [stranger, {}],
    [manager, { senderFrame: null }],
    [manager, frame("https://example.com/")],
    [manager, frame("dovenix-desktop://app/", {})],
  ] as const) {
    await expect(ask("getSettings", [], window, event)).rejects.toThrow("This page may not ask for that.");
  }
});

it("keeps secrets from the onboarding page", async () => {
  modules.createOnboardingWindow();
  const onboarding = modules.state.onboardingWindow as unknown as Fake;
  await expect(ask("getSettings", [], onboarding)).resolves.toBeDefined();
  await expect(ask("getProtectedValue", ["session"], onboarding)).rejects.toThrow();
});

it("only lets the dialog choose the program that opens links", async () => {
  const path = async () => ((await ask("getSettings")) as DesktopSettings).browserPath;
  await ask("setSettings", [{ browserMode: "custom", browserPath: "/bin/sh", hotkey: "F9" }]);
  await ask("completeOnboarding", [{ browserPath: "/bin/sh" }]);
  expect([await path(), ((await ask("getSettings")) as DesktopSettings).hotkey]).toEqual(["", "F9"]);

  expect(await ask("chooseBrowser")).toBeNull();
  electron.dialog.showOpenDialog.mockResolvedValueOnce({ canceled: false, filePaths: ["/opt/browser"] });
  expect(await ask("chooseBrowser")).toMatchObject({ browserPath: "/opt/browser" });
  await ask("setSettings", [{ browserPath: "/opt/browser", desktopBackdropBlurAmount: 3 }]);
  expect(await path()).toBe("/opt/browser");
  await ask("setSettings", [{ browserPath: "" }]);
  expect(await path()).toBe("");
});

it("keeps protected values after a restart, encrypted", async () => {
  await ask("setProtectedValue", ["session", "token"]);
  await ask("setProtectedValue", ["__proto__", "odd"]);
  await restart();
  expect(await ask("getProtectedValue", ["session"])).toBe("token");
  expect(await ask("getProtectedValue", ["__proto__"])).toBe("odd");
  expect(await ask("getProtectedValue", ["toString"])).toBeNull();
  for (const file of readdirSync(folder)) expect(readFileSync(join(folder, file), "utf8")).not.toContain("token");
  await ask("removeProtectedValue", ["session"]);
  await restart();
  expect(await ask("getProtectedValue", ["session"])).toBeNull();
  await expect(ask("setProtectedValue", ["session", { token: 1 }])).rejects.toThrow();
});

it.each([{ available: false }, { backend: "basic_text" }])(
  "keeps protected values only in memory with %j",
  async (platform) => {
    const { available, backend } = electron.safeStorage;
    onTestFinished(() => void Object.assign(electron.safeStorage, { available, backend }));
    Object.assign(electron.safeStorage, platform);
    await ask("setProtectedValue", ["session", "token"]);
    expect(await ask("getProtectedValue", ["session"])).toBe("token");
    expect(readdirSync(folder)).toEqual([]);
  },
);

it("tells the page of the other manager about a changed look, but not the page that has changed it", async () => {
  const overlay = new electron.BrowserWindow({});
  modules.state.mainWindow = overlay as never;
  const looks = (window: Fake) =>
    window.webContents.send.mock.calls.filter(([channel]) => channel === "dovenix:onAppearance");
  await ask("setSettings", [{ desktopWindowBackgroundEnabled: true, desktopWindowTransparency: 30 }]);
  expect([looks(manager), looks(overlay)]).toEqual([
    [],
    [["dovenix:onAppearance", expect.objectContaining({ desktopWindowTransparency: 30 })]],
  ]);
});
