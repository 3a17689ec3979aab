/** Notifies code whose element may be removed from the page at any time. All share one observer. */

const listeners = new Set<() => void>();
let observer: MutationObserver | undefined;

/**
 * A separate function: inside `onPageChange`, its closure would keep the first listener, and thereby a player, in
 * memory.
 */
function notifyListeners(): void {
  for (const each of [...listeners]) each();
}

/** Calls back after elements were added to the page or removed. Returns the function that ends it. */
export function onPageChange(listener: () => void): () => void {
  if (!observer) {
    observer = new MutationObserver(notifyListeners);
    observer.observe(document.body, { childList: true, subtree: true });
  }
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
    if (listeners.size) return;
    observer?.disconnect();
    observer = undefined;
  };
}
