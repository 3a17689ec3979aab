/**
 * Reminders for bookmarks. When one is due, every window of the account shows an alert. `worker/` shows notifications
 * in browsers while no page is open.
 */
export { createBookmarkAnchor } from "./bookmark-link-label.ts";
export { followReminders, loadReminderDialog, startReminders } from "./feature.ts";
export { reminderService } from "./reminder-service.ts";
