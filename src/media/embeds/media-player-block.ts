/** Whether another window of the application is playing, and what. Only one window at a time may play. */
import type { MediaOwnershipState } from "../../../shared/desktop/index.ts";

/** Without `source`, the main process hasn't reported yet what is playing. */
type Ownership = Pick<MediaOwnershipState, "blocked"> & Partial<MediaOwnershipState>;

const listeners = new Set<() => void>();
let known: Ownership | undefined;

/** Starts listening to the main process at the first call, for the lifetime of the page. */
function ownership(): Ownership {
  if (known) return known;
  const { dovenixDesktop } = globalThis;
  // Until the main process has answered, assume that another window is playing.
  known = { blocked: Boolean(dovenixDesktop?.onMediaPlayerBlocked) };
  dovenixDesktop?.onMediaPlayerBlocked?.((blocked, source) => {
    const next: Ownership = source === undefined ? { blocked } : { blocked, source };
    if (JSON.stringify(next) === JSON.stringify(known)) return;
    known = next;
    for (const listener of [...listeners]) listener();
  });
  return known;
}

/** Whether another window is playing */
export function isMediaPlayerBlocked(): boolean {
  return ownership().blocked;
}

/** Whether another window is playing this item of an account, or might be. `scope` is the account's address. */
export function isBlockedSource(scope: string, item: { stack_id: number } | null | undefined): boolean {
  const { blocked, source } = ownership();
  if (!blocked || !item) return false;
  return source === undefined || (source?.scope === scope && source.stackId === String(item.stack_id));
}

/**
 * Calls back whenever another window starts or stops playing or changes its track. Returns the function that ends it.
 */
export function onMediaPlayerBlockedChange(listener: () => void): () => void {
  ownership();
  listeners.add(listener);
  return () => listeners.delete(listener);
}
