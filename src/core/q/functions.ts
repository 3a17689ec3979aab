/** Static members of `q` that make functions of functions: debounced, throttled, and lists of hooks. */
import { startTimer } from "./timers.ts";

/**
 * A function that runs the given one when its calls have stopped for so many milliseconds, with the last call's arguments;
 * with `leading`, at the first call of such a series and not at its end.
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
 * A function that runs the given one at most once in so many milliseconds: at the end of that time with the first call's
 * arguments, or with `leading` at the first call.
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
 * A list of functions. Called with one, it appends it; called without one, it calls them all in their order with the
 * further arguments and answers their results.
 */
export type HookList<Args extends unknown[] = [], Result = unknown> = (
  this: unknown,
  hook?: (...args: Args) => Result,
  ...args: Args | []
) => Result[];

/** Makes a list of hooks. With `distinct`, it passes over a call whose second value is the last one for the first value. */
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
