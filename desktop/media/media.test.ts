import { afterEach, expect, it, vi } from "vitest";

vi.mock("electron", () => import("../testing/electron.ts"));

const { ask, BrowserWindow, freshUserData, session } = await import("../testing/electron.ts");
const { registerMediaMessages } = await import("../requests/media-requests.ts");
const { registerPermissionRules, registerRedditEmbedPolicy, registerYouTubeEmbedPolicy } = await import("./index.ts");
const { withAppPages } = await import("./embed-policies.ts");
const { initializeWidevine } = await import("./widevine.ts");
const { createWindowedWindow } = await import("../windows/windowed-manager.ts");

const profile = session.defaultSession as never;
const rules = session.defaultSession.webRequest;
/** A frame in a page of the address. */
const frameIn = (url: string) => ({ url: "about:blank", parent: { url, parent: null } });
const APP = "dovenix-desktop://app";

afterEach(() => void vi.useRealTimers());

it("lets our pages frame what every web page may frame", () => {
  for (const [policy, expected] of [
    ["default-src 'self'; frame-ancestors *", `default-src 'self'; frame-ancestors * ${APP}`],
    ["Frame-Ancestors  * ; img-src *", `Frame-Ancestors  * ${APP}; img-src *`],
    ["frame-ancestors 'none', frame-ancestors *", `frame-ancestors 'none', frame-ancestors * ${APP}`],
    ["frame-ancestors https://*.example.com", "frame-ancestors https://*.example.com"],
    ["img-src *", "img-src *"],
  ]) {
    expect(withAppPages(policy!, APP)).toBe(expected);
  }
  registerRedditEmbedPolicy(profile, APP);
  const [, rule] = rules.onHeadersReceived.mock.lastCall!;
  const responseHeaders = { "Content-Security-Policy": ["frame-ancestors *"], Server: ["x"] };
  const answer = vi.fn();
  rule({ frame: frameIn(`${APP}/w/a`), responseHeaders }, answer);
  rule({ frame: frameIn("https://example.com/"), responseHeaders }, answer);
  rule({ frame: { url: `${APP}/`, parent: null }, responseHeaders }, answer);
  expect(answer.mock.calls).toEqual([
    [{ responseHeaders: { "Content-Security-Policy": [`frame-ancestors * ${APP}`], Server: ["x"] } }],
    [{}],
    [{}],
  ]);
});

it("names the application to the player that asks who embeds it", () => {
  expect(() => registerYouTubeEmbedPolicy(profile, "dovenix")).toThrow("valid packaged app ID");
  registerYouTubeEmbedPolicy(profile, "Example.Dovenix-2.desktop");
  const [, rule] = rules.onBeforeSendHeaders.mock.lastCall!;
  const answer = vi.fn();
  rule({ frame: frameIn(`${APP}/`), requestHeaders: { referer: "x", Accept: "*/*" } }, answer);
  rule({ frame: frameIn("https://example.com/"), requestHeaders: {} }, answer);
  expect(answer.mock.calls).toEqual([
    [{ requestHeaders: { Accept: "*/*", Referer: "https://example.dovenix-2.desktop/" } }],
    [{}],
  ]);
});

it("gives no page the camera, the microphone, the display or another program, and embedded sites only what plays", () => {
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

it("waits for protected playback, but not for long", async () => {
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

it("blocks the pages that are no manager, and nobody else", async () => {
  freshUserData();
  registerMediaMessages();
  const manager = createWindowedWindow() as unknown as InstanceType<typeof BrowserWindow>;
  const stranger = new BrowserWindow({});
  await stranger.loadURL(`${APP}/`);
  expect(await ask("dovenix:readMediaOwnership", manager)).toEqual({ blocked: false, source: null });
  expect(await ask("dovenix:readMediaOwnership", stranger)).toEqual({ blocked: true, source: null });
  expect(await ask("dovenix:closeMediaWindow", manager)).toBe(false);
});
