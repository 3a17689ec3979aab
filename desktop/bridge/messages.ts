/** How the bridge script reaches the main process: requests, notices, and news for the callbacks of the page. */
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

/** Asks the main process. */
export function ask(name: MessageName, ...sent: unknown[]): Promise<unknown> {
  return ipcRenderer.invoke(channelOf(name), ...sent);
}

/** Tells the main process something that it doesn't answer. */
export function tell(name: MessageName, ...sent: unknown[]): void {
  ipcRenderer.send(channelOf(name), ...sent);
}

/** A bridge member that sends its arguments as they are and answers what the main process answers. */
export function request<Name extends keyof Members>(name: Name): Members[Name] {
  return ((...sent: unknown[]) => ask(name, ...sent)) as Members[Name];
}

/** A bridge member that sends its arguments as they are. */
export function notice<Name extends keyof Members>(name: Name): Members[Name] {
  return ((...sent: unknown[]) => tell(name, ...sent)) as Members[Name];
}

const listeners = new Map<MessageName, Set<{ listener: Listener }>>();

/** Hands news to its listeners as if the main process had sent it. */
export function deliver(name: MessageName, ...news: unknown[]): void {
  for (const { listener } of [...(listeners.get(name) ?? [])]) {
    // One callback of the page that fails must not keep the news from the others.
    try {
      listener(...news);
    } catch (error) {
      console.error(`A callback of ${name} failed.`, error);
    }
  }
}

/** Stands by itself: within `listen` it would hold the first listener, and all that the page keeps with it, for good. */
function receive(name: MessageName): void {
  ipcRenderer.on(channelOf(name), (_event, ...news: unknown[]) => deliver(name, ...news));
}

/** Calls the listener with every message of that name; listeners are called in the order in which they came. */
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

/** A bridge member that hands news to the page's callback. */
export function subscription<Name extends SubscriptionName>(
  name: Name,
): (callback: (...news: News<Name>) => void) => Unsubscribe {
  return (callback) => (typeof callback === "function" ? listen(name, callback as Listener) : () => {});
}

/** The same for a state: the callback also gets the latest one at once. `read` cleans up what was sent. */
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
