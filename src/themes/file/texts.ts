/** The texts of a theme: its name, description and author. Files may only contain ASCII letters. */
import { codePointSlice } from "../../../shared/bookmarks/index.ts";

/** A text on one line, without superfluous white space; "" if the value isn't a text */
export function cleanThemeText(value: unknown, max = 80): string {
  return typeof value === "string" ? codePointSlice(value.trim().replace(/\s+/g, " "), max) : "";
}

const REFERENCE = /^(?:\/\/|https?:\/\/|data:|blob:|file:|javascript:|vbscript:)/i;

/** Whether a text starts like an address or code */
export function isRemoteOrExecutableReference(value: unknown): boolean {
  return typeof value === "string" && REFERENCE.test(value.trimStart());
}

const SAFE = /^[A-Za-z0-9 .,_:;!?()/#&+\-'"]*$/;
const UNSAFE_CHARACTER = /[^A-Za-z0-9 .,_:;!?()/#&+\-'"]/gu;

/** Whether files may contain this text: short, in ASCII letters, and not an address */
export function isSafeThemeText(value: unknown, max = 80): boolean {
  if (typeof value !== "string") return false;
  const text = value.trim();
  return text.length > 0 && text.length <= max && SAFE.test(text) && !isRemoteOrExecutableReference(text);
}

/** Letters that aren't just an ASCII letter with a diacritic */
const PLAIN: ReadonlyMap<string, string> = new Map([
  ...Object.entries({ ß: "ss", ẞ: "SS", æ: "ae", Æ: "AE", œ: "oe", Œ: "OE", ø: "o", Ø: "O", ł: "l", Ł: "L", ı: "i" }),
  ...Object.entries({ đ: "d", Đ: "D", ð: "d", Ð: "D", þ: "th", Þ: "Th", "‘": "'", "’": "'", "–": "-", "—": "-" }),
  ...Object.entries({ "“": '"', "”": '"', "„": '"', "«": '"', "»": '"' }),
]);

/**
 * Converts a name or description to the characters that files may contain: "Grün" becomes "Grun". Texts that users have
 * typed must be converted, or the file can't be read again. Returns "" if nothing is left.
 */
export function plainThemeText(value: string, max = 80): string {
  const letters = value.normalize("NFKD").replace(/\p{M}/gu, "");
  let text = cleanThemeText(
    letters.replace(UNSAFE_CHARACTER, (character) => PLAIN.get(character) ?? " "),
    max,
  ).trimEnd();
  while (isRemoteOrExecutableReference(text)) text = cleanThemeText(text.replace(/^\/+|:/, " "), max);
  return text;
}
