/** Keeps the page where it is while an account is on its way to or from encryption, and tells other windows of changes. */
import { localStorageArea } from "../../core/storage/index.ts";
import { registerUnsaved } from "../../server/state/index.ts";

const MARKER = "dovenix_security_marker";

let block: AbortController | undefined;

/** Refuses every change of the route, until `allowRouteChanges`. */
export function blockRouteChangesWhileEncrypting(): void {
  if (block) return;
  block = new AbortController();
  const { signal } = block;
  window.addEventListener("dovenix-before-route-change", (event) => event.preventDefault(), { signal });
  // Whose sign-in has ended must get to another one: the account's next start goes on.
  registerUnsaved({ count: () => 0, save: async () => {}, keep: allowRouteChanges, drop() {} }, signal);
}

export function allowRouteChanges(): void {
  block?.abort();
  block = undefined;
}

/** Tells the application's other windows that an account's encryption has changed. */
export function writeSecurityMarker(accountHash: string): void {
  if (!accountHash) return;
  const marker = { hash: accountHash, time: Date.now(), nonce: Math.random() };
  localStorageArea.set(MARKER, JSON.stringify(marker)).catch((error) => {
    console.warn("Other windows couldn't be told of the account's encryption.", error);
  });
}

/** Hears from other windows that an account's encryption has changed. */
export function onSecurityMarker(hear: (accountHash: string) => unknown, signal: AbortSignal): void {
  const listen = ({ key, newValue }: StorageEvent) => {
    if (key === MARKER && newValue) hear(JSON.parse(newValue).hash);
  };
  window.addEventListener("storage", listen, { signal });
}
