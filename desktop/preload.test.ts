import { EventEmitter } from "node:events";
import { beforeEach, describe, expect, it, vi } from "vitest";
import { desktopAppearanceSnapshot } from "../shared/desktop/appearance.ts";
import type { DovenixDesktop } from "../shared/desktop/bridge.ts";
import { normalizeSettings } from "../shared/desktop/settings-rules.ts";
import { SHARED_WIDGET, SHARED_WIDGETS_ARGUMENT } from "../shared/desktop/shared-widgets.ts";
import { startArguments, WINDOW_ARGUMENT } from "../shared/desktop/start-arguments.ts";

const exposeInMainWorld = vi.fn();
const invoke = vi.fn();
const send = vi.fn();
const ipcRenderer = Object.assign(new EventEmitter(), { invoke, send });
const setSharedTextureReceiver = vi.fn();
vi.mock("electron", () => ({
  contextBridge: { exposeInMainWorld },
  ipcRenderer,
  sharedTexture: { setSharedTextureReceiver },
}));

/** Sends a message from the main process to the page. */
const tell = (name: string, ...news: unknown[]) => ipcRenderer.emit(`dovenix:${name}`, {}, ...news);

const stored = new Map<string, string>();
const commandLine = process.argv;

/** Runs the bridge script as if a page were loaded. */
async function loadPage(pageArguments: string[]): Promise<DovenixDesktop> {
  vi.resetModules();
  process.argv = [...commandLine, ...pageArguments];
  await import("./preload.ts");
  return exposeInMainWorld.mock.lastCall?.[1];
}

beforeEach(() => {
  stored.clear();
  ipcRenderer.removeAllListeners();
  invoke.mockReset().mockResolvedValue({ blocked: false, source: null });
  send.mockReset();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
});

it("applies the device's language unless the page has a newer choice", async () => {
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
  const bridge = await loadPage(startArguments(appearance, undefined, "windowed"));
  expect(stored.size).toBe(0);
  invoke.mockResolvedValueOnce(normalizeSettings({ language: "es", languageModified: 7 }));
  await bridge.getSettings();
  expect(stored.get("dovenix_lang")).toBe('{"language":"es","modified":7}');
});

it("knows the window's look from the start and from every later answer with settings", async () => {
  const blurred = desktopAppearanceSnapshot({ desktopBackdropBlur: true, desktopWindowTransparency: 30 });
  const bridge = await loadPage(startArguments(blurred, undefined, "overlay"));
  expect([bridge.getWindowKind(), bridge.getInitialAppearance()]).toEqual(["overlay", blurred]);
  expect(blurred.mode).toBe("blur");
  invoke.mockResolvedValueOnce({ settings: normalizeSettings({ desktopWindowTransparency: 30 }) });
  await bridge.setSettings({ desktopBackdropBlur: false });
  expect(invoke).toHaveBeenCalledWith("dovenix:setSettings", { desktopBackdropBlur: false });
  expect(bridge.getInitialAppearance()?.mode).toBe("transparent");
});

it("knows neither the kind nor the look of the onboarding window", async () => {
  const bridge = await loadPage([]);
  expect([bridge.getWindowKind(), bridge.getInitialAppearance(), bridge.hasMacTitlebar]).toEqual(["", null, false]);
});

it("repeats the message that the overlay was shown for late subscribers, but not that it was hidden", async () => {
  const bridge = await loadPage([]);
  const [early, late, hiding] = [vi.fn(), vi.fn(), vi.fn()];
  const end = bridge.onOverlayShown(early);
  bridge.onOverlayHiding(hiding);
  expect(early).not.toHaveBeenCalled();
  tell("onOverlayShown");
  bridge.onOverlayShown(late);
  end();
  tell("onOverlayShown");
  tell("onOverlayHiding");
  bridge.onOverlayHiding(hiding);
  expect([early, late, hiding].map(({ mock }) => mock.calls.length)).toEqual([1, 2, 1]);
  expect(bridge.onOverlayShown(undefined as never)).toBeTypeOf("function");
});

it("calls every callback even if another one throws", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const bridge = await loadPage([]);
  const callback = vi.fn();
  bridge.onMediaToggle(() => {
    throw new Error("the page's own fault");
  });
  bridge.onMediaToggle(callback);
  tell("onMediaToggle", { sessionId: 1, action: "play" });
  expect([callback.mock.calls, log.mock.calls.length]).toEqual([[[{ sessionId: 1, action: "play" }]], 1]);
  log.mockRestore();
});

describe("media", () => {
  it("stays blocked until the main process has answered, and prefers a newer message to this answer", async () => {
    let answer = (_state: object) => {};
    invoke.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
    const bridge = await loadPage([]);
    const callback = vi.fn();
    bridge.onMediaPlayerBlocked(callback);
    const source = { scope: "a", stackId: "1" };
    tell("onMediaPlayerBlocked", true, source);
    answer({ blocked: false, source: null });
    await new Promise(setImmediate);
    expect(callback.mock.calls).toEqual([
      [true, null],
      [true, source],
    ]);

    const other = await loadPage([]);
    const told = vi.fn();
    other.onMediaPlayerBlocked(told);
    expect(told.mock.calls).toEqual([[false, null]]);
  });

  it("only sends true for the value true", async () => {
    const bridge = await loadPage([]);
    bridge.detachMediaWindow();
    bridge.setMediaFullscreen("true" as never);
    bridge.completeMediaTransition(3, "layout", true);
    bridge.placeSharedWidget(4, { visible: true, wanted: true, width: 1, height: 2 });
    expect(send.mock.calls).toEqual([
      ["dovenix:detachMediaWindow", false],
      ["dovenix:setMediaFullscreen", false],
      ["dovenix:completeMediaTransition", 3, "layout", true],
      ["dovenix:placeSharedWidget", 4, { visible: true, wanted: true, width: 1, height: 2 }],
    ]);
  });

  it("offers hidden players only if the application was started with them, and gives the players' own pages nothing else", async () => {
    expect(await loadPage([])).not.toHaveProperty("createSharedWidget");
    expect(await loadPage([SHARED_WIDGETS_ARGUMENT])).toHaveProperty("createSharedWidget");
    const bridge = await loadPage([`${WINDOW_ARGUMENT}=${SHARED_WIDGET}`]);
    expect(exposeInMainWorld.mock.lastCall?.[0]).toBe("dovenixSharedWidget");
    expect(Object.keys(bridge)).toEqual(["status", "onCommand"]);
  });

  it("offers a queue as long as the page wants this", async () => {
    const bridge = await loadPage([]);
    const [start, watch] = [vi.fn(), vi.fn()];
    const end = bridge.onStartMediaQueue(start, watch);
    tell("onStartMediaQueue", 1, "play", []);
    tell("watchMediaQueue", 2);
    end();
    end();
    tell("watchMediaQueue", 3);
    expect([start.mock.calls, watch.mock.calls]).toEqual([[[1, "play", []]], [[2]]]);
    expect(send.mock.calls).toEqual([
      ["dovenix:mediaQueueReady", true],
      ["dovenix:mediaQueueReady", false],
    ]);
  });
});
