/*
 * Checks from which day a feedback record counts as due, with a fixed current time so that the
 * clock doesn't matter.
 */
import { expect, it } from "vitest";
import type { FeedbackPromptRecord } from "../../../shared/protocol/index.ts";
import { isFeedbackPromptDue } from "./feedback-schedule.ts";

const DAY = 86_400;
const NOW = 2_000_000_000;

/** After how many days the user is asked again */
it.each<[FeedbackPromptRecord, number | undefined]>([
  [{}, 0],
  [{ time: NOW }, 21],
  [{ step: 1, time: NOW }, 21],
  [{ step: 2, time: NOW }, 63],
  [{ step: 5, time: NOW }, 700],
  [{ step: 6, time: NOW }, undefined],
  [{ step: 1.5, time: NOW }, undefined],
  [{ step: -1, time: NOW }, undefined],
  [{ step: 1, time: NOW, done: 1 }, undefined],
  [{ step: 1, time: NOW, declined: 1 }, undefined],
])("%j is due after %s days", (record, days) => {
  const isDue = (after: number) => isFeedbackPromptDue(record, NOW + after * DAY);
  // Records that are never due are tried after 10,000 days, far beyond the longest wait of 700.
  expect(isDue(days ?? 10_000)).toBe(days !== undefined);
  // Just under the limit, 20.99 days for 21, it must not be due yet. Zero days has no earlier
  // moment to check.
  if (days) expect(isDue(days - 0.01)).toBe(false);
});
