/**
 * Shows notifications for reminders, because the application and its alerts are hidden most of the time. Pages report
 * every alert, and only one notification is shown even if several windows report the same. Clicking it opens a window
 * that shows the alert.
 */
import { type BrowserWindow, ipcMain, Notification } from "electron";
import { channelOf, type ShownReminder } from "../../shared/desktop/index.ts";
import { tDesktop } from "../core/index.ts";
import { showLaunchWindow } from "../links/index.ts";
import { showMainWindow } from "../overlay/index.ts";
import { managerFromEvent } from "../pages/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { showWindowedMainWindow } from "../windows/index.ts";

/** The system shortens longer titles anyway. */
const TITLE_LENGTH = 200;

/** Alerts for which there already was a notification */
const shown = new Set<string>();
/** Kept until they are answered, because Electron doesn't report clicks on notifications that were garbage-collected */
const open = new Set<Notification>();

function isAnyManagerInFront(): boolean {
  return [state.mainWindow, state.windowedWindow].some(
    (window) => isWindowAvailable(window) && window.isVisible() && window.isFocused(),
  );
}

function showWindow(window: BrowserWindow): void {
  if (isWindowAvailable(window) && window === state.mainWindow) showMainWindow();
  else if (isWindowAvailable(window) && window === state.windowedWindow) showWindowedMainWindow();
  else showLaunchWindow();
}

function showNotification({ key, title }: ShownReminder, window: BrowserWindow): void {
  if (shown.has(key) || isAnyManagerInFront() || !Notification.isSupported()) return;
  shown.add(key);
  const notification = new Notification({
    title: tDesktop("[[Bookmark Reminder =8olwbh]]"),
    body: title
      ? `${tDesktop("[[Reminder: =e3t9ug]]")} ${title.slice(0, TITLE_LENGTH)}`
      : tDesktop("[[You have a bookmark reminder =6e1so1]]"),
  });
  open.add(notification);
  notification.on("close", ({ reason }) => {
    // Windows keeps it in the notification center in this case, where it can still be clicked.
    if (reason !== "timedOut") open.delete(notification);
  });
  notification.on("click", () => {
    open.delete(notification);
    showWindow(window);
  });
  notification.show();
}

/** Listens to the alerts of all managers. */
export function registerReminderNotifications(): void {
  ipcMain.on(channelOf("showReminder"), (event, reminder: Partial<ShownReminder> | undefined) => {
    const window = managerFromEvent(event);
    const { key, title } = reminder ?? {};
    if (window && typeof key === "string" && typeof title === "string") showNotification({ key, title }, window);
  });
}
