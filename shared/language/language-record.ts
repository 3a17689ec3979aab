/**
 * The language choice that pages, the main process, the bridge script and the account server exchange,
 * with the rules that clean one up. Free of the DOM, so that every process can load it.
 */

export const LANGUAGES = ["en", "de", "fr", "es"] as const;
export type LanguageCode = (typeof LANGUAGES)[number];
export const DEFAULT_LANGUAGE: LanguageCode = "en";

/** Where pages keep their language record in local storage, and where the bridge script puts the device's choice. */
export const LANGUAGE_STORAGE_KEY = "dovenix_lang";

/** One language choice. Of several records the one with the greater `modified` wins; 1 marks a choice nobody made. */
export interface LanguageRecord {
  language: LanguageCode;
  modified: number;
}

/** Numeric texts below this bound are read as seconds: as milliseconds they would lie in the early seventies. */
const SECONDS_BOUND = 100_000_000_000;

/** The supported language that a tag such as "de-AT" stands for, or "" when there is none. */
export function normalizeLanguageCode(value: unknown): LanguageCode | "" {
  const code = String(value ?? "")
    .toLowerCase()
    .split("-")[0];
  return LANGUAGES.find((language) => language === code) ?? "";
}

/** The time of a choice in milliseconds, from a number, a numeric text or a date text; 0 when it holds none. */
export function normalizeLanguageModified(value: unknown): number {
  if (typeof value === "number") return Number.isFinite(value) && value > 0 ? value : 0;
  if (typeof value !== "string" || value.trim() === "") return 0;
  const number = Number(value);
  if (Number.isFinite(number) && number > 0) return number < SECONDS_BOUND ? number * 1000 : number;
  const time = Date.parse(value.replace(" ", "T"));
  return time > 0 ? time : 0;
}

/** The record in clean form, or nothing when it lacks a supported language or a time. */
export function normalizeLanguageRecord(value: unknown): LanguageRecord | undefined {
  if (typeof value !== "object" || value === null) return undefined;
  const fields = value as Partial<Record<keyof LanguageRecord, unknown>>;
  const language = normalizeLanguageCode(fields.language);
  const modified = normalizeLanguageModified(fields.modified);
  return language && modified ? { language, modified } : undefined;
}
