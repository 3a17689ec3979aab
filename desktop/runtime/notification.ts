/** Notifications of the system. Tests can read and click them. Without a test, they are printed. */
import { createEvent, RuntimeEmitter } from "./events.ts";

export interface NotificationState {
  title: string;
  body: string;
}

const shown = new Set<Notification>();

export class Notification extends RuntimeEmitter {
  static isSupported = (): boolean => true;
  readonly title: string;
  readonly body: string;

  constructor({ body = "", title = "" }: Partial<NotificationState> = {}) {
    super("a notification", ["click", "close", "show"]);
    this.title = title;
    this.body = body;
  }

  show(): void {
    shown.add(this);
    if (!process.send) console.log(`[Chromium runtime] Notification: ${this.title}\n  ${this.body}`);
    this.emit("show", createEvent());
  }

  close(): void {
    if (shown.delete(this)) this.emit("close", createEvent());
  }
}

export function listNotifications(): NotificationState[] {
  return [...shown].map(({ body, title }) => ({ title, body }));
}

/** Clicks the latest notification, which also removes it. */
export function clickNotification(): void {
  const latest = [...shown].at(-1);
  if (!latest) throw new Error("There is no notification.");
  shown.delete(latest);
  latest.emit("click", createEvent());
}
