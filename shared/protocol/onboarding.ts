/**
 * The onboarding of an account, and occasional questions and hints. Answers that are settings are declared in
 * `settings.ts`.
 */
import { type Answer, answers } from "./answer.ts";
import { integerUpTo, oneOf, onOff, optional, text } from "./fields.ts";
import { reads, writes } from "./procedure.ts";
import { SETTINGS, type Setting, type SettingName } from "./settings.ts";

/** A new feature */
export interface NewFeature {
  title: string;
  text: string;
  /** The address of a short video, if there is one */
  video?: string;
  /** The address of further information */
  learn_more?: string;
  /** "2026-12-12 10:00" in UTC */
  created: string;
}

/** The keys under which the account stores the latest feature that the user was told about, with `app_data_set` */
export const SEEN_FEATURES = { app_key: "new_features", data_key: "seen" } as const;

/** Whether the user was asked for feedback about the application, and when to ask again */
export interface FeedbackPromptRecord {
  /** How often the question was postponed */
  step?: number;
  /** The start of the current delay, as Unix time in seconds */
  time?: number;
  /** The user has answered */
  done?: number;
  /** The user doesn't want to answer */
  declined?: number;
}

/** The number of times that the question is postponed, with increasing delays */
export const FEEDBACK_STEPS = 5;

export type ProgressKey = Extract<SettingName, `onboarding_${string}`>;

const progressKeys = Object.entries<Setting>(SETTINGS).flatMap(([name, { isStep }]) =>
  isStep && name.startsWith("onboarding_") ? [name as ProgressKey] : [],
);

const owner = ["owner"] as const;
/** The review site that was offered */
const engaged = optional(text(50));

export const onboarding = {
  /** Whether the onboarding is done, possibly in another window */
  onboarding_status: reads(owner, {}, answers<Answer & { success: "true"; onboarded: boolean }>()),
  /** Saves a choice from the onboarding. `value` is validated like the setting itself. */
  onboarding_progress: writes(owner, { key: oneOf(progressKeys), value: text(20) }),
  /** Returns a bookmark file with examples. Its names may be translation markers. */
  starting_choices_sample: reads(owner, {}, answers<Answer & { success: "true"; file: string }>()),

  send_feedback: writes(owner, { stars: integerUpTo(5), reason: text(5000) }),
  /** The user has opened a review site. */
  send_feedback_review: writes(owner, { engaged }),
  /** Postpones the question, or ends it after an answer. `dismissal_count` is how often it was postponed before. */
  send_feedback_not_now: writes(owner, { dismissal_count: integerUpTo(FEEDBACK_STEPS), engaged }),
  /** Restarts the last delay. */
  send_feedback_restart: writes(owner, {}),

  extension_recommendation: writes(owner, { answer: oneOf(["accept", "decline"]) }),
  never_show_new_features: writes(owner, { on: onOff }),
};
