/*
 * Runs the error hooks in the window of a fresh iframe for each test, so that hooks installed by
 * one test don't carry over to the next. A mocked fetch takes the place of the server, and the
 * tests decode the form bodies passed to it. Each check empties the list of calls, so the order of
 * errors and checks matters.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { installClientErrorHooks } from "./client-errors.ts";

const send = vi.fn<typeof fetch>(async () => new Response("{}"));
let frame: HTMLIFrameElement;
let view: Window & typeof globalThis;

beforeEach(() => {
  send.mockClear();
  frame = document.body.appendChild(document.createElement("iframe"));
  view = frame.contentWindow as typeof view;
  expect(installClientErrorHooks(view, { fetch: send })).toBe(true);
});
afterEach(() => frame.remove());

/** The reports sent since the last call */
async function reports(): Promise<Record<string, string>[]> {
  // An unhandled rejection is announced only after the running task has ended, so the calls can't
  // be read at once.
  await new Promise((resolve) => setTimeout(resolve, 20));
  return send.mock.calls.splice(0).map(([, init]) => Object.fromEntries(new URLSearchParams(String(init?.body))));
}

it("reports uncaught errors of a page once", async () => {
  expect(installClientErrorHooks(view, { fetch: send })).toBe(false);
  const error = Object.assign(new view.Error("broken"), { stack: `Error: broken\n at ${location.origin}/a.js:3:4` });
  view.reportError(error);
  expect(await reports()).toMatchObject([
    { kind: "error", message: expect.stringContaining("broken"), app_version: "0.0.0-test" },
  ]);
  view.Promise.reject("gone");
  expect(await reports()).toMatchObject([{ kind: "unhandled_rejection", message: "gone" }]);
});

it("ignores canceled requests, harmless errors, errors that the page handles itself, and those after its end", async () => {
  const canceled = Object.assign(new view.Error("left"), { code: "bookmark_request_canceled" });
  const event = new view.ErrorEvent("error", { error: canceled, message: "left", cancelable: true });
  view.dispatchEvent(event);
  // The hook also cancels the event, which keeps the browser from logging the error.
  expect(event.defaultPrevented).toBe(true);
  const message = "ResizeObserver loop completed with undelivered notifications.";
  view.dispatchEvent(new view.ErrorEvent("error", { message }));
  view.__dovenixRecovery = { handlesError: (error) => error === "taken over" };
  view.dispatchEvent(new view.ErrorEvent("error", { error: "taken over", message: "x" }));
  expect(await reports()).toEqual([]);
  // Has the same message as the error before, but another value. That it is sent shows that the
  // hooks were still working during the silence above.
  view.dispatchEvent(new view.ErrorEvent("error", { error: "another", message: "x" }));
  expect(await reports()).toHaveLength(1);
  // Phones send only this event when the user leaves the page.
  view.dispatchEvent(new view.Event("pagehide"));
  view.reportError(new view.Error("no more storage"));
  expect(await reports()).toEqual([]);
});
