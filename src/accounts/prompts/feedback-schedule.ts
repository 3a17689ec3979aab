/** When somebody who didn't want to say how they like the application is asked again: later each time. */
import { FEEDBACK_STEPS, type FeedbackPromptRecord } from "../../../shared/protocol/index.ts";

const DAY = 24 * 60 * 60;
/** In days, by how often they have put it off. */
const WAITS = [0, 21, 63, 244, 400, 700];

/** How often somebody has put it off. */
export function feedbackPromptStep({ step, time }: FeedbackPromptRecord = {}): number {
  return step === undefined ? (time === undefined ? 0 : 1) : Number(step);
}

/** Whether the longest wait has begun. */
export function isFeedbackPromptComplete(record: FeedbackPromptRecord): boolean {
  return feedbackPromptStep(record) === FEEDBACK_STEPS;
}

/** Whether it is time to ask. `now` is a Unix time in seconds. */
export function isFeedbackPromptDue(record: FeedbackPromptRecord = {}, now = Date.now() / 1000): boolean {
  if (record.done || record.declined) return false;
  const step = feedbackPromptStep(record);
  const wait = WAITS[step];
  return wait !== undefined && (step === 0 || Number(record.time) + wait * DAY <= now);
}
