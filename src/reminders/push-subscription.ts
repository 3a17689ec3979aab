/** Lets the server tell this browser of reminders while no page is open. The desktop application tells people by itself. */
import { callProcedure } from "../server/requests/index.ts";
import { account } from "../server/state/index.ts";

const WORKER = "/sw_cached.js";

/** Whose pushes the browser takes: the public key of the server that sends them. Builds without one take none. */
const serverKey = (import.meta.env["DOVENIX_PUSH_KEY"] as string | undefined) ?? "";

let isRegistered = false;

/** Ordinary browsers get the worker that shows notifications. One that refuses it goes without. */
export async function registerReminderWorker(): Promise<void> {
  if (isRegistered || globalThis.dovenixDesktop || !("serviceWorker" in navigator)) return;
  isRegistered = true;
  try {
    await navigator.serviceWorker.register(WORKER);
  } catch (error) {
    isRegistered = false;
    console.warn("This browser shows no reminders while Dovenix is closed.", error);
  }
}

function bytesOf(base64Url: string): Uint8Array<ArrayBuffer> {
  const base64 = base64Url.replace(/-/g, "+").replace(/_/g, "/");
  const padded = base64.padEnd(Math.ceil(base64.length / 4) * 4, "=");
  return Uint8Array.from(atob(padded), (character) => character.charCodeAt(0));
}

/** Has the server tell this browser, and answers the subscription's id; null where that can't be. */
export async function subscribeToPush(): Promise<number | null> {
  if (!isRegistered) return null;
  const { pushManager } = await navigator.serviceWorker.ready;
  let subscription = await pushManager.getSubscription();
  if (!subscription) {
    if (!serverKey) {
      console.warn("This build has no key for push messages: reminders show while a page is open.");
      return null;
    }
    subscription = await pushManager.subscribe({ userVisibleOnly: true, applicationServerKey: bytesOf(serverKey) });
  }
  const { endpoint, keys } = subscription.toJSON();
  const { auth, p256dh } = keys ?? {};
  if (!endpoint || !p256dh || !auth) return null;
  const post = { endpoint, p256dh, auth, sync: () => account.sync };
  const { subscription_id } = await callProcedure("save_push_subscription", post, { ofAccount: true });
  return subscription_id ?? null;
}

/** None is kept in the page. */
export function getPushSubscriptionId(): null {
  return null;
}

/** The browser itself asks people, when it is to subscribe. */
export function requestNotificationPermission(): NotificationPermission {
  return "default";
}

/** Nothing of a subscription is kept in the page: the browser has it, and the server ends it with the sign-in. */
export function resetPushSubscription(): void {}
