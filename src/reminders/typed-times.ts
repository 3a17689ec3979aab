/** Dates and times as users type them in the panel for reminders, in the order of their language */
import { currentLanguage, formatDate } from "../core/texts/index.ts";
import { parseDateStr, toDateStr } from "./calendar-weeks.ts";

const NUMBERS = /^(\d{1,2})([/.-])(\d{1,2})\2(\d{4})$/;
const YEAR_FIRST = /^(\d{4})-(\d{1,2})-(\d{1,2})$/;

const two = (number: number | string) => String(number).padStart(2, "0");

/** Whether the language writes the month before the day */
function hasMonthFirst(language: string): boolean {
  return language === "en";
}

/** "2026-06-05" as displayed: "6/5/2026", "5.6.2026" */
export function showDate(date: string, language: string = currentLanguage()): string {
  const [year, month, day] = date.split("-").map(Number);
  if (hasMonthFirst(language)) return `${month}/${day}/${year}`;
  return formatDate(`${date} 00:00`, {}, language);
}

/** "13:05:00" as displayed: "1:05 PM", "13:05" */
export function showTime(time: string, language: string = currentLanguage()): string {
  const [hours = 0, minutes = 0] = time.split(":").map(Number);
  if (!hasMonthFirst(language)) return `${two(hours)}:${two(minutes)}`;
  return `${hours % 12 || 12}:${two(minutes)} ${hours < 12 ? "AM" : "PM"}`;
}

/** Parses a date to "YYYY-MM-DD"; undefined if it is invalid */
export function parseReminderDateInput(text: string, language: string = currentLanguage()): string | undefined {
  const typed = text.trim();
  const yearFirst = YEAR_FIRST.exec(typed);
  const numbers = NUMBERS.exec(typed);
  if (yearFirst || numbers) {
    const [year, month, day] = yearFirst
      ? yearFirst.slice(1)
      : hasMonthFirst(language)
        ? [numbers![4], numbers![1], numbers![3]]
        : [numbers![4], numbers![3], numbers![1]];
    const date = `${year}-${two(month!)}-${two(day!)}`;
    return parseDateStr(date) ? date : undefined;
  }
  // `Date` would invent a missing year, and always read numbers as month first.
  if (!/[a-z]/i.test(typed) || !/\d{4}/.test(typed)) return undefined;
  const date = new Date(typed);
  return Number.isNaN(date.getTime()) ? undefined : toDateStr(date);
}

/** Parses a time to "HH:MM:SS"; undefined if it is invalid */
export function parseReminderTimeInput(text: string): string | undefined {
  const parts = /^(\d{1,2}):(\d\d)(?::(\d\d))?\s*(am|pm)?$|^(\d{1,2})\s*(am|pm)$/i.exec(text.trim());
  if (!parts) return undefined;
  const half = (parts[4] ?? parts[6])?.toLowerCase();
  let hours = Number(parts[1] ?? parts[5]);
  if (half === "pm" && hours < 12) hours += 12;
  if (half === "am" && hours === 12) hours = 0;
  const [minutes, seconds] = [Number(parts[2] ?? 0), Number(parts[3] ?? 0)];
  if (hours > 23 || minutes > 59 || seconds > 59) return undefined;
  return `${two(hours)}:${two(minutes)}:${two(seconds)}`;
}
