import { afterEach, expect, it, vi } from "vitest";

vi.mock("electron", () => import("../testing/electron.ts"));

const { ask, BrowserWindow, freshUserData, session } = await import("../testing/electron.ts");
const { registerMediaMessages } = await import("../requests/media-requests.ts");
const { mediaOwner, mediaWindows, registerPermissionRules, registerRedditEmbedPolicy, registerYouTubeEmbedPolicy } =
  await import("./index.ts");
const { PlayerWindow } = await import("./player-window.ts");
const { initializeWidevine } = await import("./widevine.ts");
const { createWindow } = await import("../overlay/index.ts");
const { createWindowedWindow } = await import("../windows/windowed-manager.ts");

const profile = session.defaultSession as never;
const rules = session.defaultSession.webRequest;
/** Returns a frame inside a page with this address. */
const frameIn = (url: string) => ({ url: "about:blank", parent: { url, parent: null } });
const APP = "dovenix-desktop://app";

afterEach(() => void vi.useRealTimers());

const POST = "https://embed.reddit.com/r/boats/comments/1abc/harbour/?embed=true";
const CLIP = "https://clips.twitch.tv/embed?clip=Harbour&parent=app";

it.each([
  [POST, "default-src 'self'; frame-ancestors *", ` ${APP}`],
  [POST, "frame-ancestors 'none', Frame-Ancestors  *", ` ${APP}`],
  [POST, "frame-ancestors https://*.example.com", ""],
  [POST, "img-src *", ""],
  [POST.replace("embed=true", "embed=1"), "frame-ancestors *", ""],
  ["https://embed.reddit.com/login?embed=true", "frame-ancestors *", ""],
  [POST.replace("//", "//ann:secret@"), "frame-ancestors *", ""],
  [CLIP, "frame-ancestors https://app https://app:*", ` ${APP}`],
  ["https://player.twitch.tv/?video=1&parent=app", "frame-ancestors app", ` ${APP}`],
  [CLIP, "frame-ancestors https://app.example.com", ""],
])("lets our pages embed %s if %s allows them", (url, policy, added) => {
  registerRedditEmbedPolicy(profile, APP);
  const [filter, rule] = rules.onHeadersReceived.mock.lastCall!;
  expect(filter.urls).toContain(`${new URL(url).origin}/*`);
  const details = {
    ...{ url, method: "GET", statusCode: 200, frame: frameIn(`${APP}/w/a`) },
    responseHeaders: { "Content-Security-Policy": [policy], Server: ["x"] },
  };
  const ask = (more: object): string | undefined => {
    const answer = vi.fn();
    rule({ ...details, ...more }, answer);
    return answer.mock.lastCall![0].responseHeaders?.["Content-Security-Policy"][0];
  };
  expect(ask({}) ?? policy).toBe(policy + added);
  for (const other of [
    { frame: frameIn("https://example.com/") },
    { frame: { url: `${APP}/`, parent: null } },
    { method: "POST" },
    { statusCode: 404 },
  ]) {
    expect(ask(other)).toBeUndefined();
  }
});

it("tells YouTube's player which application embeds it", () => {
  expect(() => registerYouTubeEmbedPolicy(profile, "dovenix")).toThrow("valid packaged app ID");
  registerYouTubeEmbedPolicy(profile, "Example.Dovenix-2.desktop");
  const [, rule] = rules.onBeforeSendHeaders.mock.lastCall!;
  const film = "https://www.youtube-nocookie.com/embed/aaaaaaaaaaa?autoplay=0";
  const details = {
    url: film,
    method: "GET",
    frame: frameIn(`${APP}/`),
    requestHeaders: { referer: "x", Accept: "*/*" },
  };
  const answer = vi.fn();
  rule(details, answer);
  rule({ ...details, frame: frameIn("https://example.com/") }, answer);
  rule({ ...details, url: film.replace("aaa?", "aaa/more?") }, answer);
  vi.spyOn(console, "warn").mockImplementationOnce(() => {});
  const gone = {
    get parent() {
      throw new Error("Render frame was disposed");
    },
  };
  rule({ ...details, frame: gone }, answer);
  expect(answer.mock.calls).toEqual([
    [{ requestHeaders: { Accept: "*/*", Referer: "https://example.dovenix-2.desktop/" } }],
    ...[[{}], [{}], [{}]],
  ]);
});

it("denies pages the camera, the microphone, the display and other programs, and only lets embedded sites use what playing requires", () => {
  registerPermissionRules(profile);
  const check = session.defaultSession.setPermissionCheckHandler.mock.lastCall?.[0];
  const request = session.defaultSession.setPermissionRequestHandler.mock.lastCall?.[0];
  for (const [permission, own, embedded] of [
    ["media", false, false],
    ["display-capture", false, false],
    ["openExternal", false, false],
    ["clipboard-read", true, false],
    ["geolocation", true, false],
    ["fullscreen", true, true],
  ] as const) {
    for (const [asker, granted] of [
      [`${APP}/w/a`, own],
      ["https://player.example/", embedded],
      ["about:srcdoc", embedded],
    ] as const) {
      const answer = vi.fn();
      request(null, permission, answer, { requestingUrl: asker });
      const answers = [check(null, permission, asker), answer.mock.lastCall?.[0]];
      expect([permission, asker, ...answers]).toEqual([permission, asker, granted, granted]);
    }
  }
});

it("lets the playing page capture its own sound, once for each grant and only for a short time", async () => {
  freshUserData();
  registerMediaMessages();
  registerPermissionRules(profile);
  const request = session.defaultSession.setPermissionRequestHandler.mock.lastCall?.[0];
  const window = createWindowedWindow();
  const page = window.webContents;
  const manager = window as unknown as InstanceType<typeof BrowserWindow>;
  const own = { requestingUrl: `${APP}/w/a`, isMainFrame: true, mediaTypes: ["audio"] };
  const capture = (changes: object = {}, permission = "display-capture") => {
    const answer = vi.fn();
    request(page, permission, answer, { ...own, ...changes });
    return answer.mock.lastCall?.[0];
  };
  const grant = () => ask("dovenix:getAudioAnalysisSource", manager);
  await expect(grant()).rejects.toThrow("unavailable for this document");

  mediaOwner.claim(page, "a");
  expect(await grant()).toBe("a token");
  const others = [{ mediaTypes: ["audio", "video"] }, { isMainFrame: false }, { requestingUrl: "https://a.example/" }];
  expect([...others.map((other) => capture(other)), capture({}, "media")]).toEqual([false, false, false, false]);
  expect([capture(), capture()]).toEqual([true, false]);

  await grant();
  vi.useFakeTimers({ now: Date.now() + 10_001 });
  expect(capture()).toBe(false);
  vi.useRealTimers();
  await grant();
  mediaOwner.release(page);
  expect(capture()).toBe(false);
});

it("waits for protected playback, but only for a limited time", async () => {
  vi.useFakeTimers();
  vi.spyOn(console, "info").mockImplementation(() => {});
  const never = { whenReady: () => new Promise(() => {}) };
  expect(await initializeWidevine(never, "mas")).toEqual({ status: "not-enabled" });
  expect(await initializeWidevine({ whenReady: async () => {} }, "direct")).toEqual({ status: "ready" });
  expect(await initializeWidevine(undefined, "direct")).toEqual({ status: "unavailable" });
  const late = initializeWidevine(never, "direct");
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await late).toEqual({ status: "unavailable" });
});

it("blocks only pages that aren't managers", async () => {
  freshUserData();
  registerMediaMessages();
  const manager = createWindowedWindow() as unknown as InstanceType<typeof BrowserWindow>;
  const stranger = new BrowserWindow({});
  await stranger.loadURL(`${APP}/`);
  expect(await ask("dovenix:readMediaOwnership", manager)).toEqual({ blocked: false, source: null });
  expect(await ask("dovenix:readMediaOwnership", stranger)).toEqual({ blocked: true, source: null });
  expect(await ask("dovenix:closeMediaWindow", manager)).toBe(false);
});

it("releases a player that nobody can see for another one, and gives a paused player time before its window is closed", async () => {
  freshUserData();
  registerMediaMessages();
  const manager = createWindowedWindow() as unknown as InstanceType<typeof BrowserWindow>;
  const overlay = createWindow() as unknown as InstanceType<typeof BrowserWindow>;
  const request = () => ask("dovenix:requestMediaTrack", manager, [{ scope: "/a", stackId: "7" }]);
  const plays = async (window: typeof manager, playing: boolean) => {
    await ask("dovenix:setMediaActive", window, [true, "/a"]);
    await ask("dovenix:setMediaPlayback", window, [{ sessionId: 1, playing, canToggle: true }]);
  };
  for (const playing of [true, false]) {
    await plays(overlay, playing);
    overlay.show();
    expect(await request()).toBe(true);
    overlay.hide();
    expect([await request(), mediaOwner.current]).toEqual([false, undefined]);
  }

  const detach = vi.spyOn(mediaWindows, "detach").mockReturnValue(true);
  const preventDefault = vi.fn();
  for (const playing of [true, false]) {
    await plays(manager, playing);
    manager.emit("close", { preventDefault });
  }
  expect([detach.mock.calls.length, preventDefault.mock.calls.length]).toEqual([1, 1]);
});

const playerHost = { readPlacement: () => undefined, savePlacement() {}, changed() {}, shown() {} };

it("returns a manager to its place, or to another display if its own was unplugged", () => {
  const window = new BrowserWindow({});
  const player = new PlayerWindow(window as never, playerHost);
  const size = { width: 1220, height: 820 };
  for (const [x, expected] of [
    [1900, { x: 1900, y: 100 }],
    [2200, { x: 350, y: 110 }],
  ] as const) {
    window.setBounds({ x, y: 100, ...size });
    player.applyCompactShape();
    player.restore();
    expect(window.getBounds()).toEqual({ ...expected, ...size });
  }
});

it("doesn't show a maximized manager again if it was hidden together with its player", () => {
  const maximize = vi.fn();
  const window = Object.assign(new BrowserWindow({}), { isMaximized: () => true, unmaximize() {}, maximize });
  const player = new PlayerWindow(window as never, playerHost);
  for (const [change, calls] of [
    ["hide", 0],
    ["show", 1],
  ] as const) {
    player.applyCompactShape();
    window[change]();
    player.restore();
    expect(maximize).toHaveBeenCalledTimes(calls);
  }
});
