import { chmodSync, existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { beforeEach, describe, expect, it, vi } from "vitest";

vi.mock("electron", () => import("../testing/electron.ts"));

const { app, BrowserWindow, freshUserData, session, shell } = await import("../testing/electron.ts");
const { openExternalUrl } = await import("./external-links.ts");
const { attachDesktopNavigationGuard, registerHostedWebAppRequestBlock } = await import("./navigation.ts");
const { getDesktopAppUrl, isFileIn } = await import("./page-addresses.ts");
const { saveSettings } = await import("../settings/settings.ts");

let folder: string;

beforeEach(() => {
  folder = freshUserData();
  saveSettings({});
  shell.openExternal.mockClear();
  vi.spyOn(console, "warn").mockImplementation(() => {});
});

it("only shows our pages in a window, and opens web links in the browser", () => {
  const window = new BrowserWindow({});
  attachDesktopNavigationGuard(window as never);
  const file = (name: string) => pathToFileURL(join(import.meta.dirname, name)).href;
  const cases: [event: string, address: string, isMainFrame: boolean, prevented: boolean, outside: boolean][] = [
    ["will-navigate", "dovenix-desktop://app/w/ab", true, false, false],
    ["will-navigate", "dovenix-desktop://elsewhere/", true, true, false],
    ["will-navigate", file("onboarding.html"), true, false, false],
    ["will-navigate", file("../../package.json"), true, true, false],
    ["will-navigate", "HTTPS://example.com/", true, true, true],
    ["will-navigate", "mailto:somebody@example.com", true, true, false],
    ["will-redirect", "https://example.com/", true, true, true],
    ["will-redirect", "https://player.example/", false, false, false],
  ];
  for (const [event, url, isMainFrame, prevented, outside] of cases) {
    const preventDefault = vi.fn();
    shell.openExternal.mockClear();
    window.webContents.emit(event, { url, isMainFrame, preventDefault });
    expect([url, preventDefault.mock.calls.length > 0, shell.openExternal.mock.calls.length > 0]).toEqual([
      url,
      prevented,
      outside,
    ]);
  }

  expect(window.webContents.openWindow({ url: "dovenix-desktop://app/" })).toEqual({ action: "deny" });
  expect(shell.openExternal).not.toHaveBeenCalled();
});

it("lets a player open only one address at a time, and none while the application isn't focused", () => {
  const now = vi.spyOn(performance, "now").mockReturnValue(1e6);
  const window = new BrowserWindow({});
  attachDesktopNavigationGuard(window as never);
  const open = () => window.webContents.openWindow({ url: "https://example.com/" });
  for (let time = 0; time < 8; time++) open();
  expect(shell.openExternal).toHaveBeenCalledOnce();
  now.mockReturnValue(2e6);
  const isFocused = vi.spyOn(BrowserWindow, "getFocusedWindow").mockReturnValue(null);
  open();
  expect(shell.openExternal).toHaveBeenCalledOnce();
  isFocused.mockRestore();
  open();
  expect(shell.openExternal).toHaveBeenCalledTimes(2);
  now.mockRestore();
});

it("cancels requests for the hosted web version, and logs them without their query", () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  registerHostedWebAppRequestBlock();
  const listener = session.defaultSession.webRequest.onBeforeRequest.mock.lastCall?.[1];
  const callback = vi.fn();
  listener({ url: "https://app.dovenix.example/accounts?token=secret" }, callback);
  listener({ url: "https://api.dovenix.example/accounts" }, callback);
  expect(callback.mock.calls).toEqual([[{ cancel: true }], [{ cancel: false }]]);
  expect(log.mock.calls.flat().join(" ")).toMatch(/https:\/\/app\.dovenix\.example\/accounts$/);
  log.mockRestore();
});

it("never interprets the start of a relative path as a host", () => {
  expect(getDesktopAppUrl("//elsewhere/x?a#b")).toBe("dovenix-desktop://app/elsewhere/x?a#b");
});

it("recognizes its own files with drive letters in either case", () => {
  const isOwn = (file: string) => isFileIn("c:\\Apps\\Dovenix", file, "\\");
  expect(["C:\\Apps\\Dovenix\\onboarding.html", "C:\\Apps\\Dovenix 2\\x.html"].map(isOwn)).toEqual([true, false]);
});

it("only opens web addresses", async () => {
  for (const refused of ["", undefined, "file:///etc/passwd", "javascript:alert(1)", " https://example.com"]) {
    expect(await openExternalUrl(refused)).toBe(false);
  }
  expect(shell.openExternal).not.toHaveBeenCalled();
  expect(await openExternalUrl("https://example.com/")).toBe(true);
  shell.openExternal.mockRejectedValueOnce(new Error("no browser"));
  expect(await openExternalUrl("https://example.com/")).toBe(false);
});

describe.skipIf(process.platform === "win32")("a browser that the application starts", () => {
  let program: string;
  /** The number of received arguments, and the first one */
  let seen: string;

  beforeEach(() => {
    program = join(folder, "my browser");
    seen = join(folder, "seen");
    writeFileSync(program, `#!/bin/sh\nprintf '%s|' "$#" "$1" > '${seen}.new' && mv '${seen}.new' '${seen}'\n`);
    chmodSync(program, 0o755);
  });

  it("is the chosen one, with the address as its only argument", async () => {
    saveSettings({ browserMode: "custom", browserPath: program });
    const address = "https://example.com/?a=1&b=$(touch x);'\"";
    expect(await openExternalUrl(address)).toBe(true);
    await vi.waitFor(() => expect(existsSync(seen)).toBe(true));
    expect(readFileSync(seen, "utf8")).toBe(`1|${address}|`);
    expect(shell.openExternal).not.toHaveBeenCalled();

    saveSettings({ browserMode: "custom", browserPath: join(folder, "removed") });
    expect(await openExternalUrl(address)).toBe(true);
    expect(shell.openExternal).toHaveBeenCalledWith(address);
  });

  it("is the default one for addresses that are too long for Windows", async () => {
    vi.stubEnv("DOVENIX_DESKTOP_CHANNEL", "development");
    vi.stubEnv("DOVENIX_PLATFORM", "win32");
    vi.resetModules();
    const onWindows = await import("./external-links.ts");
    vi.unstubAllEnvs();
    app.getApplicationInfoForProtocol.mockResolvedValue({ path: program });
    const address = `https://example.com/?${"a".repeat(2081)}`;
    expect(await onWindows.openExternalUrl(address)).toBe(true);
    await vi.waitFor(() => expect(existsSync(seen)).toBe(true));
    expect(readFileSync(seen, "utf8")).toBe(`1|${address}|`);
    expect(await onWindows.openExternalUrl("https://example.com/")).toBe(true);
    expect(shell.openExternal.mock.calls).toEqual([["https://example.com/"]]);
  });
});
