/** What others may use of `local-server/reminders/`. */
export { reminderTexts } from "./reminder-notes.ts";
export { reminderProcedures } from "./reminders.ts";
