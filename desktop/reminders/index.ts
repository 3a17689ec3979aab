/** Reminders while no page is visible */
export { registerReminderNotifications } from "./reminder-notifications.ts";
