/**
 * The application is hidden most of the day, and the alerts of its pages with it. So pages tell of each alert, and the system says so
 * once, however many windows ask. A click leads to a window in which the alert is.
 */
import { type BrowserWindow, ipcMain, Notification } from "electron";
import { channelOf, type ShownReminder } from "../../shared/desktop/index.ts";
import { tDesktop } from "../core/index.ts";
import { showLaunchWindow } from "../links/index.ts";
import { showMainWindow } from "../overlay/index.ts";
import { managerFromEvent } from "../pages/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { showWindowedMainWindow } from "../windows/index.ts";

/** The system cuts longer ones anyway. */
const TITLE_LENGTH = 200;

/** Alerts that people were told of. */
const told = new Set<string>();
/** Held until they are answered: the platform forgets the clicks of those that nobody holds. */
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

function tellOf({ key, title }: ShownReminder, window: BrowserWindow): void {
  if (told.has(key) || isAnyManagerInFront() || !Notification.isSupported()) return;
  told.add(key);
  const notification = new Notification({
    title: tDesktop("[[Bookmark Reminder =8olwbh]]"),
    body: title
      ? `${tDesktop("[[Reminder: =e3t9ug]]")} ${title.slice(0, TITLE_LENGTH)}`
      : tDesktop("[[You have a bookmark reminder =6e1so1]]"),
  });
  open.add(notification);
  notification.on("close", () => open.delete(notification));
  notification.on("click", () => {
    open.delete(notification);
    showWindow(window);
  });
  notification.show();
}

/** Hears of the alerts of all managers. */
export function registerReminderNotifications(): void {
  ipcMain.on(channelOf("showReminder"), (event, reminder: Partial<ShownReminder> | undefined) => {
    const window = managerFromEvent(event);
    const { key, title } = reminder ?? {};
    if (window && typeof key === "string" && typeof title === "string") tellOf({ key, title }, window);
  });
}
