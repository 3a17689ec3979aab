/** The time until a reminder, as text, and when that text has to be updated */
import { lang, parseServerTimestamp } from "../../core/texts/index.ts";
import { fill } from "../../core/ui/index.ts";

const SECOND = 1000;
const MINUTE = 60 * SECOND;

/** In milliseconds; NaN if the reminder has no valid time */
function remainingTime(remind_at: string): number {
  return (parseServerTimestamp(remind_at)?.getTime() ?? Number.NaN) - Date.now();
}

/** Null for a reminder that is due. Started units are rounded up, so that the countdown ends with the last second. */
export function formatReminderCountdown(remind_at: string): string | null {
  const remaining = remainingTime(remind_at);
  if (!(remaining > 0)) return null;
  const text = lang("[[Reminder in {time} =hxl6wb]]");
  const seconds = Math.ceil(remaining / SECOND);
  if (seconds < 60) return fill(text, { time: `${seconds}s` });
  const minutes = Math.ceil(seconds / 60);
  const parts = [
    [Math.floor(minutes / 1440), "d"],
    [Math.floor((minutes % 1440) / 60), "h"],
    [minutes % 60, "m"],
  ];
  const time = parts.filter(([count]) => count).map((part) => part.join(""));
  return fill(text, { time: time.join(" ") });
}

/** The time until the text changes, in milliseconds: every minute, and during the last one every second */
export function timeUntilNextChange(remind_at: string): number {
  const remaining = remainingTime(remind_at);
  const unit = remaining > MINUTE ? MINUTE : SECOND;
  return remaining % unit || unit;
}
