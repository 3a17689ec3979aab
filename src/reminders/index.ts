/**
 * Reminders of bookmarks: when they are due, an alert shows, in every window of the account and wherever its browser is told.
 * `worker/` tells ordinary browsers while no page is open.
 */
export { BookmarkLinkLabel, type BookmarkLinkLabelOptions, createBookmarkAnchor } from "./bookmark-link-label.ts";
export { followReminders, loadReminderDialog, startReminders } from "./feature.ts";
export { reminderService } from "./reminder-service.ts";
