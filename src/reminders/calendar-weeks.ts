/** The days of a month for a calendar. Days are texts in local time, "YYYY-MM-DD". */

export interface CalendarDay {
  dateStr: string;
  day: number;
  inCurrentMonth: boolean;
  isSelected: boolean;
  isToday: boolean;
}

export function toDateStr(date: Date): string {
  const [month, day] = [date.getMonth() + 1, date.getDate()].map((part) => String(part).padStart(2, "0"));
  return `${String(date.getFullYear()).padStart(4, "0")}-${month}-${day}`;
}

/** The local midnight of a day; null if the text isn't a valid date */
export function parseDateStr(text: string): Date | null {
  if (!/^\d{4}-\d\d-\d\d$/.test(text)) return null;
  const date = new Date(`${text}T00:00:00`);
  return !Number.isNaN(date.getTime()) && toDateStr(date) === text ? date : null;
}

/** Six weeks, starting with the Sunday on or before the first of the month. Months count from 0. */
export function buildCalendarWeeks(year: number, month: number, selected = "", today = new Date()): CalendarDay[][] {
  const first = new Date(year, month, 1);
  const start = 1 - first.getDay();
  const now = toDateStr(today);
  return Array.from({ length: 6 }, (_week, week) =>
    Array.from({ length: 7 }, (_day, day) => {
      const date = new Date(year, month, start + week * 7 + day);
      const dateStr = toDateStr(date);
      return {
        dateStr,
        day: date.getDate(),
        inCurrentMonth: date.getMonth() === first.getMonth(),
        isSelected: dateStr === selected,
        isToday: dateStr === now,
      };
    }),
  );
}
