/**
 * The service worker for ordinary browsers. It shows notifications for reminders while none of our pages is open, and
 * opens their alert when clicked. The build puts it at the root, so that it serves all pages.
 */
import { getReminderNotificationText } from "./notification-texts.ts";

/** The part of the service worker API that is used here, which the types for pages don't contain */
interface WindowClient {
  readonly url: string;
  focus?(): Promise<unknown>;
  postMessage(message: unknown): void;
}
interface LongEvent extends Event {
  waitUntil(work: Promise<unknown>): void;
}
interface PushMessage extends LongEvent {
  readonly data: { json(): unknown } | null;
}
interface NotificationClick extends LongEvent {
  readonly notification: Notification;
}
interface WorkerEvents {
  install: LongEvent;
  activate: LongEvent;
  push: PushMessage;
  notificationclick: NotificationClick;
}
interface WorkerScope {
  readonly registration: ServiceWorkerRegistration;
  readonly clients: {
    claim(): Promise<void>;
    matchAll(options: { type: "window"; includeUncontrolled: boolean }): Promise<readonly WindowClient[]>;
    openWindow(url: string): Promise<unknown>;
  };
  skipWaiting(): Promise<void>;
  addEventListener<Name extends keyof WorkerEvents>(name: Name, listener: (event: WorkerEvents[Name]) => void): void;
}

interface ReminderPushPayload {
  type?: string;
  stack_id?: number | string;
  label?: string;
  deepLink?: string;
  notifyUrl?: string;
}

/** The target of a notification */
interface Target {
  deepLink: string | null;
  notifyUrl: string | null;
}

const worker = globalThis as unknown as WorkerScope;

/** Whether a window shows alerts itself */
function isReminderAppClient({ url }: WindowClient): boolean {
  try {
    return !/^\/recovery(?:\/|$)/.test(new URL(url).pathname);
  } catch {
    return false;
  }
}

async function appWindows(): Promise<readonly WindowClient[]> {
  const windows = await worker.clients.matchAll({ type: "window", includeUncontrolled: true });
  return windows.filter(isReminderAppClient);
}

function payloadOf({ data }: PushMessage): ReminderPushPayload {
  try {
    return (data?.json() ?? {}) as ReminderPushPayload;
  } catch (error) {
    console.warn("Could not parse push notification payload.", error);
    return {};
  }
}

async function notify({ deepLink, label, notifyUrl, stack_id, type }: ReminderPushPayload): Promise<void> {
  if (type !== "reminder" || (await appWindows()).length) return;
  const { fallback, prefix, title } = getReminderNotificationText();
  const target: Target = { deepLink: deepLink ?? null, notifyUrl: notifyUrl ?? null };
  const options: NotificationOptions & { renotify: boolean } = {
    body: label ? `${prefix} ${label}` : fallback,
    icon: "/favicon.ico",
    tag: `reminder-${stack_id || Date.now()}`,
    // Alerts the user again even if it replaces an earlier notification
    renotify: true,
    data: target,
  };
  await worker.registration.showNotification(title, options);
}

async function lead({ deepLink, notifyUrl }: Target): Promise<void> {
  const window = (await appWindows()).find(({ focus }) => focus);
  if (window) {
    if (notifyUrl || deepLink) window.postMessage({ type: "task-deeplink", url: deepLink, notifyUrl });
    await window.focus!();
    return;
  }
  const address = notifyUrl ?? deepLink;
  if (address) await worker.clients.openWindow(address);
}

worker.addEventListener("install", (event) => event.waitUntil(worker.skipWaiting()));
worker.addEventListener("activate", (event) => event.waitUntil(worker.clients.claim()));
worker.addEventListener("push", (event) => event.waitUntil(notify(payloadOf(event))));
worker.addEventListener("notificationclick", (event) => {
  const { notification } = event;
  notification.close();
  event.waitUntil(lead((notification.data ?? { deepLink: null, notifyUrl: null }) as Target));
});
