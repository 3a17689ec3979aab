/** Small system services that Chromium doesn't provide. Tests send their events. */
import { EventEmitter } from "node:events";
import { record } from "./records.ts";

type NoticeHandler = (name: string, info: Record<string, unknown>, object: string) => void;

class SystemPreferences {
  readonly #subscriptions = new Map<number, { name: string; handler: NoticeHandler }>();
  #lastId = 0;
  #trusted = false;

  /** Subscribes to notifications of the macOS workspace, which only tests send. */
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

/** Electron's own updater, which the update engine uses on macOS. */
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
