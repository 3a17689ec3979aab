/**
 * The session token of the device, which the desktop application keeps in protected storage. Requests read and renew
 * it; sign-in pages store a new one. Browsers have none, because the server uses a cookie there. The exception is a
 * frame on another site, where browsers don't store our cookies: such a page keeps its token in memory.
 */
import type { ProtectedStoreBridge } from "../../../shared/desktop/index.ts";
import { isForeignFrame } from "../../core/preferences/index.ts";
import { reportFailure } from "./request-services.ts";

const NAME = "dovenix_native_session";

/**
 * For this long, in milliseconds, a token is used without reading the storage again. Another window may have renewed
 * it, and the server accepts a replaced token for at most a minute; a request may wait this long again before it is
 * sent.
 */
export const SESSION_TRUSTED_FOR = 20_000;

interface HeldToken {
  token: string;
  readAt: number;
  /** False until the token is stored. Until then the copy in memory is the only one, and is used however old it is. */
  stored: boolean;
}

let held: HeldToken | undefined;
let reading: Promise<string> | undefined;

/** The protected storage, if there is one. In some windows, the bridge doesn't include it. */
function protectedStore(): ProtectedStoreBridge | undefined {
  const bridge = globalThis.dovenixDesktop;
  return typeof bridge?.getProtectedValue === "function" ? bridge : undefined;
}

function isFresh({ stored, readAt }: HeldToken): boolean {
  const age = Date.now() - readAt;
  // If the clock was set back, the age is unknown.
  return !stored || (age >= 0 && age < SESSION_TRUSTED_FOR);
}

/** Reads the storage. A plain token of an older version is moved there from the local storage. */
async function load(store: ProtectedStoreBridge): Promise<string> {
  const before = held;
  const readAt = Date.now();
  let token = before?.token ?? "";
  try {
    token = (await store.getProtectedValue(NAME)) ?? "";
    const plain = localStorage.getItem(NAME);
    if (plain !== null) {
      if (plain && !token && held === before) {
        token = plain;
        await store.setProtectedValue(NAME, plain);
      }
      localStorage.removeItem(NAME);
    }
  } catch (error) {
    reportFailure("The session could not be read:", error);
  }
  // An answer may have brought a newer token in the meantime.
  if (held === before) held = { token, readAt, stored: true };
  return held?.token ?? "";
}

export const SessionStore = {
  /** Whether this page can store a session token */
  isAvailable(): boolean {
    return protectedStore() !== undefined || isForeignFrame();
  },

  /** Whether the server can't recognize this browser, because the user has blocked all cookies */
  isBlocked(): boolean {
    return !SessionStore.isAvailable() && !navigator.cookieEnabled;
  },

  /** Returns the session token, or "" if there is none. */
  async read(): Promise<string> {
    if (held && isFresh(held)) return held.token;
    const store = protectedStore();
    if (!store) return held?.token ?? "";
    reading ??= load(store).finally(() => {
      reading = undefined;
    });
    return reading;
  },

  /** Another window may already have a newer token, so the next request reads the storage again. */
  doubt(): void {
    if (held) held.readAt = Number.NEGATIVE_INFINITY;
  },

  /** Stores a new session token. Requests use it immediately, even if storing fails. */
  async write(token: string): Promise<void> {
    const store = protectedStore();
    if (!store && isForeignFrame()) held = { token, readAt: Date.now(), stored: true };
    if (!store || (held?.stored && held.token === token)) return;
    const renewed: HeldToken = { token, readAt: Date.now(), stored: false };
    held = renewed;
    try {
      await store.setProtectedValue(NAME, token);
      renewed.stored = true;
    } catch (error) {
      reportFailure("The session could not be stored:", error);
    }
  },
};
