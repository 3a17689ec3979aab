/** Addresses as users type them: recognizes and completes them. Doesn't use the DOM. */
import { isScriptUrl } from "./script-bookmark-policy.ts";

export interface TypedUrlResult {
  /** The address to store, or the unchanged text if it isn't one */
  value: string;
  isUrl: boolean;
  /** The scheme was added because the text had none */
  protocolOmitted: boolean;
}

const SCHEME = /^[a-z-]+:\/\//i;
const INNER_DOT = /[^.]\.[^.]/;
const UNSEEN = "[\\u200B-\\u200F\\u202A-\\u202E\\u2060-\\u2069\\uFEFF]";
/**
 * Invisible characters that copied addresses may contain at both ends, and that would lead elsewhere. The lookbehind
 * makes the search start only at the first one of a row, because otherwise a long row within a text would freeze the
 * page.
 */
const UNSEEN_ENDS = new RegExp(`^${UNSEEN}+|(?<!${UNSEEN})${UNSEEN}+$`, "g");
/** Texts that start like this are meant to be addresses, so spaces in them are mistakes. */
const SURE_ADDRESS = /^(?:https?:\/\/|\/\/|ftp:\/\/)/i;

export function trimInvisible(text: string): string {
  return text.replace(UNSEEN_ENDS, "");
}

/** Whether a typed text is meant to be an address, even if it contains mistakes */
export function looksLikeUrl(text: string): boolean {
  return isScriptUrl(text) || text.includes("/") || INNER_DOT.test(text);
}

/** Decides whether a typed text is an address, and completes it. */
export function parseTypedUrl(text: string | null | undefined): TypedUrlResult {
  const typed = text ?? "";
  const seen = trimInvisible(typed);
  const isSure = SURE_ADDRESS.test(seen);
  if (isScriptUrl(seen)) return { value: seen, isUrl: true, protocolOmitted: false };
  if (!isSure && seen.includes(" ")) return { value: typed, isUrl: false, protocolOmitted: false };

  const value = withTwoSlashes(isSure ? seen.replaceAll(" ", "%20") : seen);
  if (SCHEME.test(value)) return { value, isUrl: true, protocolOmitted: false };
  if (!looksLikeUrl(value)) return { value: typed, isUrl: false, protocolOmitted: false };
  // These addresses have a scheme without slashes, so adding another one would break them.
  if (hasUrlScheme(value) || /^mailto:/i.test(value)) return { value, isUrl: true, protocolOmitted: false };
  return { value: withTwoSlashes(`https://${value}`), isUrl: true, protocolOmitted: true };
}

/** Changes "https:/x" and "https:///x" to "https://x". In "file:///x" the third slash belongs to the path. */
function withTwoSlashes(address: string): string {
  return address.replace(/^(?!file:)([a-z-]+:)\/+/i, "$1//");
}

/** Whether a text contains a scheme, and therefore is a complete address */
export function hasUrlScheme(text: string): boolean {
  return (
    /^https?:\/\//i.test(text) ||
    /^(?:view-source|about|chrome|firefox|opera|safari|edge|data):./s.test(text) ||
    isScriptUrl(text)
  );
}

/** Whether an address is shown as secure: everything except "http:" and scripts */
export function isNotPlainHttp(address: string): boolean {
  return !/^http:\/\//i.test(address) && !isScriptUrl(address);
}
