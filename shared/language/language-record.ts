/**
 * The language choice that pages, the main process, the bridge script and the account server exchange, and the rules
 * that correct it. Doesn't use the DOM, because all of these processes load it.
 */

export const LANGUAGES = ["en", "de", "fr", "es"] as const;
export type LanguageCode = (typeof LANGUAGES)[number];
export const DEFAULT_LANGUAGE: LanguageCode = "en";

/**
 * The key in the local storage where pages store their language record, and the bridge script the choice of the device
 */
export const LANGUAGE_STORAGE_KEY = "dovenix_lang";

/**
 * A choice of a language. The record with the greatest `modified` wins. 1 means that the user hasn't chosen the
 * language.
 */
export interface LanguageRecord {
  language: LanguageCode;
  modified: number;
}

/** Smaller numbers in texts are seconds: as milliseconds, they would be dates before 1974. */
const SECONDS_BOUND = 100_000_000_000;

/** Returns the supported language for a tag such as "de-AT", or "" if there is none. */
export function normalizeLanguageCode(value: unknown): LanguageCode | "" {
  const code = String(value ?? "")
    .toLowerCase()
    .split("-")[0];
  return LANGUAGES.find((language) => language === code) ?? "";
}

/** Returns the time of a choice in milliseconds, from a number, a numeric text or a date, or 0 if it is invalid. */
export function normalizeLanguageModified(value: unknown): number {
  if (typeof value === "number") return Number.isFinite(value) && value > 0 ? value : 0;
  if (typeof value !== "string" || value.trim() === "") return 0;
  const number = Number(value);
  if (Number.isFinite(number) && number > 0) return number < SECONDS_BOUND ? number * 1000 : number;
  const time = Date.parse(value.replace(" ", "T"));
  return time > 0 ? time : 0;
}

/** Returns the corrected record, or undefined if it has no supported language or no time. */
export function normalizeLanguageRecord(value: unknown): LanguageRecord | undefined {
  if (typeof value !== "object" || value === null) return undefined;
  const fields = value as Partial<Record<keyof LanguageRecord, unknown>>;
  const language = normalizeLanguageCode(fields.language);
  const modified = normalizeLanguageModified(fields.modified);
  return language && modified ? { language, modified } : undefined;
}
