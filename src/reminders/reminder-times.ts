/** The times of reminders in the server's format */
import { parseServerTimestamp } from "../core/texts/index.ts";

/** In milliseconds; NaN if the text isn't a valid time */
export function timeOf(stored: string | undefined): number {
  // The usual format is parsed quickly, because accounts may have thousands of reminders.
  if (stored?.length === 19 && stored[10] === " ") return Date.parse(`${stored.slice(0, 10)}T${stored.slice(11)}Z`);
  return parseServerTimestamp(stored)?.getTime() ?? Number.NaN;
}

/** In whole seconds; undefined if the text isn't a valid time */
export function secondsOf(stored: string | undefined): number | undefined {
  const time = timeOf(stored);
  return Number.isNaN(time) ? undefined : Math.floor(time / 1000);
}
