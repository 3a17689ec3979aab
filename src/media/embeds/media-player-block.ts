/** Whether another window of the application plays, and what: one window at a time has the sound. */
import type { MediaOwnershipState } from "../../../shared/desktop/index.ts";

/** Without a `source`, the main process hasn't said yet what plays. */
type Ownership = Pick<MediaOwnershipState, "blocked"> & Partial<MediaOwnershipState>;

const listeners = new Set<() => void>();
let known: Ownership | undefined;

/** Follows the main process from the first question on, for as long as the page lives. */
function ownership(): Ownership {
  if (known) return known;
  const { dovenixDesktop } = globalThis;
  // Until it has answered, the sound may be another window's.
  known = { blocked: Boolean(dovenixDesktop?.onMediaPlayerBlocked) };
  dovenixDesktop?.onMediaPlayerBlocked?.((blocked, source) => {
    const next: Ownership = source === undefined ? { blocked } : { blocked, source };
    if (JSON.stringify(next) === JSON.stringify(known)) return;
    known = next;
    for (const listener of [...listeners]) listener();
  });
  return known;
}

/** Whether another window has the sound */
export function isMediaPlayerBlocked(): boolean {
  return ownership().blocked;
}

/** Whether another window plays this item of an account, or may do so. `scope` is the account's address. */
export function isBlockedSource(scope: string, item: { stack_id: number } | null | undefined): boolean {
  const { blocked, source } = ownership();
  if (!blocked || !item) return false;
  return source === undefined || (source?.scope === scope && source.stackId === String(item.stack_id));
}

/** Calls back whenever another window takes the sound, changes its track, or lets go. The answer ends that. */
export function onMediaPlayerBlockedChange(listener: () => void): () => void {
  ownership();
  listeners.add(listener);
  return () => listeners.delete(listener);
}
