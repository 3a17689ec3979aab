/*
 * Drives the check button through the states its owner would pass to `render`, and compares its
 * text and whether it is disabled. Time is simulated, so the five minutes of rest pass instantly.
 * A resolved `check` says nothing about the result, which only a later state brings.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { createUpdateCheckButton, type UpdateCheckButton } from "./update-check-button.ts";

const MINUTE = 60_000;
const REST = "Just checked";
const IDLE = "Check for updates";
const BUSY = "Checking for updates …";

let button: HTMLButtonElement;
let control: UpdateCheckButton;
const check = vi.fn(async () => {});
const onError = vi.fn();
const seen = () => [button.textContent, button.disabled];

beforeEach(() => {
  // This also replaces `Date`, so the remaining time, calculated from `Date.now()`, moves together
  // with the timers.
  vi.useFakeTimers();
  vi.clearAllMocks();
  button = document.createElement("button");
  control = createUpdateCheckButton(button, { check, onError });
});
afterEach(() => {
  control.dispose();
  vi.useRealTimers();
});

it("is busy until a state contains the result, and then disabled for five minutes", () => {
  control.render({ canCheck: true, supported: true, status: "unknown" });
  expect(seen()).toEqual([IDLE, false]);
  button.click();
  // The first click disables the button synchronously, so the second must not start another check.
  button.click();
  expect(check).toHaveBeenCalledOnce();
  // An idle phase with an unknown status is no result yet, so the button has to stay busy.
  for (const phase of ["checking", "idle"]) {
    control.render({ canCheck: true, supported: true, status: "unknown", phase });
    expect(seen()).toEqual([BUSY, true]);
  }
  control.render({ canCheck: true, supported: true, status: "current" });
  expect(seen()).toEqual([REST, true]);
  vi.advanceTimersByTime(5 * MINUTE);
  expect(seen()).toEqual([IDLE, false]);
});

it("stays disabled for the rest of that time after a check made elsewhere, but not after an update or an error", () => {
  const state = { canCheck: true, supported: true, status: "current", lastUpdateCheck: Date.now() - 2 * MINUTE };
  control.render(state);
  // Two of the five minutes have passed, so the rest ends after exactly 180,000 ms.
  vi.advanceTimersByTime(3 * MINUTE - 1);
  expect(seen()).toEqual([REST, true]);
  vi.advanceTimersByTime(1);
  expect(seen()).toEqual([IDLE, false]);
  const now = { ...state, lastUpdateCheck: Date.now() };
  for (const more of [{ status: "available" }, { error: "No network" }]) {
    control.render({ ...now, ...more });
    expect(seen()).toEqual([IDLE, false]);
  }
  for (const more of [{ phase: "downloading" }, { canCheck: false }]) {
    control.render({ ...now, status: "unknown", ...more });
    expect(seen()).toEqual([IDLE, true]);
  }
});

it("can be pressed again if a check couldn't be started", async () => {
  check.mockRejectedValueOnce(new Error("No way"));
  control.render({ canCheck: true, supported: true });
  button.click();
  // No state follows a check that failed to start, so the button must leave its busy state by
  // itself.
  await vi.waitFor(() => expect(onError).toHaveBeenCalledOnce());
  expect(seen()).toEqual([IDLE, false]);
});
