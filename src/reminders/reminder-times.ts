/** The times of reminders as the server writes them. */
import { parseServerTimestamp } from "../core/texts/index.ts";

/** In milliseconds; NaN for a text that is no time. */
export function timeOf(stored: string | undefined): number {
  // Accounts may have thousands, and this form is quick to read.
  if (stored?.length === 19 && stored[10] === " ") return Date.parse(`${stored.slice(0, 10)}T${stored.slice(11)}Z`);
  return parseServerTimestamp(stored)?.getTime() ?? Number.NaN;
}

/** In whole seconds; nothing for a text that is no time. */
export function secondsOf(stored: string | undefined): number | undefined {
  const time = timeOf(stored);
  return Number.isNaN(time) ? undefined : Math.floor(time / 1000);
}
