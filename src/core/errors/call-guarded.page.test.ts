/*
 * Checks which errors a guarded call passes on to the page, and how app addresses are converted.
 * The global reportError is replaced by a mock that records errors, so they don't count as
 * uncaught in the test run.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { resolveAppUrl } from "../addresses/app-url.ts";
import { callGuarded } from "./call-guarded.ts";

const uncaught = vi.spyOn(globalThis, "reportError").mockImplementation(() => {});
beforeEach(() => uncaught.mockClear());

function failing(error: unknown) {
  return () => {
    throw error;
  };
}

it("returns the result, or the fallback after reporting the error to the page", () => {
  const error = new Error("broken");
  // The result 0 is falsy, but must not be replaced by the fallback.
  expect(callGuarded(() => 0, 5)).toBe(0);
  expect(callGuarded(failing(error), 5)).toBe(5);
  expect(callGuarded(failing(null), 5)).toBe(5);
  expect(uncaught.mock.calls).toEqual([[error], [null]]);
});

it("doesn't report denied access to cross-origin frames, but reports similar errors", () => {
  const refused = 'Permission denied to access property "document"';
  const silent = [refused, `${refused} on cross-origin object.`, "Permission denied to access property 'x'."];
  // Each breaks the pattern in one place: a prefix, unequal quotes, text after the end.
  const told = [`Error: ${refused}`, "Permission denied to access property \"x'", `${refused}, twice`];
  for (const message of [...silent, ...told]) callGuarded(failing(new Error(message)), undefined);
  expect(uncaught.mock.calls.map(([error]) => (error as Error).message)).toEqual(told);
});

it("converts addresses as the host environment requires", () => {
  expect(resolveAppUrl("/w/a")).toBe("/w/a");
  // Cuts off "/w", so "/w" itself becomes "". That result is kept; only null leaves the address
  // unchanged.
  window.dovenixAddresses = { url: (address) => (address === "/none" ? null : address.slice(2)) };
  expect(resolveAppUrl("/w/a")).toBe("/a");
  expect(resolveAppUrl("/w")).toBe("");
  expect(resolveAppUrl("/none")).toBe("/none");
  delete window.dovenixAddresses;
});
