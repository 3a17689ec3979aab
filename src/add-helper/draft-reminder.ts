/** Sets and removes the reminder of a new bookmark. It belongs to the draft, and is saved with the bookmark. */
import { q } from "../core/q/index.ts";
import { currentLanguage, lang } from "../core/texts/index.ts";
import type { ActionHandler } from "../details/form/index.ts";
import { loadForButton, toggleSlidePanel } from "../details/panels/index.ts";
import type { FolderRecommendationDraft } from "../suggestions/index.ts";
import { addHelperHooks, type ReminderPanel } from "./add-helper-hooks.ts";
import type { NewBookmarkForm } from "./new-bookmark-form.ts";

/** Shared by all forms of the page */
let reminderPanel: ReminderPanel | undefined;

/** The action of the form's reminder button: sets a reminder, or removes the one that was set. */
export function reminderAction(form: NewBookmarkForm): ActionHandler {
  return async (_event, bar) => {
    const button = bar.button("reminder")!;
    const { reminder } = form.draft;
    const set = (chosen: FolderRecommendationDraft["reminder"]) => {
      if (!form.isCurrent) return;
      form.setReminder(chosen);
      bar.setReminderSelected(chosen !== null);
    };
    if (reminder) {
      const time = new Date(reminder.remindAt).toLocaleString(currentLanguage(), {
        dateStyle: "long",
        timeStyle: "short",
      });
      const title = lang("[[Cancel reminder =ahcrem]]");
      q("body").prompt(`${lang("[[Cancel reminder set for =1uw6eq]]")} ${time}?`, {
        title,
        zIndex: 1_000_002,
        buttons: [
          [lang("[[Keep =16jwkj]]"), null, "close", "cancel", "dark"],
          [title, () => set(null), "close", "submit"],
        ],
      });
      return;
    }
    reminderPanel ??= await loadForButton(button, addHelperHooks.loadReminderPanel!);
    if (!reminderPanel || !form.isCurrent) return;
    const onSet = ({ note = "", remind_at }: { remind_at: string; note?: string }) =>
      set({ remindAt: remind_at, note });
    await toggleSlidePanel(button, reminderPanel, [null, { deferred: true, onSet }, form.draft.title]);
    if (form.isCurrent) bar.setReminderSelected(form.draft.reminder !== null);
  };
}

export const isReminderPanelOpen = () => reminderPanel?.isOpen === true;

/** The reminder panel, if it is in this form */
const panelIn = ({ panel }: NewBookmarkForm) =>
  panel.root.contains(reminderPanel?.parentEl ?? null) ? reminderPanel : undefined;

/** Applies a time that was chosen but not confirmed yet. */
export function applyChosenReminder(form: NewBookmarkForm): void {
  panelIn(form)?.settle();
}

export function closeReminderPanel(form: NewBookmarkForm): void {
  const panel = panelIn(form);
  panel?.destroy();
  panel?.template?.remove();
}
