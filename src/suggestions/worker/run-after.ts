/**
 * Runs a function later, and returns the function that cancels it. Not a timer, because browsers delay repeated ones.
 */
export type RunAfter = (delay: number, run: () => void) => () => void;

export const runAfter: RunAfter = (delay, run) => {
  // Safari, and Firefox before 142
  if (!globalThis.scheduler?.postTask) {
    const timer = setTimeout(run, delay);
    return () => clearTimeout(timer);
  }
  const ended = new AbortController();
  scheduler.postTask(run, { delay, signal: ended.signal }).catch((error: unknown) => {
    if (!ended.signal.aborted) reportError(error);
  });
  return () => ended.abort();
};
