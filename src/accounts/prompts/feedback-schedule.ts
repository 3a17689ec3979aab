/** When to ask again if the user has postponed giving feedback: later each time */
import { FEEDBACK_STEPS, type FeedbackPromptRecord } from "../../../shared/protocol/index.ts";

const DAY = 24 * 60 * 60;
/** In days, by the number of postponements */
const WAITS = [0, 21, 63, 244, 400, 700];

/** How often the user has postponed the question */
export function feedbackPromptStep({ step, time }: FeedbackPromptRecord = {}): number {
  return step === undefined ? (time === undefined ? 0 : 1) : Number(step);
}

/** Whether the last and longest interval has started */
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
