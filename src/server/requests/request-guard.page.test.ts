import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { reloadPage } from "../../core/routing/reload-page.ts";
import { AppState } from "../state/app-state.ts";
import { answers, FIRST, leaveAccount, openAccount, SECOND, sent, startAccountTest } from "./account-fixture.ts";
import { guardedFetch } from "./guarded-fetch.ts";
import { createAccountSaveGuard, createReadGuard, invalidateAccountRequests } from "./request-guard.ts";

vi.mock("../../core/routing/reload-page.ts", () => ({ reloadPage: vi.fn() }));

const CANCELED = { name: "AbortError", code: "bookmark_request_canceled" };

beforeEach(startAccountTest);
afterEach(() => void vi.restoreAllMocks());

it("reports whether the account and the screen are unchanged", async () => {
  const loading = createAccountSaveGuard({ write: false, loadingAccount: true });
  const reading = createReadGuard();
  expect(await reading.waitView("value")).toBe("value");
  AppState.bookmarks.hash = SECOND;
  expect([loading.isCurrent(), reading.isCurrent()]).toEqual([true, false]);
  AppState.bookmarks.hash = FIRST;
  expect(reading.isCurrent()).toBe(true);
  leaveAccount();
  openAccount(FIRST);
  expect([loading.isCurrent(), reading.isCurrent()]).toEqual([false, false]);
  await expect(reading.waitView("value")).rejects.toMatchObject(CANCELED);
});

it("cancels requests that aren't ready to be sent as soon as their screen is closed", () => {
  const [prepared, unprepared] = [createAccountSaveGuard(), createAccountSaveGuard()];
  prepared.markPrepared();
  leaveAccount();
  expect([prepared, unprepared].map(({ signal }) => signal.aborted)).toEqual([false, true]);
  expect(() => prepared.requireAllowed()).not.toThrow();
  expect(() => unprepared.markPrepared()).toThrow(expect.objectContaining(CANCELED));
  prepared.finish();
});

it("rejects requests of an account that was signed out, until its screen is opened again", () => {
  const before = createAccountSaveGuard({ prepared: true });
  invalidateAccountRequests(FIRST);
  expect(before.signal.reason).toMatchObject(CANCELED);
  expect(() => createReadGuard().requireAllowed()).toThrow(expect.objectContaining(CANCELED));
  openAccount(FIRST);
  expect(createReadGuard().isCurrent()).toBe(true);
});

it("sends the same headers and the same cursor as every request", async () => {
  const response = await guardedFetch("", {
    body: { proc: "modify", value: () => 1 },
    headers: { Accept: "text/plain" },
  });
  expect(await response.json()).toEqual({ success: "true" });
  const [{ account, fields, init }] = sent as [(typeof sent)[0]];
  expect([account, init.method]).toEqual(["a", "POST"]);
  expect(fields).toEqual({ proc: "modify", value: "1", sync: "7", account_request: "1" });
  expect(Object.fromEntries(init.headers as Headers)).toMatchObject({
    accept: "text/plain",
    "x-dovenix-app-version": "0.0.0-test",
  });
});

it("doesn't return the body after the account was closed", async () => {
  const body = { proc: "get_icon" };
  const response = await guardedFetch("", { body });
  expect(response.ok).toBe(true);
  leaveAccount();
  await expect(response.text()).rejects.toMatchObject(CANCELED);
  await expect(guardedFetch("", { body })).rejects.toMatchObject(CANCELED);
  expect(sent).toHaveLength(1);
});

it("follows the server's demands to reload or to update", async () => {
  answers.push(
    () => new Response("no JSON", { status: 409 }),
    () => Response.json({ refresh_required: true }),
  );
  expect(await (await guardedFetch("")).text()).toBe("no JSON");
  await expect(guardedFetch("").then((response) => response.json())).rejects.toMatchObject(CANCELED);
  expect(reloadPage).toHaveBeenCalledOnce();

  openAccount(SECOND);
  answers.push(() => Response.json({ code: "client_update_required" }, { status: 409 }));
  await expect(guardedFetch("")).rejects.toMatchObject(CANCELED);
  await vi.waitFor(() => expect(document.querySelector(".clientUpdateRequired")).not.toBeNull());
});
