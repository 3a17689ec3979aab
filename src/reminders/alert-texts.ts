/** Formats times in alerts: how long ago a reminder was set, since when it is due, and when it will return. */
import { lang } from "../core/texts/index.ts";
import { fill } from "../core/ui/index.ts";
import { presetMoment } from "./reminder-moments.ts";

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

const counted = (text: string, count: number) => fill(lang(text), { count });

/** The remainder in a smaller unit, never rounded up to a whole larger one */
function rest(seconds: number, unit: number, most: number): number {
  return Math.min(Math.round(seconds / unit), most);
}

/** Describes how many seconds before its time a reminder was set. */
export function leadTimeText(seconds: number): string {
  const duration = Math.max(0, seconds);
  if (duration < 55) return counted("[[{count} seconds =rmtm02]]", duration);
  if (duration < HOUR) {
    const minutes = Math.min(Math.max(1, Math.round(duration / MINUTE)), 59);
    return counted(minutes === 1 ? "[[{count} minute =rmtm03]]" : "[[{count} minutes =rmtm04]]", minutes);
  }
  if (duration < DAY) {
    const hours = Math.floor(duration / HOUR);
    const minutes = rest(duration % HOUR, MINUTE, 59);
    const text = counted(hours === 1 ? "[[{count} hour =rmtm05]]" : "[[{count} hours =rmtm06]]", hours);
    return minutes ? `${text} ${counted("[[{count} min =rmtm07]]", minutes)}` : text;
  }
  const days = Math.floor(duration / DAY);
  const hours = rest(duration % DAY, HOUR, 23);
  const text = counted(days === 1 ? "[[{count} day =rmtm08]]" : "[[{count} days =rmtm09]]", days);
  return hours ? `${text} ${counted("[[{count} hr =rmtm10]]", hours)}` : text;
}

/** Describes for how many seconds a reminder has been due, as briefly as possible. */
export function overdueText(seconds: number): string {
  const due = Math.max(0, Math.round(seconds));
  if (due < MINUTE) return `${due}s`;
  if (due < HOUR) return `${Math.floor(due / MINUTE)}m`;
  if (due < DAY) return `${Math.floor(due / HOUR)}h ${Math.floor((due % HOUR) / MINUTE)}m`;
  return `${Math.floor(due / DAY)}d ${Math.floor((due % DAY) / HOUR)}h`;
}

/** The options for snoozing a reminder, in minutes or as the name of a moment */
export const SNOOZE_PRESETS: readonly { to: number | "tomorrow-am"; label: string }[] = [
  { to: 5, label: "5 min" },
  { to: 15, label: "15 min" },
  { to: 30, label: "30 min" },
  { to: 60, label: "60 min" },
  { to: 180, label: "3 h" },
  { to: "tomorrow-am", label: "[[Tomorrow 9 AM =rmdtam]]" },
];

/** When a reminder that is snoozed now will return */
export function snoozeMoment(to: number | "tomorrow-am", now = new Date()): Date {
  return typeof to === "number" ? new Date(now.getTime() + to * MINUTE * 1000) : presetMoment(to, now)!;
}
