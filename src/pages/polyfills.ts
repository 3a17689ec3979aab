/** Functions that Safari doesn't have yet. Collections are shared with people who use any browser. */

window.requestIdleCallback ??= (run) => {
  const start = performance.now();
  const timeRemaining = () => Math.max(0, 10 - (performance.now() - start));
  return window.setTimeout(() => run({ didTimeout: false, timeRemaining }), 1);
};

window.scheduler ??= {
  yield: () => new Promise((resolve) => setTimeout(resolve)),
  postTask: (run, { delay = 0, signal } = {}) =>
    new Promise<void>((resolve, reject) => {
      setTimeout(resolve, delay);
      signal?.addEventListener("abort", () => reject(signal.reason));
    }).then(run),
};

ReadableStream.prototype[Symbol.asyncIterator] ??= async function* (this: ReadableStream) {
  const reader = this.getReader();
  try {
    for (let part = await reader.read(); !part.done; part = await reader.read()) yield part.value;
    return undefined;
  } finally {
    // Also when the loop was left early
    await reader.cancel();
  }
};
