/** An account's first steps, and what its people are asked or told now and then. Where that ends in a setting, `settings.ts` has its line. */
import { type Answer, answers } from "./answer.ts";
import { oneOf, onOff, optional, text, wholeUpTo } from "./fields.ts";
import { reads, writes } from "./procedure.ts";
import { SETTINGS, type Setting, type SettingName } from "./settings.ts";

/** One thing that is new, as its makers describe it. */
export interface NewFeature {
  title: string;
  text: string;
  /** Where its short film lies. Without one there is none to be seen. */
  video?: string;
  /** Where one can read more. */
  learn_more?: string;
  /** "2026-12-12 10:00", in UTC. */
  created: string;
}

/** Under these words the account keeps the newest one that it was told of, as `app_data_set` stores it. */
export const SEEN_FEATURES = { app_key: "new_features", data_key: "seen" } as const;

/** How things stand with asking somebody how they like the application. */
export interface FeedbackPromptRecord {
  /** So often it was put off. */
  step?: number;
  /** From here on the next wait counts, as Unix time in seconds. */
  time?: number;
  /** They have answered. */
  done?: number;
  /** They want to say nothing more about it. */
  declined?: number;
}

/** How often people are asked later and later. */
export const FEEDBACK_STEPS = 5;

export type ProgressKey = Extract<SettingName, `onboarding_${string}`>;

const progressKeys = Object.entries<Setting>(SETTINGS).flatMap(([name, { isStep }]) =>
  isStep && name.startsWith("onboarding_") ? [name as ProgressKey] : [],
);

const owner = ["owner"] as const;
/** The review site that was offered. */
const engaged = optional(text(50));

export const onboarding = {
  /** Whether the first steps are done, in another window perhaps. */
  onboarding_status: reads(owner, {}, answers<Answer & { success: "true"; onboarded: boolean }>()),
  /** Keeps one choice of the first steps. `value` is read as the setting's own line says. */
  onboarding_progress: writes(owner, { key: oneOf(progressKeys), value: text(20) }),
  /** A bookmark file to look around with. Its names may be translation markers. */
  starting_choices_sample: reads(owner, {}, answers<Answer & { success: "true"; file: string }>()),

  send_feedback: writes(owner, { stars: wholeUpTo(5), reason: text(5000) }),
  /** Somebody has gone on to a review site. */
  send_feedback_review: writes(owner, { engaged }),
  /** Asks again later, or never after an answer. `dismissal_count`: so often it was put off before. */
  send_feedback_not_now: writes(owner, { dismissal_count: wholeUpTo(FEEDBACK_STEPS), engaged }),
  /** The last wait begins anew. */
  send_feedback_restart: writes(owner, {}),

  extension_recommendation: writes(owner, { answer: oneOf(["accept", "decline"]) }),
  never_show_new_features: writes(owner, { on: onOff }),
};
