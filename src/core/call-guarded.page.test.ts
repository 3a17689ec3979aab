/*
 * Runs `callGuarded` with functions that return or throw, and listens to the window's error events
 * to see which failures reach the page. The last test goes through `resolveAppUrl`, which calls
 * the host environment's hook by way of `callGuarded`.
 */
import { expect, it } from "vitest";
import { resolveAppUrl } from "./app-url.ts";
import { callGuarded } from "./call-guarded.ts";

/** The errors that reach the page's uncaught errors while something runs. */
function uncaughtDuring(run: () => void): unknown[] {
  const errors: unknown[] = [];
  // Canceling and stopping the event keeps these deliberate errors from listeners that would run
  // later.
  const listen = (event: ErrorEvent) => {
    errors.push(event.error);
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  window.addEventListener("error", listen, true);
  run();
  // The listener goes as soon as `run` returns, so only errors dispatched synchronously are
  // collected. Removing it needs the same capture flag.
  window.removeEventListener("error", listen, true);
  return errors;
}

function failing(error: unknown) {
  return () => {
    throw error;
  };
}

it("answers the result, or the fallback for a failure that the page then hears of", () => {
  const error = new Error("broken");
  const errors = uncaughtDuring(() => {
    // 0 is falsy, but still a result, so the fallback 5 must not replace it.
    expect(callGuarded(() => 0, 5)).toBe(0);
    expect(callGuarded(failing(error), 5)).toBe(5);
    expect(callGuarded(failing(null), 5)).toBe(5);
  });
  expect(errors).toEqual([error, null]);
});

it("keeps silent about frames of another origin, and about nothing that only looks like it", () => {
  const refused = 'Permission denied to access property "document"';
  const silent = [refused, `${refused} on cross-origin object.`, "Permission denied to access property 'x'."];
  // A prefix, mismatched quotes or trailing words are each enough to have the error reported.
  const told = [`Error: ${refused}`, "Permission denied to access property \"x'", `${refused}, twice`];
  const errors = uncaughtDuring(() => {
    for (const message of [...silent, ...told]) callGuarded(failing(new Error(message)), undefined);
  });
  expect(errors.map((error) => (error as Error).message)).toEqual(told);
});

it("gives an address the form that the host environment wants", () => {
  expect(resolveAppUrl("/w/a")).toBe("/w/a");
  window.dovenixAddresses = { url: (address) => (address === "/none" ? null : address.slice(2)) };
  expect(resolveAppUrl("/w/a")).toBe("/a");
  // `slice(2)` leaves "" of "/w". An empty string is kept, because only null and undefined fall
  // back to the original address.
  expect(resolveAppUrl("/w")).toBe("");
  expect(resolveAppUrl("/none")).toBe("/none");
  delete window.dovenixAddresses;
});
