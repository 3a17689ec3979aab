/** Reminders, and the notes in them */
export { reminderTexts } from "./reminder-notes.ts";
export { reminderProcedures } from "./reminders.ts";
