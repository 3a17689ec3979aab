import { beforeEach, expect, it, vi } from "vitest";
import type { DovenixDesktop } from "../src/desktop/bridge.ts";
import { desktopAppearanceSnapshot } from "./appearance.ts";
import { normalizeSettings } from "./settings-rules.ts";
import { startArguments } from "./start-arguments.ts";

const exposeInMainWorld = vi.fn();
const invoke = vi.fn();
vi.mock("electron", () => ({ contextBridge: { exposeInMainWorld }, ipcRenderer: { invoke } }));

const stored = new Map<string, string>();
const commandLine = process.argv;

/** Runs the bridge script as at the start of a page. */
async function loadPage(pageArguments: string[]): Promise<DovenixDesktop> {
  vi.resetModules();
  process.argv = [...commandLine, ...pageArguments];
  await import("./preload.ts");
  return exposeInMainWorld.mock.lastCall?.[1];
}

beforeEach(() => {
  stored.clear();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
});

it("hands on the device's language unless the page has a newer choice", async () => {
  const appearance = desktopAppearanceSnapshot({});
  const chosen = startArguments(appearance, { language: "de", modified: 5 }, "windowed");
  const cases: [before: string | undefined, after: string][] = [
    [undefined, '{"language":"de","modified":5}'],
    ["broken", '{"language":"de","modified":5}'],
    ['{"language":"fr","modified":4}', '{"language":"de","modified":5}'],
    ['{"language":"fr","modified":6}', '{"language":"fr","modified":6}'],
  ];
  for (const [before, after] of cases) {
    stored.clear();
    if (before) stored.set("dovenix_lang", before);
    await loadPage(chosen);
    expect(stored.get("dovenix_lang")).toBe(after);
  }
  stored.clear();
  await loadPage(startArguments(appearance, undefined, "windowed"));
  expect(stored.size).toBe(0);
});

it("knows the window's look from its start and then from every settings answer", async () => {
  const blurred = desktopAppearanceSnapshot({ desktopBackdropBlur: true, desktopWindowTransparency: 30 });
  const bridge = await loadPage(startArguments(blurred, undefined, "overlay"));
  expect([bridge.getWindowKind(), bridge.getInitialAppearance()]).toEqual(["overlay", blurred]);
  expect(blurred.mode).toBe("blur");
  invoke.mockResolvedValueOnce({ settings: normalizeSettings({ desktopWindowTransparency: 30 }) });
  await bridge.setSettings({ desktopBackdropBlur: false });
  expect(invoke).toHaveBeenCalledWith("dovenix:setSettings", { desktopBackdropBlur: false });
  expect(bridge.getInitialAppearance()?.mode).toBe("transparent");
});

it("knows neither in the onboarding window", async () => {
  const bridge = await loadPage([]);
  expect([bridge.getWindowKind(), bridge.getInitialAppearance(), bridge.hasMacTitlebar]).toEqual(["", null, false]);
});
