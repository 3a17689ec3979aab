/**
 * Splits long work into short steps, so that the page stays responsive. This is also necessary for encryption: its
 * promises may resolve immediately, and ten thousand of them would form one long task.
 */

/** In milliseconds; a frame takes 16. */
const MAX_TURN_TIME = 10;

/** Resolves in a new task. Unlike a timer, this isn't delayed in hidden windows. */
function nextTask(): Promise<void> {
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve) => {
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}

/** Starts long work. Await the returned function after each small part; it ends the current step when necessary. */
export function startLongTask(): () => Promise<void> | undefined {
  let begin = performance.now();
  return () => {
    if (performance.now() - begin < MAX_TURN_TIME) return undefined;
    return nextTask().then(() => {
      begin = performance.now();
    });
  };
}
