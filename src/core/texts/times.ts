/**
 * Times as pages show them: short texts of our own, such as "2 days ago", and dates in the platform's format for the
 * interface language.
 */
import { DEFAULT_LANGUAGE, normalizeLanguageCode } from "../../../shared/language/index.ts";
import { currentLanguage, lang } from "./translations.ts";

/** A time in milliseconds, or a text such as "2026-02-28 10:20" */
export type TimeValue = Date | number | string | null | undefined;

const MINUTE = 60;
const HOUR = 3600;
const DAY = 86_400;

/** The unit's length in seconds, then its texts: singular and plural for the past, then for the future */
const COUNTED_TEXTS = [
  [
    DAY,
    ["[[{count} day ago =0c1d8d]]", "[[{count} days ago =rt4dpn]]"],
    ["[[in {count} day =rt1dfu]]", "[[in {count} days =rt4dfu]]"],
  ],
  [
    HOUR,
    ["[[{count} hour ago =rt1hpa]]", "[[{count} hours ago =rt4hpa]]"],
    ["[[in {count} hour =rt1hfu]]", "[[in {count} hours =rt4hfu]]"],
  ],
  [
    MINUTE,
    ["[[{count} minute ago =95d257]]", "[[{count} minutes ago =rt4mpa]]"],
    ["[[in {count} minute =rt1mfu]]", "[[in {count} minutes =rt4mfu]]"],
  ],
] as const;

const RELATIVE_UNITS = [
  ["year", 31_536_000],
  ["month", 2_592_000],
  ["week", 604_800],
  ["day", DAY],
  ["hour", HOUR],
  ["minute", MINUTE],
] as const;

const DATE_AND_TIME = /^(\d{4}-\d\d-\d\d)(?:(?:\s+|T)(\d\d:\d\d(?::\d\d)?))?$/;
const SERVER_TIMESTAMP = /^(\d{4}-\d\d-\d\d)[ T](\d\d:\d\d(?::\d\d)?)$/;

/** The distance between now and a Unix time in seconds, in whole days, hours or minutes */
export function relativeTime(unixSeconds: number): string {
  const difference = Date.now() / 1000 - unixSeconds;
  for (const [length, past, future] of COUNTED_TEXTS) {
    const count = Math.floor(Math.abs(difference) / length);
    if (count < 1) continue;
    const [one, several] = difference > 0 ? past : future;
    return lang(count === 1 ? one : several).replace("{count}", String(count));
  }
  return lang("[[now =8a014e]]");
}

/** A date in the interface language; "" if the value isn't a time */
export function formatDate(
  value: TimeValue,
  options: Intl.DateTimeFormatOptions = {},
  language: string = currentLanguage(),
): string {
  const date = readTime(value);
  return date ? new Intl.DateTimeFormat(localeOf(language), options).format(date) : "";
}

/** Parses a server timestamp, which is in UTC. Other values are parsed like in `formatDate`. */
export function parseServerTimestamp(value: TimeValue): Date | undefined {
  return readTime(typeof value === "string" ? value.trim().replace(SERVER_TIMESTAMP, "$1T$2Z") : value);
}

/** The distance from now, as the platform describes it: "yesterday", "in 3 months". "" if the value isn't a time. */
export function formatRelativeDate(
  value: TimeValue,
  now: number = Date.now(),
  language: string = currentLanguage(),
): string {
  const date = readTime(value);
  if (!date) return "";
  const seconds = Math.round((date.getTime() - now) / 1000);
  const formatter = new Intl.RelativeTimeFormat(localeOf(language), { numeric: "auto" });
  const [unit, length] = RELATIVE_UNITS.find(([, length]) => Math.abs(seconds) >= length) ?? [];
  return unit ? formatter.format(Math.trunc(seconds / length), unit) : formatter.format(0, "second");
}

/** Texts without a time zone are in local time. A date alone means midnight. */
function readTime(value: TimeValue): Date | undefined {
  const date =
    value instanceof Date || typeof value === "number"
      ? new Date(value)
      : new Date(
          String(value ?? "")
            .trim()
            .replace(DATE_AND_TIME, (_text, day: string, time = "00:00") => `${day}T${time}`),
        );
  return Number.isNaN(date.getTime()) ? undefined : date;
}

function localeOf(language: string): string {
  return normalizeLanguageCode(language) || DEFAULT_LANGUAGE;
}
