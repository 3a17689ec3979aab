/** Static members of `q` that wrap functions: debouncing, throttling, and lists of hooks */
import { startTimer } from "./timers.ts";

/**
 * Returns a function that runs the given one once there have been no calls for some milliseconds, with the arguments of
 * the last call. With `leading`, it runs at the first call of a series instead.
 */
export function debounce<This, Args extends unknown[]>(
  milliseconds: number,
  run: (this: This, ...args: Args) => unknown,
  leading = false,
): (this: This, ...args: Args) => void {
  let timer: number | undefined;
  return function (...args) {
    const isFirst = timer === undefined;
    clearTimeout(timer);
    timer = startTimer(milliseconds, () => {
      timer = undefined;
      if (!leading) run.apply(this, args);
    });
    if (leading && isFirst) run.apply(this, args);
  };
}

/**
 * Returns a function that runs the given one at most once per interval: at its end with the arguments of the first
 * call, or with `leading` at the first call.
 */
export function throttle<This, Args extends unknown[]>(
  run: (this: This, ...args: Args) => unknown,
  milliseconds: number,
  leading = false,
): (this: This, ...args: Args) => void {
  let timer: number | undefined;
  return function (...args) {
    if (timer !== undefined) return;
    timer = startTimer(milliseconds, () => {
      timer = undefined;
      if (!leading) run.apply(this, args);
    });
    if (leading) run.apply(this, args);
  };
}

/**
 * A list of functions. Calling it with a function adds that; calling it without one calls all functions in order with
 * the remaining arguments, and returns their results.
 */
export type HookList<Args extends unknown[] = [], Result = unknown> = (
  this: unknown,
  hook?: (...args: Args) => Result,
  ...args: Args | []
) => Result[];

/**
 * Creates a list of hooks. With `distinct`, it skips a call if the second value is the same as in the last call with
 * this first value.
 */
export function makeHookList<Args extends unknown[] = [], Result = unknown>(
  options: { distinct?: boolean } = {},
): HookList<Args, Result> {
  const hooks: ((...args: Args) => Result)[] = [];
  const latest = new Map<unknown, unknown>();
  return function (hook, ...args) {
    if (hook) {
      hooks.push(hook);
      return [];
    }
    const [key, value] = args;
    if (options.distinct) {
      if (latest.has(key) && latest.get(key) === value) return [];
      latest.set(key, value);
    }
    return hooks.map((one) => one.apply(this, args as Args));
  };
}
