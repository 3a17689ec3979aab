import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { reloadPage } from "../../core/routing/reload-page.ts";
import { AppState } from "../state/app-state.ts";
import { registerUnsaved } from "../state/unsaved.ts";
import { answers, noted, sent, startAccountTest } from "./account-fixture.ts";
import { watchPageEnd } from "./leaving.ts";
import { arequest, irequest } from "./request-runner.ts";
import { reloadForRefresh, reloadWhenOutdated } from "./server-demands.ts";

vi.mock("../../core/routing/reload-page.ts", () => ({ reloadPage: vi.fn() }));

const log: string[] = [];
const completeSaves = vi.fn();

installPagePlugins();
watchPageEnd();

/** Whether the page lets its window close */
function mayClose(): boolean {
  return window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
}

beforeEach(() => {
  log.length = 0;
  startAccountTest();
  vi.stubGlobal("dovenixDesktop", { completeSaves });
  completeSaves.mockClear();
  vi.mocked(reloadPage).mockClear();
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it("keeps the window open until changes have been saved, and saves them immediately instead of after their delay", async () => {
  // A change that is also stored on the device can be sent by the next page.
  answers.push(() => new Promise(() => {}));
  void irequest({ ...noted(log, "kept"), sync: "stacks", isKept: true });
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  expect(mayClose()).toBe(true);
  await vi.waitFor(() => expect(completeSaves).toHaveBeenCalled());

  let answer = () => {};
  answers.push(() => new Promise((resolve) => (answer = () => resolve(Response.json({ success: "true" })))));
  void arequest({ ...noted(log, "setting"), sync: "language", stagger: 60_000 });
  expect(mayClose()).toBe(false);
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  completeSaves.mockClear();
  answer();
  await vi.waitFor(() => expect(completeSaves).toHaveBeenCalled());
  expect([log, mayClose()]).toEqual([["setting saved"], true]);

  // The user has stayed.
  await irequest(noted(log, "text"));
  expect(sent.map(({ init }) => init.keepalive)).toEqual([false, true, false]);
});

it("sends changes that outlive the page if it is closed without asking, as on phones", async () => {
  void arequest({ ...noted(log, "setting"), sync: "language", stagger: 60_000 });
  window.dispatchEvent(new Event("pagehide"));
  await vi.waitFor(() => expect(log).toEqual(["setting saved"]));
  // Browsers would refuse larger requests of this kind.
  await irequest({ ...noted(log, "notes"), post: { value: "ä".repeat(12_000) } });
  await irequest(noted(log, "title"));
  // The page has come back from the browser's cache.
  window.dispatchEvent(new Event("pageshow"));
  await irequest(noted(log, "text"));
  expect(sent.map(({ init }) => init.keepalive)).toEqual([true, false, true, false]);
});

it("reloads the page after everything has been saved, and asks if that isn't possible", async () => {
  const unsaved = new AbortController();
  let left = 1;
  let saved = () => {};
  const save = () => new Promise<void>((resolve) => (saved = resolve));
  registerUnsaved({ count: () => left, save, drop: () => (left = 0) }, unsaved.signal);
  reloadForRefresh();
  reloadForRefresh();
  saved();
  const button = (label: string) => [...document.querySelectorAll("button")].find((one) => one.textContent === label);
  await vi.waitFor(() => expect(button("Stay")).toBeDefined());
  button("Stay")!.click();
  expect(reloadPage).not.toHaveBeenCalled();

  // The server's next answer demands it again.
  await new Promise((resolve) => setTimeout(resolve));
  reloadForRefresh();
  left = 0;
  saved();
  await vi.waitFor(() => expect(reloadPage).toHaveBeenCalledOnce());
  unsaved.abort();
});

it("reloads the page without asking if unsaved changes can stay on the device", async () => {
  const unsaved = new AbortController();
  let isKept = false;
  const holder = { count: () => 1, kept: () => Number(isKept), save: async () => {}, drop: vi.fn() };
  registerUnsaved({ ...holder, keep: () => (isKept = true) }, unsaved.signal);
  reloadForRefresh();
  await vi.waitFor(() => expect(reloadPage).toHaveBeenCalledOnce());
  expect(holder.drop).not.toHaveBeenCalled();
  unsaved.abort();
});

it("reloads the page if a part is missing because the server has another version, but not for other reasons", async () => {
  AppState.bookmarks.unloading = false;
  reloadWhenOutdated("/assets/index.js");
  const miss = () => window.dispatchEvent(new Event("vite:preloadError"));
  answers.push(
    () => Promise.reject(new TypeError("No connection")),
    () => new Response(),
  );
  miss();
  miss();
  await new Promise((resolve) => setTimeout(resolve));
  expect([sent.length, vi.mocked(reloadPage).mock.calls.length]).toEqual([2, 0]);
  answers.push(() => new Response(null, { status: 404 }));
  miss();
  await vi.waitFor(() => expect(reloadPage).toHaveBeenCalledOnce());
  // By now the account is closed, and the missing chunk may be the one of the sign-in.
  answers.push(() => new Response(null, { status: 404 }));
  miss();
  await vi.waitFor(() => expect(reloadPage).toHaveBeenCalledTimes(2));
});
