/** The page's timers: `q.delay`, `q.clear`, and groups in which only the latest timer runs */

/** The arguments of `delay`, in any order: milliseconds, a callback, and the name of a group */
export type DelayArgument<Callback> = number | string | Callback | undefined;

interface Delay<Callback> {
  milliseconds: number;
  callback?: Callback;
  group?: string;
}

/** For each group, what to do when one of its timers is canceled, by the timer's handle */
const groups = new Map<string, Map<number, () => void>>();

/** Assigns the arguments of `delay` by their types. */
export function parseDelayArguments<Callback extends (...args: never[]) => unknown>(
  args: readonly DelayArgument<Callback>[],
): Delay<Callback> {
  const sorted: Delay<Callback> = { milliseconds: 0 };
  for (const argument of args.slice(0, 3)) {
    if (typeof argument === "number") sorted.milliseconds = argument;
    else if (typeof argument === "function") sorted.callback = argument;
    else if (typeof argument === "string") sorted.group = argument;
    else if (argument !== undefined) throw new TypeError(`delay takes no argument of the type "${typeof argument}".`);
  }
  return sorted;
}

/** Starts a timer. In a group, it replaces the earlier ones, whose `giveUp` is called. */
export function startTimer(milliseconds: number, run: () => void, group?: string, giveUp = () => {}): number {
  if (group === undefined) return window.setTimeout(run, milliseconds);
  clear(group);
  const handle = window.setTimeout(() => {
    groups.get(group)?.delete(handle);
    run();
  }, milliseconds);
  const timers = groups.get(group) ?? new Map<number, () => void>();
  groups.set(group, timers.set(handle, giveUp));
  return handle;
}

/** Runs a function once after some milliseconds. In a group, which is named by a text, only the latest timer runs. */
export function delay(...args: DelayArgument<() => unknown>[]): number {
  const { milliseconds, callback, group } = parseDelayArguments(args);
  return startTimer(milliseconds, () => callback?.(), group);
}

/** Cancels a timer by its handle, or all timers of a group by its name. */
export function clear(timer: number | string | undefined): void {
  if (typeof timer !== "string") {
    clearTimeout(timer);
    return;
  }
  const timers = groups.get(timer);
  groups.delete(timer);
  for (const [handle, giveUp] of timers ?? []) {
    clearTimeout(handle);
    giveUp();
  }
}
