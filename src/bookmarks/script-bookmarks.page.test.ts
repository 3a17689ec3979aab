import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { StackRecord } from "../../shared/bookmarks/stack-record.ts";
import { installPagePlugins } from "../core/page-plugins/index.ts";
import { answers, leaveAccount, sent, startAccountTest } from "../server/requests/account-fixture.ts";
import { AppState } from "../server/state/app-state.ts";
import { installSettingSaves } from "../server/sync/post-setting.ts";
import { installBookmarks } from "./bookmarks-namespace.ts";
import {
  getScriptBookmarkSettings,
  isPublicContext,
  loadScriptBookmarkSettings,
  openBookmarkUrl,
  safeBookmarkHref,
  setScriptBookmarkSetting,
} from "./script-bookmarks.ts";

installPagePlugins();

installBookmarks();
installSettingSaves();

const SCRIPT = "javascript:alert(1)";
const openExternalUrl = vi.fn(async (_address: string) => true);

const shownNotice = () => document.querySelector(".show > #hard_message")?.textContent;
const button = (label: string) =>
  [...document.querySelectorAll<HTMLElement>(".promptButtons button")].find((one) => one.textContent === label)!;

beforeEach(async () => {
  startAccountTest();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  vi.stubGlobal("dovenixDesktop", { openExternalUrl });
  openExternalUrl.mockClear();
  Object.assign(AppState.bookmarks, {
    layout: "user",
    settings: { config: {} },
    viewer_javascript_bookmark_settings: null,
  });
  await loadScriptBookmarkSettings(AppState.bookmarks);
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  document.body.replaceChildren();
});

/** Waits until the pending save was sent and answered. */
async function settle<Value>(saving: Promise<Value>): Promise<Value> {
  await vi.advanceTimersByTimeAsync(1000);
  return saving;
}

it("saves only the last of several quick changes", async () => {
  const changes: unknown[] = [];
  const listen = (event: Event) => changes.push((event as CustomEvent).detail);
  window.addEventListener("dovenix-script-bookmark-settings", listen);
  const saving = [true, false, true].map((enabled) => setScriptBookmarkSetting(enabled));
  expect(getScriptBookmarkSettings()).toEqual({ ownEnabled: true, publicEnabled: false });
  expect(await settle(Promise.all(saving))).toEqual([true, true, true]);
  window.removeEventListener("dovenix-script-bookmark-settings", listen);

  expect(sent.map(({ fields }) => fields)).toMatchObject([
    { proc: "javascriptBookmarksEnabled", value: "1", sync: "7" },
  ]);
  expect(changes).toHaveLength(3);
  expect(AppState.bookmarks.settings!.config).toEqual({ javascriptBookmarksEnabled: 1 });
  expect(await loadScriptBookmarkSettings(AppState.bookmarks)).toEqual({ ownEnabled: true, publicEnabled: false });
});

it.each([
  ["account", {}, /^Dovenix could not save this setting/],
  [
    "visitor",
    { layout: "public", viewer_javascript_bookmark_settings: {} },
    /^Dovenix could not save your JavaScript bookmark setting/,
  ],
])("reverts to the server's value for an %s if it refuses, and shows an error", async (_name, state, notice) => {
  await loadScriptBookmarkSettings(Object.assign(AppState.bookmarks, state));
  answers.push(() => Response.json({ success: "false", error: "no" }));
  // The first choice was never sent, so the second one doesn't revert to it.
  const saving = [setScriptBookmarkSetting(true, true), setScriptBookmarkSetting(true, true)];
  expect(await settle(Promise.all(saving))).toEqual([false, false]);
  expect(getScriptBookmarkSettings()).toEqual({ ownEnabled: false, publicEnabled: false });
  expect(shownNotice()).toMatch(notice);
});

it("shows nothing if the account is closed before the save", async () => {
  const saving = setScriptBookmarkSetting(true);
  leaveAccount();
  expect(await settle(saving)).toBe(false);
  expect(shownNotice()).toBeUndefined();
});

it("stores the settings on the device while no account is open", async () => {
  await loadScriptBookmarkSettings({});
  expect(await setScriptBookmarkSetting(true, true)).toBe(true);
  await loadScriptBookmarkSettings(AppState.bookmarks);
  expect(getScriptBookmarkSettings().publicEnabled).toBe(false);
  expect(await loadScriptBookmarkSettings({})).toEqual({ ownEnabled: false, publicEnabled: true });
  localStorage.setItem("dovenix_script_bookmarks", "{");
  expect(await loadScriptBookmarkSettings({})).toEqual({ ownEnabled: false, publicEnabled: false });
  localStorage.clear();
  expect(sent).toEqual([]);
});

it("uses the visitor's own settings on a public page", async () => {
  const viewer_javascript_bookmark_settings = { ownEnabled: 0, publicEnabled: 1 };
  await loadScriptBookmarkSettings({ layout: "public", viewer_javascript_bookmark_settings });
  expect(await openBookmarkUrl(SCRIPT, { publicCollection: true })).toBe(true);
  expect(openExternalUrl).toHaveBeenCalledExactlyOnceWith(SCRIPT);
});

it("asks before code runs, and never runs it in the page", async () => {
  const fallback = vi.fn();
  expect(await openBookmarkUrl("https://example.org", { fallback })).toBe(true);
  expect(fallback).toHaveBeenCalledOnce();
  expect(await openBookmarkUrl(SCRIPT, { automatic: true, fallback })).toBe(false);
  expect(document.querySelector("[role=dialog]")).toBeNull();

  const once = openBookmarkUrl(SCRIPT, { fallback });
  button("Run once").click();
  expect(await once).toBe(true);
  expect(getScriptBookmarkSettings().ownEnabled).toBe(false);

  const canceled = openBookmarkUrl(SCRIPT);
  button("Cancel").click();
  expect(await canceled).toBe(false);

  const left = openBookmarkUrl(SCRIPT, { publicCollection: true });
  expect(document.querySelector("[role=dialog] h2")!.textContent).toBe("Run JavaScript from a public collection?");
  document.body.dispatchEvent(new Event("unload"));
  expect(await left).toBe(false);
  expect(openExternalUrl).toHaveBeenCalledOnce();

  // The desktop application only opens web addresses.
  openExternalUrl.mockResolvedValueOnce(false);
  const refused = openBookmarkUrl(SCRIPT);
  button("Run once").click();
  expect(await refused).toBe(false);
  expect(shownNotice()).toMatch(/^JavaScript bookmarks can’t run in Dovenix/);
  expect(fallback).toHaveBeenCalledOnce();
});

it("runs nothing if the permission can't be saved", async () => {
  answers.push(() => Response.json({ success: "false" }));
  const opening = openBookmarkUrl(SCRIPT);
  button("Allow code in my bookmarks").click();
  expect(await settle(opening)).toBe(false);
  expect(openExternalUrl).not.toHaveBeenCalled();
});

it("doesn't put code into links, and recognizes bookmarks of other users", () => {
  expect([safeBookmarkHref(` ${SCRIPT}`), safeBookmarkHref("https://x")]).toEqual(["#", "https://x"]);
  const contexts = [{}, { webfeed: "true" }, { webfeed_source: "recipes" }].map((record) =>
    isPublicContext(record as StackRecord),
  );
  expect(contexts).toEqual([false, true, true]);
  AppState.bookmarks.layout = "public";
  expect(isPublicContext()).toBe(true);
});
