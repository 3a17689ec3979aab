import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { reloadPage } from "../../core/routing/reload-page.ts";
import { currentPath, go } from "../../core/routing/router.ts";
import { AppState } from "../state/app-state.ts";
import { type Cipher, installCipher } from "../state/sealing.ts";
import { registerUnsaved } from "../state/unsaved.ts";
import {
  answers,
  FIRST,
  leaveAccount,
  noted,
  openAccount,
  SECOND,
  sent,
  startAccountTest,
  withoutWaiting,
} from "./account-fixture.ts";
import { callProcedure } from "./call.ts";
import { services } from "./request-fixture.ts";
import { arequest, irequest } from "./request-runner.ts";

vi.mock("../../core/routing/reload-page.ts", () => ({ reloadPage: vi.fn() }));

const log: string[] = [];
const SAVE = "bookmark-save";
const NOT_SAVED = "Changes could not be saved. Please try again.";
const NOT_LOADED = "Loading error. Reload the page.";

beforeEach(() => {
  log.length = 0;
  vi.useFakeTimers();
  startAccountTest();
});

afterEach(() => {
  window.dispatchEvent(new Event("online"));
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("sends a setting that was changed three times while offline only once, with the last value", async () => {
  const change = (value: number) =>
    arequest({ ...noted(log, String(value)), post: { proc: "language", value }, sync: "language", stagger: 1000 });
  await change(0);
  // Its delay ends while the network is down.
  window.dispatchEvent(new Event("offline"));
  await vi.advanceTimersByTimeAsync(1500);
  for (const value of [1, 2, 3]) await change(value);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent).toEqual([]);

  window.dispatchEvent(new Event("online"));
  await vi.advanceTimersByTimeAsync(999);
  expect(sent).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  await vi.waitFor(() => expect(log).toHaveLength(4));
  expect(sent.map(({ fields }) => fields["value"])).toEqual(["3"]);
  expect(log).toEqual(["0 dropped", "1 dropped", "2 dropped", "3 saved"]);
});

it("holds requests back while offline, and then sends them in order", async () => {
  window.dispatchEvent(new Event("offline"));
  const unwanted = new AbortController();
  for (const name of ["a", "b", "c"]) {
    await irequest({ ...noted(log, name), sync: "user", signal: name === "b" ? unwanted.signal : undefined });
  }
  unwanted.abort();
  await vi.waitFor(() => expect(log).toEqual(["b dropped"]));
  window.dispatchEvent(new Event("online"));
  await vi.waitFor(() => expect(log).toEqual(["b dropped", "a saved", "c saved"]));
});

it("repeats a change without a network until it is saved, even if the browser never reports a network again", async () => {
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  const lose = () => Promise.reject(new TypeError("Failed to fetch"));
  answers.push(lose, lose, lose);
  const change = callProcedure("remove", { stack_id: "1" }, { sync: "stacks", failureCategory: SAVE });
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await change).toEqual({ success: "true" });
  expect(sent).toHaveLength(4);
  expect(sent[3]!.fields).toEqual(sent[0]!.fields);
});

it("binds a request to the account and the values at the time of the call, and doesn't change the caller's options", async () => {
  let value = "first";
  const params = { ...noted(log, "a"), post: { proc: "modify", value: () => value }, sync: "user" };
  const untouched = { ...params, post: { ...params.post } };
  window.dispatchEvent(new Event("offline"));
  await irequest(params);
  value = "second";
  await irequest(params);
  expect(params).toEqual(untouched);
  window.dispatchEvent(new Event("online"));
  await vi.waitFor(() => expect(log).toHaveLength(2));
  const common = { proc: "modify", sync: "7", account_request: "1" };
  expect(sent.map(({ fields }) => fields)).toEqual([
    { ...common, value: "first" },
    { ...common, value: "second" },
  ]);
});

it.each([
  ["a temporary server error", () => new Response("", { status: 502 }), 502],
  ["an empty response", () => new Response(""), 200],
])("repeats a request after %s three times, then reports the failure once", async (_case, answer, status) => {
  answers.push(answer, answer, answer);
  await withoutWaiting(irequest({ ...noted(log, "a"), failureCategory: SAVE }));
  expect(sent).toHaveLength(4);
  expect(log).toEqual(["a saved"]);
  expect(services.hard_message).not.toHaveBeenCalled();

  answers.push(answer, answer, answer, answer, answer);
  await withoutWaiting(irequest({ ...noted(log, "b"), failureCategory: "account-load" }));
  await withoutWaiting(irequest(noted(log, "c"), { quick_fail_retry: 3 }));
  expect(sent).toHaveLength(9);
  expect(log.slice(1)).toEqual([`b failed ${status}`, `c failed ${status}`]);
  expect(services.hard_message.mock.calls.map(([text]) => text)).toEqual([NOT_LOADED, NOT_LOADED]);
});

it.each([
  ["a refused save", Response.json({ success: "false" }), NOT_SAVED, "a saved"],
  ["a save that failed with an error status", Response.json({}, { status: 400 }), NOT_SAVED, "a failed 400"],
  ["an unreadable response", new Response("<p>Sign in to this network"), NOT_SAVED, "a failed 200"],
])("reports %s to the user and to the caller", async (_case, answer, notice, end) => {
  answers.push(() => answer);
  await irequest({ ...noted(log, "a"), failureCategory: SAVE });
  expect(log).toEqual([end]);
  expect(services.hard_message).toHaveBeenCalledExactlyOnceWith(notice, { priority: "P0", category: SAVE });
});

it("opens the accounts page if the account is no longer signed in on this device", async () => {
  go("memory");
  const refusal = () => Response.json({ redirect_to_login: "true" });
  answers.push(refusal, refusal);
  await withoutWaiting(arequest({ ...noted(log, "a"), response: () => log.push("response") }));
  expect(new URL(currentPath()).pathname).toBe("/accounts");
  expect(log).toEqual([]);
});

it("deletes the account's keys if it was signed out of this device from another one", async () => {
  const forget = vi.fn(async () => true);
  installCipher({ forget } as Partial<Cipher> as Cipher);
  const refusal = (more = {}) => Response.json({ redirect_to_login: "true", ...more });
  answers.push(refusal, refusal);
  await withoutWaiting(irequest(noted(log, "a")));
  expect(forget).not.toHaveBeenCalled();
  const ended = () => refusal({ forget_keys: "true" });
  answers.push(ended, ended);
  await withoutWaiting(irequest(noted(log, "a")));
  installCipher(undefined);
  expect(forget).toHaveBeenCalledExactlyOnceWith(FIRST);
});

it("keeps storing what the user types until the account is closed, if it is no longer signed in", async () => {
  let words = "Bread";
  const kept: string[] = [];
  const holder = {
    count: () => 1,
    kept: () => Number(kept.at(-1) === words),
    save: async () => {},
    drop() {},
    async keep() {
      kept.push(words);
      // Encrypting takes a moment.
      await Promise.resolve();
      words = "Bread and butter";
    },
  };
  const test = new AbortController();
  registerUnsaved(holder, test.signal);
  const refusal = () => Response.json({ redirect_to_login: "true" });
  answers.push(refusal, refusal);
  await withoutWaiting(irequest(noted(log, "a")));
  test.abort();
  expect(kept).toEqual(["Bread", "Bread and butter"]);
});

it("repeats the request if another window has received a new session for this device", async () => {
  const tokens = ["old", "new"];
  vi.stubGlobal("dovenixDesktop", { getProtectedValue: async () => tokens.shift() });
  answers.push(() => Response.json({ redirect_to_login: "true" }));
  await withoutWaiting(irequest(noted(log, "a")));
  vi.unstubAllGlobals();
  const session = ({ init }: (typeof sent)[number]) => (init.headers as Record<string, string>)["X-Dovenix-Session"];
  expect([log, sent.map(session)]).toEqual([["a saved"], ["old", "new"]]);
});

it("lets an edit finish that was being saved when its account was closed, without affecting the next account", async () => {
  let applied = () => {};
  const queue = new Promise<void>((resolve) => (applied = resolve));
  Object.assign(AppState.bookmarks, { proc: { sync: { beforeSave: () => queue } } });
  const save = { ...noted(log, "edit"), failureCategory: SAVE, sync: "user" } as const;
  const requests = [irequest(save), irequest({ ...noted(log, "read"), post: { proc: "sync" } })];
  const staggered = arequest({ ...noted(log, "setting"), stagger: 1000, sync: "setting" });
  leaveAccount();
  openAccount(SECOND);
  applied();
  await Promise.all([...requests, staggered]);
  await vi.advanceTimersByTimeAsync(1000);
  await vi.waitFor(() => expect(log).toHaveLength(3));
  expect(sent.map(({ account, fields }) => `${account} ${fields["name"] ?? fields["proc"]}`)).toEqual(
    ["a edit", "a setting"], //
  );
  expect(log).toEqual(["read dropped", "edit dropped", "setting dropped"]);
});

it("cancels an edit thirty seconds after its account was closed", async () => {
  answers.push(() => new Promise(() => {}));
  const save = irequest({ ...noted(log, "edit"), failureCategory: SAVE });
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  leaveAccount();
  openAccount(SECOND);
  await vi.advanceTimersByTimeAsync(29_999);
  expect(log).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  await save;
  expect(log).toEqual(["edit dropped"]);
});

it("keeps working after switching between accounts", async () => {
  for (let turn = 0; turn < 5; turn++) {
    for (const hash of [SECOND, FIRST]) {
      leaveAccount();
      await arequest(noted(log, "left"));
      openAccount(hash);
      await irequest(noted(log, hash[0]!));
    }
  }
  expect(log).toEqual(Array(5).fill(["left dropped", "b saved", "left dropped", "a saved"]).flat());
});

it("never sends a request to another account than the open one", async () => {
  await irequest({ ...noted(log, "a"), url: AppState.bookmarks.url!().replace(FIRST, SECOND) });
  expect(sent).toEqual([]);
  expect(log).toEqual(["a dropped"]);
});

it("reloads the page once if an answer demands it, and treats the change that it answers as saved", async () => {
  const refresh = { seq: 8, sync_id: 1, event_action: "edit", table: "users", key: "refresh", value: 0 };
  answers.push(
    () => Response.json({ success: "true", refresh_required: true }),
    () => Response.json({ success: "true", updateSync: [refresh] }),
  );
  await Promise.all([irequest(noted(log, "a")), irequest(noted(log, "b"))]);
  expect(reloadPage).toHaveBeenCalledOnce();
  expect(log.sort()).toEqual(["a dropped", "a saved", "b dropped"]);
});

it("stops all requests of an account if its server requires a newer version", async () => {
  const outdated = () => Response.json({ code: "client_update_required", error: "x".repeat(1500) }, { status: 409 });
  answers.push(outdated, outdated, outdated);
  openAccount(SECOND);
  await irequest({ ...noted(log, "public"), url: "/w/collection" });
  expect(log.splice(0)).toEqual(["public failed 409"]);

  await Promise.all([irequest(noted(log, "a")), irequest(noted(log, "b"))]);
  const messages = () => [...document.querySelectorAll(".interstitialDialogMessage")].map((one) => one.textContent);
  await vi.waitFor(() => expect(messages()).toEqual(["x".repeat(1000)]));
  leaveAccount();
  openAccount(SECOND);
  await irequest(noted(log, "c"));
  expect(log).toEqual(["a dropped", "b dropped", "c dropped"]);
  openAccount(FIRST);
  await irequest(noted(log, "other account"));
  expect(log.at(-1)).toBe("other account saved");
});
