/**
 * Allows the server to notify this browser of reminders while no page is open. The desktop application shows
 * notifications itself.
 */
import { callProcedure } from "../server/requests/index.ts";
import { account } from "../server/state/index.ts";

const WORKER = "/sw_cached.js";

/** The public key of the server that sends push messages. Builds without one can't subscribe. */
const serverKey = (import.meta.env["DOVENIX_PUSH_KEY"] as string | undefined) ?? "";

let isRegistered = false;

/**
 * Registers the service worker that shows notifications in ordinary browsers. If that fails, there are no
 * notifications.
 */
export async function registerReminderWorker(): Promise<void> {
  if (isRegistered || globalThis.dovenixDesktop || !("serviceWorker" in navigator)) return;
  isRegistered = true;
  try {
    await navigator.serviceWorker.register(WORKER);
  } catch (error) {
    isRegistered = false;
    console.warn("This browser can't show reminders while Dovenix is closed.", error);
  }
}

function bytesOf(base64Url: string): Uint8Array<ArrayBuffer> {
  const base64 = base64Url.replace(/-/g, "+").replace(/_/g, "/");
  const padded = base64.padEnd(Math.ceil(base64.length / 4) * 4, "=");
  return Uint8Array.from(atob(padded), (character) => character.charCodeAt(0));
}

/** Subscribes to push messages. Resolves with the subscription's id, or null if that isn't possible. */
export async function subscribeToPush(): Promise<number | null> {
  if (!isRegistered) return null;
  const { pushManager } = await navigator.serviceWorker.ready;
  let subscription = await pushManager.getSubscription();
  if (!subscription) {
    if (!serverKey) {
      console.warn("This build has no key for push messages, so reminders only appear while a page is open.");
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

/** The page doesn't store an id. */
export function getPushSubscriptionId(): null {
  return null;
}

/** The browser asks the user itself when subscribing. */
export function requestNotificationPermission(): NotificationPermission {
  return "default";
}

/**
 * The page has nothing to reset: the subscription belongs to the browser, and the server ends it when the user signs
 * out.
 */
export function resetPushSubscription(): void {}
