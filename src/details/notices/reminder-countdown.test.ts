import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { formatReminderCountdown, timeUntilNextChange } from "./reminder-countdown.ts";

const DUE = "2030-01-02 00:00:00";
const SECOND = 1000;
const MINUTE = 60 * SECOND;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it.each([
  [0, null, SECOND],
  [30 * SECOND, "30s", SECOND],
  [59.5 * SECOND, "1m", 0.5 * SECOND],
  [61 * SECOND, "2m", SECOND],
  [119 * SECOND, "2m", 59 * SECOND],
  [125 * MINUTE, "2h 5m", MINUTE],
  [1440 * MINUTE, "1d", MINUTE],
  [(2 * 1440 + 1) * MINUTE - 1, "2d 1m", MINUTE - 1],
])("counts down with %s ms left", (left, time, next) => {
  vi.setSystemTime(Date.parse("2030-01-02T00:00:00Z") - left);
  expect(formatReminderCountdown(DUE)).toBe(time && `Reminder in ${time}`);
  expect(timeUntilNextChange(DUE)).toBe(next);
});

it("treats a reminder without a time as due", () => {
  expect(formatReminderCountdown("soon")).toBeNull();
});
