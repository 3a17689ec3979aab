/** Runs something later, and returns what prevents that. Timers would wait longer than they are told, again and again. */
export type RunAfter = (delay: number, run: () => void) => () => void;

export const runAfter: RunAfter = (delay, run) => {
  const ended = new AbortController();
  scheduler.postTask(run, { delay, signal: ended.signal }).catch((error: unknown) => {
    if (!ended.signal.aborted) reportError(error);
  });
  return () => ended.abort();
};
