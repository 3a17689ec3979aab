/** The texts of a theme: its name, what it is like, who made it. Files hold them in plain letters only. */
import { codePointSlice } from "../../../shared/bookmarks/index.ts";

/** A text on one line, without blanks at its ends or several in a row; "" for what is none. */
export function cleanThemeText(value: unknown, max = 80): string {
  return typeof value === "string" ? codePointSlice(value.trim().replace(/\s+/g, " "), max) : "";
}

const REFERENCE = /^(?:\/\/|https?:\/\/|data:|blob:|file:|javascript:|vbscript:)/i;

/** Whether a text leads elsewhere, or is code. Only its beginning counts. */
export function isRemoteOrExecutableReference(value: unknown): boolean {
  return typeof value === "string" && REFERENCE.test(value.trimStart());
}

const SAFE = /^[A-Za-z0-9 .,_:;!?()/#&+\-'"]*$/;
const UNSAFE_CHARACTER = /[^A-Za-z0-9 .,_:;!?()/#&+\-'"]/gu;

/** Whether files may hold this text: short, plain letters, and no address. */
export function isSafeThemeText(value: unknown, max = 80): boolean {
  if (typeof value !== "string") return false;
  const text = value.trim();
  return text.length > 0 && text.length <= max && SAFE.test(text) && !isRemoteOrExecutableReference(text);
}

/** What isn't a plain letter with something added to it. */
const PLAIN: ReadonlyMap<string, string> = new Map([
  ...Object.entries({ ß: "ss", ẞ: "SS", æ: "ae", Æ: "AE", œ: "oe", Œ: "OE", ø: "o", Ø: "O", ł: "l", Ł: "L", ı: "i" }),
  ...Object.entries({ đ: "d", Đ: "D", ð: "d", Ð: "D", þ: "th", Þ: "Th", "‘": "'", "’": "'", "–": "-", "—": "-" }),
  ...Object.entries({ "“": '"', "”": '"', "„": '"', "«": '"', "»": '"' }),
]);

/**
 * A name or description in the letters that files may hold: "Grün" becomes "Grun". Whoever writes a file with a text that people
 * have typed hands it over like this, or the file can't be read again. "" when nothing is left.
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
