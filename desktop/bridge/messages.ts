/**
 * How the bridge script communicates with the main process: requests, notices, and messages for the page's callbacks.
 */
import { ipcRenderer } from "electron";
import {
  channelOf,
  type DovenixDesktop,
  type MessageName,
  type News,
  type SubscriptionName,
  type Unsubscribe,
} from "../../shared/desktop/index.ts";

type Members = Required<DovenixDesktop>;
type Listener = (...news: unknown[]) => void;

/** Sends a request to the main process and returns its answer. */
export function ask(name: MessageName, ...sent: unknown[]): Promise<unknown> {
  return ipcRenderer.invoke(channelOf(name), ...sent);
}

/** Sends a notice to the main process, which doesn't answer. */
export function tell(name: MessageName, ...sent: unknown[]): void {
  ipcRenderer.send(channelOf(name), ...sent);
}

/** Returns a bridge member that sends its arguments unchanged and returns the answer of the main process. */
export function request<Name extends keyof Members>(name: Name): Members[Name] {
  return ((...sent: unknown[]) => ask(name, ...sent)) as Members[Name];
}

/** Returns a bridge member that sends its arguments unchanged. */
export function notice<Name extends keyof Members>(name: Name): Members[Name] {
  return ((...sent: unknown[]) => tell(name, ...sent)) as Members[Name];
}

const listeners = new Map<MessageName, Set<{ listener: Listener }>>();

/** Calls the listeners as if the main process had sent this message. */
export function deliver(name: MessageName, ...news: unknown[]): void {
  for (const { listener } of [...(listeners.get(name) ?? [])]) {
    // An error in one callback must not affect the others.
    try {
      listener(...news);
    } catch (error) {
      console.error(`A callback of ${name} failed.`, error);
    }
  }
}

/**
 * Not part of `listen`, because the closure would otherwise keep the first listener, and everything in the page that it
 * refers to, in memory forever.
 */
function receive(name: MessageName): void {
  ipcRenderer.on(channelOf(name), (_event, ...news: unknown[]) => deliver(name, ...news));
}

/** Calls the listener for every message with this name. Listeners are called in the order in which they were added. */
export function listen(name: MessageName, listener: Listener): Unsubscribe {
  let all = listeners.get(name);
  if (!all) {
    all = new Set();
    listeners.set(name, all);
    receive(name);
  }
  const entry = { listener };
  all.add(entry);
  return () => void all.delete(entry);
}

/** Returns a bridge member that passes messages to the page's callback. */
export function subscription<Name extends SubscriptionName>(
  name: Name,
): (callback: (...news: News<Name>) => void) => Unsubscribe {
  return (callback) => (typeof callback === "function" ? listen(name, callback as Listener) : () => {});
}

/**
 * Returns the same for a state: the callback is also immediately called with the latest one. `read` corrects what was
 * sent.
 */
export function stateSubscription<Name extends SubscriptionName>(
  name: Name,
  start: News<Name>,
  read: (...sent: unknown[]) => News<Name> = (...sent) => sent as News<Name>,
): (callback: (...news: News<Name>) => void) => Unsubscribe {
  let latest = start;
  listen(name, (...sent) => {
    latest = read(...sent);
  });
  return (callback) => {
    if (typeof callback !== "function") return () => {};
    const end = listen(name, () => callback(...latest));
    callback(...latest);
    return end;
  };
}
