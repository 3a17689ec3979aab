/** Addresses as people type them: which texts are one, and how they are completed. Free of the DOM. */
import { isScriptUrl } from "./script-bookmark-policy.ts";

export interface TypedUrlResult {
  /** The address as it is stored; for anything else the text as it was typed. */
  value: string;
  isUrl: boolean;
  /** The scheme was added, because the text had none. */
  protocolOmitted: boolean;
}

const SCHEME = /^[a-z-]+:\/\//i;
const INNER_DOT = /[^.]\.[^.]/;
const UNSEEN = "[\\u200B-\\u200F\\u202A-\\u202E\\u2060-\\u2069\\uFEFF]";
/**
 * Copied addresses may bring such signs along. Nobody sees them, and they would lead elsewhere. Those at the end are looked for from the
 * first of them alone: from each, a long row of them within a text would freeze the page.
 */
const UNSEEN_ENDS = new RegExp(`^${UNSEEN}+|(?<!${UNSEEN})${UNSEEN}+$`, "g");
/** Texts that begin like this are meant as addresses, so their blanks are a slip. */
const SURE_ADDRESS = /^(?:https?:\/\/|\/\/|ftp:\/\/)/i;

export function withoutUnseenEnds(text: string): string {
  return text.replace(UNSEEN_ENDS, "");
}

/** Whether a typed text is meant as an address, whatever is still wrong with it. */
export function looksLikeUrl(text: string): boolean {
  return isScriptUrl(text) || text.includes("/") || INNER_DOT.test(text);
}

/** Decides whether a typed text is an address, and completes it. */
export function parseTypedUrl(text: string | null | undefined): TypedUrlResult {
  const typed = text ?? "";
  const seen = withoutUnseenEnds(typed);
  const isSure = SURE_ADDRESS.test(seen);
  if (isScriptUrl(seen)) return { value: seen, isUrl: true, protocolOmitted: false };
  if (!isSure && seen.includes(" ")) return { value: typed, isUrl: false, protocolOmitted: false };

  const value = withTwoSlashes(isSure ? seen.replaceAll(" ", "%20") : seen);
  if (SCHEME.test(value)) return { value, isUrl: true, protocolOmitted: false };
  if (!looksLikeUrl(value)) return { value: typed, isUrl: false, protocolOmitted: false };
  // These name their scheme without slashes; with another one in front they would lead nowhere.
  if (hasUrlScheme(value) || /^mailto:/i.test(value)) return { value, isUrl: true, protocolOmitted: false };
  return { value: withTwoSlashes(`https://${value}`), isUrl: true, protocolOmitted: true };
}

/** Of "https:/x" and "https:///x" makes "https://x". A file's third slash begins its path. */
function withTwoSlashes(address: string): string {
  return address.replace(/^(?!file:)([a-z-]+:)\/+/i, "$1//");
}

/** Whether a text names a scheme, and so is a complete address already. */
export function hasUrlScheme(text: string): boolean {
  return (
    /^https?:\/\//i.test(text) ||
    /^(?:view-source|about|chrome|firefox|opera|safari|edge|data):./s.test(text) ||
    isScriptUrl(text)
  );
}

/** Whether an address shows as secure: any but those of the plain web and scripts. */
export function isNotPlainHttp(address: string): boolean {
  return !/^http:\/\//i.test(address) && !isScriptUrl(address);
}
