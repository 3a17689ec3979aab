/** Reminders while nobody looks at the application. */
export { registerReminderNotifications } from "./reminder-notifications.ts";
