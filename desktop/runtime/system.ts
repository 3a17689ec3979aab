/** Small services of the system that a plain Chromium has no part in. A test sends their events. */
import { EventEmitter } from "node:events";
import { record } from "./records.ts";

type NoticeHandler = (name: string, info: Record<string, unknown>, object: string) => void;

class SystemPreferences {
  readonly #subscriptions = new Map<number, { name: string; handler: NoticeHandler }>();
  #lastId = 0;
  #trusted = false;

  /** Notices of the macOS workspace; only a test sends them. */
  subscribeWorkspaceNotification(name: string, handler: NoticeHandler): number {
    this.#subscriptions.set(++this.#lastId, { name, handler });
    return this.#lastId;
  }

  unsubscribeWorkspaceNotification(id: number): void {
    this.#subscriptions.delete(id);
  }

  sendWorkspaceNotification(name: string, info: Record<string, unknown>): void {
    for (const entry of [...this.#subscriptions.values()]) if (entry.name === name) entry.handler(name, info, "");
  }

  isTrustedAccessibilityClient(prompt: boolean): boolean {
    record("systemPreferences.isTrustedAccessibilityClient", prompt);
    return this.#trusted;
  }
}

export const systemPreferences = new SystemPreferences();

/** The platform's own updater, which the update engine drives on macOS. */
class AutoUpdater extends EventEmitter {
  #feed = "";

  setFeedURL(options: { url: string }): void {
    this.#feed = options.url;
    record("autoUpdater.setFeedURL", options);
  }

  getFeedURL(): string {
    return this.#feed;
  }

  checkForUpdates(): void {
    record("autoUpdater.checkForUpdates");
  }

  quitAndInstall(): void {
    record("autoUpdater.quitAndInstall");
  }
}

export const autoUpdater = new AutoUpdater();
