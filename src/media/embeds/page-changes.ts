/** Tells those whose element may leave the page at any time. One observer serves them all. */

const listeners = new Set<() => void>();
let observer: MutationObserver | undefined;

/** Stands by itself: within `onPageChange` it would hold the first listener, and a player with it, for as long as others listen. */
function tellAll(): void {
  for (const each of [...listeners]) each();
}

/** Calls back after elements came into the page or left it. The answer ends that. */
export function onPageChange(listener: () => void): () => void {
  if (!observer) {
    observer = new MutationObserver(tellAll);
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
