/**
 * Long work in short turns, so that the page answers and draws in between. Ciphers need this too: their promises may be done at once,
 * and ten thousand of them would be one long task.
 */

/** In milliseconds; a frame has 16. */
const LONGEST_TURN = 10;

/** A task of its own, also in a hidden window, where timers are late. */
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

/** Begins long work. The returned function is awaited after each small part of it, and ends the turn when it is time. */
export function takeTurns(): () => Promise<void> | undefined {
  let begin = performance.now();
  return () => {
    if (performance.now() - begin < LONGEST_TURN) return undefined;
    return nextTask().then(() => {
      begin = performance.now();
    });
  };
}
