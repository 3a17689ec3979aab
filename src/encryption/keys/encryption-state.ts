/**
 * Prevents leaving the page while an account is being encrypted or decrypted, and notifies other windows of changes.
 */
import { localStorageArea } from "../../core/storage/index.ts";
import { registerUnsaved } from "../../server/state/index.ts";

const MARKER = "dovenix_security_marker";

let block: AbortController | undefined;

/** Prevents all changes of the route until `allowRouteChanges` is called. */
export function blockRouteChangesWhileEncrypting(): void {
  if (block) return;
  block = new AbortController();
  const { signal } = block;
  window.addEventListener("dovenix-before-route-change", (event) => event.preventDefault(), { signal });
  // If the session has expired, the user must be able to sign in again. The conversion continues the next time the
  // account opens.
  registerUnsaved({ count: () => 0, save: async () => {}, keep: allowRouteChanges, drop() {} }, signal);
}

export function allowRouteChanges(): void {
  block?.abort();
  block = undefined;
}

/** Notifies the application's other windows that an account's encryption has changed. */
export function writeSecurityMarker(accountHash: string): void {
  if (!accountHash) return;
  const marker = { hash: accountHash, time: Date.now(), nonce: Math.random() };
  localStorageArea.set(MARKER, JSON.stringify(marker)).catch((error) => {
    console.warn("Other windows could not be notified of the account's encryption.", error);
  });
}

/** Calls back when another window has changed an account's encryption. */
export function onSecurityMarker(notify: (accountHash: string) => unknown, signal: AbortSignal): void {
  const listen = ({ key, newValue }: StorageEvent) => {
    if (key === MARKER && newValue) notify(JSON.parse(newValue).hash);
  };
  window.addEventListener("storage", listen, { signal });
}
