/** The moments that buttons select: presets, and steps from a chosen date and time. All in local time */
import { toDateStr } from "./calendar-weeks.ts";

const MINUTE = 60_000;

/** Buttons for a time from now, in minutes */
export const DURATIONS: Readonly<Record<string, number>> = { "15m": 15, "30m": 30, "1h": 60, "3h": 180 };

/** This hour of the day, `days` days from now */
function atHour(now: Date, days: number, hour: number): Date {
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, hour);
}

/** The moment of a preset; undefined for an unknown one */
export function presetMoment(preset: string, now = new Date()): Date | undefined {
  if (preset === "tomorrow-am") return atHour(now, 1, 9);
  if (preset === "tomorrow-pm") return atHour(now, 1, 18);
  if (preset === "next-week") return atHour(now, (8 - now.getDay()) % 7 || 7, 9);
  return undefined;
}

/** The result of a step from a moment */
export function applyDelta(from: Date, delta: string, now = new Date()): Date {
  const moment = new Date(from);
  if (delta === "today" || delta === "tomorrow") {
    moment.setFullYear(now.getFullYear(), now.getMonth(), now.getDate() + (delta === "tomorrow" ? 1 : 0));
    return moment;
  }
  const [, sign, count, unit] = /^([+-])(\d+)(d|w|m|h|min)$/.exec(delta) ?? [];
  const step = Number(`${sign}${count}`);
  if (unit === "d") moment.setDate(moment.getDate() + step);
  if (unit === "w") moment.setDate(moment.getDate() + 7 * step);
  if (unit === "m") moment.setMonth(moment.getMonth() + step);
  if (unit === "h") moment.setTime(moment.getTime() + step * 60 * MINUTE);
  if (unit === "min") moment.setTime(moment.getTime() + step * MINUTE);
  return moment;
}

/** A moment as a date "YYYY-MM-DD" and a time "HH:MM:SS" */
export function splitMoment(moment: Date): { date: string; time: string } {
  const time = [moment.getHours(), moment.getMinutes(), moment.getSeconds()];
  return { date: toDateStr(moment), time: time.map((part) => String(part).padStart(2, "0")).join(":") };
}
