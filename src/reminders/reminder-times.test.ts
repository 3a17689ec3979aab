import { describe, expect, it } from "vitest";
import { leadTimeText, overdueText, snoozeMoment } from "./alert-texts.ts";
import { buildCalendarWeeks, parseDateStr } from "./calendar-weeks.ts";
import { applyDelta, presetMoment, splitMoment } from "./reminder-moments.ts";
import { parseReminderDateInput, parseReminderTimeInput, showDate, showTime } from "./typed-times.ts";

describe("typed dates and times", () => {
  it.each([
    ["6/5/2026", "en", "2026-06-05"],
    ["12-25-2026", "en", "2026-12-25"],
    ["2026-12-25", "de", "2026-12-25"],
    ["March 5, 2026", "en", "2026-03-05"],
    ["5.6.2026", "de", "2026-06-05"],
    ["05/06/2026", "fr", "2026-06-05"],
    ["5/6/2026", "es", "2026-06-05"],
    ["5.13.2026", "de", undefined],
    ["13/45/2026", "en", undefined],
    ["2/30/2026", "en", undefined],
    ["6.5.", "de", undefined],
    ["", "en", undefined],
  ])("parses the date %s in %s", (text, language, date) => {
    expect(parseReminderDateInput(text, language)).toBe(date);
    if (date) expect(parseReminderDateInput(showDate(date, language), language)).toBe(date);
  });

  it.each([
    ["1:05 pm", "13:05:00"],
    ["12 am", "00:00:00"],
    ["13:30 PM", "13:30:00"],
    ["9:07:08", "09:07:08"],
    ["24:00", undefined],
    ["9", undefined],
  ])("parses the time %s", (text, time) => {
    expect(parseReminderTimeInput(text)).toBe(time);
    if (time) expect(showTime(time, "de")).toBe(time.slice(0, 5));
  });

  it("are formatted for the language", () => {
    const shown = ["en", "de", "fr"].map((language) => [
      showDate("2026-06-05", language),
      showTime("00:07:00", language),
    ]);
    expect(shown).toEqual([
      ["6/5/2026", "12:07 AM"],
      ["5.6.2026", "00:07"],
      ["05/06/2026", "00:07"],
    ]);
  });
});

it("calculates the moments of the buttons", () => {
  const [sunday, monday] = [new Date(2026, 0, 4, 23, 30), new Date(2026, 0, 5, 8)];
  expect(presetMoment("next-week", sunday)).toEqual(new Date(2026, 0, 5, 9));
  expect(presetMoment("next-week", monday)).toEqual(new Date(2026, 0, 12, 9));
  expect(snoozeMoment("tomorrow-am", sunday)).toEqual(new Date(2026, 0, 5, 9));
  expect(snoozeMoment(5, sunday)).toEqual(new Date(2026, 0, 4, 23, 35));
  const steps = ["+1m", "-1w", "+1h", "-5min", "tomorrow"].map((delta) =>
    splitMoment(applyDelta(new Date(2026, 0, 31, 23, 30), delta, monday)),
  );
  expect(steps.map(({ date, time }) => `${date} ${time}`)).toEqual([
    "2026-03-03 23:30:00",
    "2026-01-24 23:30:00",
    "2026-02-01 00:30:00",
    "2026-01-31 23:25:00",
    "2026-01-06 23:30:00",
  ]);
});

it("arranges a month in weeks starting on Sunday", () => {
  const days = buildCalendarWeeks(2026, 1, "2026-02-03", new Date(2026, 1, 2)).flat();
  expect([days.length, days[0]?.dateStr, days[41]?.dateStr]).toEqual([42, "2026-02-01", "2026-03-14"]);
  expect([days.findIndex(({ isToday }) => isToday), days.findIndex(({ isSelected }) => isSelected)]).toEqual([1, 2]);
  expect(parseDateStr("2026-02-30")).toBeNull();
});

it("describes how long ago something was set, and since when it is due", () => {
  const texts = [54, 90, 3599, 3660, 7199, 183_600].map(leadTimeText);
  expect(texts).toEqual(["54 seconds", "2 minutes", "59 minutes", "1 hour 1 min", "1 hour 59 min", "2 days 3 hr"]);
  expect([59, 725, 3725, 90_000].map(overdueText)).toEqual(["59s", "12m", "1h 2m", "1d 1h"]);
});
