/** The onboarding of an account, and the user's answers to later questions */
import {
  FEEDBACK_STEPS,
  type FeedbackPromptRecord,
  type ProgressKey,
  SETTINGS,
  type SettingValue,
} from "../../shared/protocol/index.ts";
import { type Handlers, readField } from "../call/index.ts";
import { readSetting, readSettings, saveSetting } from "../settings/index.ts";
import { type Change, write } from "../write/index.ts";
import { SAMPLE_BOOKMARKS } from "./sample-bookmarks.ts";

/** Stores the user's reaction to the question. No window displays it, so none is notified. */
function noteFeedback({ account, database, now }: Change, record: FeedbackPromptRecord): void {
  for (const [name, value] of Object.entries(record)) {
    database.run(
      `INSERT INTO setting (account, category, name, value, modified) VALUES (?, 'onboard', ?, ?, ?)
       ON CONFLICT DO UPDATE SET value = excluded.value, modified = excluded.modified`,
      account.id,
      name,
      JSON.stringify(value),
      now,
    );
  }
}

const seconds = (milliseconds: number) => Math.floor(milliseconds / 1000);

export const onboardingProcedures = {
  onboarding_status: (_fields, { account, database }) => ({
    success: "true",
    onboarded: readSetting(database, account.id, "onboarded") === 1,
  }),

  onboarding_progress({ key, value }, call) {
    const choice = readField(value, SETTINGS[key].value) as SettingValue<ProgressKey>;
    return write(call, (change) => {
      saveSetting(change, key, choice);
      return {};
    });
  },

  starting_choices_sample: () => ({ success: "true", file: SAMPLE_BOOKMARKS }),

  send_feedback({ reason, stars }, call) {
    return write(call, (change) => {
      const { account, database, now } = change;
      database.run(
        "INSERT INTO feedback (account, stars, reason, at) VALUES (?, ?, ?, ?)",
        account.id,
        stars,
        reason,
        now,
      );
      noteFeedback(change, { done: 1, time: seconds(now) });
      return {};
    });
  },

  send_feedback_review({ engaged = "" }, call) {
    return write(call, ({ account, database }) => {
      database.run(
        "UPDATE feedback SET review = ? WHERE id = (SELECT max(id) FROM feedback WHERE account = ?)",
        engaged,
        account.id,
      );
      return {};
    });
  },

  send_feedback_not_now({ dismissal_count }, call) {
    return write(call, (change) => {
      const { done } = readSettings(change.database, change.account.id).onboard;
      const later = { step: Math.min(dismissal_count + 1, FEEDBACK_STEPS), time: seconds(change.now) };
      noteFeedback(change, done ? { declined: 1 } : later);
      return {};
    });
  },

  send_feedback_restart(_fields, call) {
    return write(call, (change) => {
      noteFeedback(change, { time: seconds(change.now) });
      return {};
    });
  },

  extension_recommendation({ answer }, call) {
    return write(call, (change) => {
      saveSetting(change, "extension_recommendation", answer);
      return {};
    });
  },

  never_show_new_features({ on }, call) {
    return write(call, (change) => {
      saveSetting(change, "never_show_new_features", on);
      return {};
    });
  },
} satisfies Partial<Handlers>;
