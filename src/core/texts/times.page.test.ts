import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { animateCount } from "../ui/animate-count.ts";
import { formatDate, formatRelativeDate, parseServerTimestamp, relativeTime } from "./times.ts";
import { setLanguage } from "./translations.ts";

const HOUR = 3600;
const DAY = 24 * HOUR;

afterEach(() => vi.useRealTimers());

describe("relativeTime", () => {
  it.each([
    [25 * HOUR, "1 day ago"],
    [47.9 * HOUR, "1 day ago"],
    [2 * DAY, "2 days ago"],
    [90 * 60, "1 hour ago"],
    [23.9 * HOUR, "23 hours ago"],
    [119, "1 minute ago"],
    [59.9, "now"],
    [0, "now"],
    [-61, "in 1 minute"],
    [-5 * HOUR - 1, "in 5 hours"],
    [-400 * DAY, "in 400 days"],
  ])("%d seconds are: %s", (seconds, text) => {
    vi.useFakeTimers();
    expect(relativeTime(Date.now() / 1000 - seconds)).toBe(text);
  });

  it("uses the interface language", async () => {
    await setLanguage({ language: "de", modified: 2 }, { writeLocal: false, writeCookie: false });
    expect(relativeTime(Date.now() / 1000 - 3 * DAY - 1)).toBe("vor 3 Tagen");
    expect(formatRelativeDate(Date.now() - DAY * 1000)).toBe("gestern");
    await setLanguage({ language: "en", modified: 2 }, { writeLocal: false, writeCookie: false });
  });
});

it("parses server timestamps as UTC and other texts as local time", () => {
  expect(parseServerTimestamp(" 2026-02-28 10:20 ")?.toISOString()).toBe("2026-02-28T10:20:00.000Z");
  expect(parseServerTimestamp("2026-02-28T10:20:30")?.toISOString()).toBe("2026-02-28T10:20:30.000Z");
  expect(parseServerTimestamp("2026-02-28")).toEqual(new Date(2026, 1, 28));
  const time = { dateStyle: "short", timeStyle: "medium" } as const;
  expect(formatDate("2026-02-28   10:20:07", time, "en")).toMatch(/^2\/28\/26, 10:20:07\sAM$/);
  expect(formatDate(new Date(2026, 1, 28), {}, "de-AT")).toBe("28.2.2026");
  expect(formatDate(0, { timeZone: "UTC" }, "xx")).toBe("1/1/1970");
  for (const none of ["", " ", "soon", null, undefined, Number.NaN, new Date("x")]) {
    expect([formatDate(none), formatRelativeDate(none), parseServerTimestamp(none)]).toEqual(["", "", undefined]);
  }
});

it.each([
  [-400 * DAY, "last year"],
  [-45 * DAY, "last month"],
  [-8 * DAY, "last week"],
  [3 * DAY, "in 3 days"],
  [-59.4, "now"],
])("describes a distance of %d seconds as the platform does: %s", (seconds, text) => {
  expect(formatRelativeDate(1e12 + seconds * 1000, 1e12, "xx")).toBe(text);
});

describe("animateCount", () => {
  let element: HTMLElement & { animationFrameID?: number };
  beforeEach(() => {
    vi.useFakeTimers({ toFake: ["requestAnimationFrame", "cancelAnimationFrame", "performance"] });
    element = document.createElement("span");
  });
  /** What the element shows after each of `steps` intervals */
  function watch(steps: number, milliseconds: number): (string | null)[] {
    return Array.from({ length: steps }, () => {
      vi.advanceTimersByTime(milliseconds);
      return element.textContent;
    });
  }

  it("counts in proportion to the time", () => {
    animateCount(element, 5, " of 5");
    expect(watch(6, 608)).toEqual(["1 of 5", "2 of 5", "3 of 5", "4 of 5", "5 of 5", "5 of 5"]);
    expect(element.animationFrameID).toBeUndefined();
  });

  it("never skips numbers, and shows the target when the time is up", () => {
    element.textContent = "1,234 done";
    animateCount(element, 9999);
    expect(watch(3, 16)).toEqual(["1,235", "1,236", "1,237"]);
    animateCount(element, 1235);
    expect(watch(2, 1600)).toEqual(["1,236", "1,235"]);
    animateCount(element, 20_000, "", 0);
    expect(element.textContent).toBe("20,000");
    animateCount(element, 0);
    expect(watch(1, 3100)).toEqual(["0"]);
  });
});
