/**
 * The browser sign-in that is waiting for its approval. It survives reloading the page, but expires after five minutes.
 * Its secret is in the secure storage of the desktop application, or in the tab's own storage in a browser.
 */
import { sessionStorageArea } from "../../../core/storage/index.ts";

export const BROWSER_LOGIN_LIFE = 300_000;

const KEY = "dovenix_browser_login";

export interface PendingBrowserLogin {
  request: string;
  /** The secret that proves who has started the sign-in */
  verifier: string;
  /** In milliseconds */
  expires: number;
  /** The global shortcut of the desktop application, or "" */
  hotkey: string;
}

function parse(text: string | null): PendingBrowserLogin | undefined {
  try {
    const login = JSON.parse(text ?? "null") as Partial<PendingBrowserLogin> | null;
    const { expires, hotkey = "", request, verifier } = login ?? {};
    if (!request || !verifier || typeof expires !== "number") return undefined;
    return { request, verifier, expires, hotkey };
  } catch {
    return undefined;
  }
}

/** The stored sign-in, even if it has expired */
export async function readWaitingLogin(): Promise<PendingBrowserLogin | undefined> {
  const { dovenixDesktop } = globalThis;
  return parse(await (dovenixDesktop ? dovenixDesktop.getProtectedValue(KEY) : sessionStorageArea.get(KEY)));
}

/** Stores a sign-in, replacing an earlier one. */
export async function writeWaitingLogin(login: PendingBrowserLogin): Promise<void> {
  const { dovenixDesktop } = globalThis;
  const text = JSON.stringify(login);
  await (dovenixDesktop ? dovenixDesktop.setProtectedValue(KEY, text) : sessionStorageArea.set(KEY, text));
}

export async function removeWaitingLogin(): Promise<void> {
  const { dovenixDesktop } = globalThis;
  await (dovenixDesktop ? dovenixDesktop.removeProtectedValue(KEY) : sessionStorageArea.remove(KEY));
}
