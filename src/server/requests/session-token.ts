/**
 * The device's session token, kept in the protected store of the desktop application. Requests read it and renew it;
 * sign-in pages write the one that they are given. In a browser there is none: there the server uses a cookie. Only in a frame
 * on somebody else's page browsers keep no cookie of ours: such a page has its token for as long as it is open.
 */
import type { ProtectedStoreBridge } from "../../../shared/desktop/index.ts";
import { isForeignFrame } from "../../core/preferences/index.ts";
import { reportFailure } from "./request-services.ts";

const NAME = "dovenix_native_session";

/**
 * How long a token counts as the latest without a look into the store, in milliseconds. Another window may have renewed
 * it, and the server takes a replaced one for a minute at most; a request can wait as long again before it is sent.
 */
export const SESSION_TRUSTED_FOR = 20_000;

interface HeldToken {
  token: string;
  readAt: number;
  /** False until the store has taken it: then the copy in memory is the only one, and counts however old it is. */
  stored: boolean;
}

let held: HeldToken | undefined;
let reading: Promise<string> | undefined;

/** The store, where there is one: the bridge of some windows comes without it. */
function protectedStore(): ProtectedStoreBridge | undefined {
  const bridge = globalThis.dovenixDesktop;
  return typeof bridge?.getProtectedValue === "function" ? bridge : undefined;
}

function isFresh({ stored, readAt }: HeldToken): boolean {
  const age = Date.now() - readAt;
  // A clock that was set back proves nothing about the age.
  return !stored || (age >= 0 && age < SESSION_TRUSTED_FOR);
}

/** Reads the store. A plain token that an older version left in the local storage moves there on the way. */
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
  // An answer may have brought a newer one in the meantime.
  if (held === before) held = { token, readAt, stored: true };
  return held?.token ?? "";
}

export const SessionStore = {
  /** Whether this page can keep a session token. */
  isAvailable(): boolean {
    return protectedStore() !== undefined || isForeignFrame();
  },

  /** The session token, or "" for none. */
  async read(): Promise<string> {
    if (held && isFresh(held)) return held.token;
    const store = protectedStore();
    if (!store) return held?.token ?? "";
    reading ??= load(store).finally(() => {
      reading = undefined;
    });
    return reading;
  },

  /** Another window may have a newer token already: the next request looks into the store. */
  doubt(): void {
    if (held) held.readAt = Number.NEGATIVE_INFINITY;
  },

  /** Takes a new session token; resolves when it is stored. Requests use it at once, even if storing fails. */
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
