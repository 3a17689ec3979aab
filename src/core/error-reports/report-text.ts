/**
 * Makes texts of a page fit to leave it: short, and with nothing of an address but its path, because an address may name
 * what somebody has saved.
 */

const ADDRESSES =
  /(?:https?|file|(?:chrome|moz|safari|safari-web)-extension|dovenix-native|dovenix-desktop):\/\/[^\s)]*/gi;

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for.
const CONTROL_CHARACTERS = /[\x00-\x08\x0b\x0c\x0e-\x1f\x7f]+/g;

/** The beginning of a text, in whole characters of at most so many bytes together. */
export function clipUtf8Text(value: unknown, limit: number): string {
  const text = String(value ?? "")
    .replace(CONTROL_CHARACTERS, " ")
    .trim();
  const bytes = new Uint8Array(limit);
  const { written } = new TextEncoder().encodeInto(text, bytes);
  return new TextDecoder().decode(bytes.subarray(0, written));
}

/** A message without the hosts and queries of its addresses. */
export function normalizeClientErrorMessage(message: unknown): string {
  return clipUtf8Text(withPathsOnly(clipUtf8Text(message, 4000)), 500);
}

/** The path of a script's address. */
export function normalizeClientErrorSource(address: unknown): string {
  return clipUtf8Text(sourcePathOf(clipUtf8Text(address, 600)), 300);
}

/** A stack with the paths of its scripts. */
export function normalizeClientErrorStack(stack: unknown): string {
  return clipUtf8Text(withPathsOnly(clipUtf8Text(stack, 4000)), 2000);
}

function withPathsOnly(text: string): string {
  return text.replace(ADDRESSES, sourcePathOf);
}

function sourcePathOf(address: string): string {
  if (!URL.canParse(address)) {
    // Such as a host whose port is followed by a line number
    return address.replace(/[?#].*$/s, "").replace(/^[a-z][a-z0-9+.-]*:\/\/[^/]*/i, "");
  }
  const { pathname, protocol } = new URL(address);
  if (protocol !== "file:") return pathname;
  // The folders of a file name the person.
  const name = pathname.split("/").findLast(Boolean);
  return name ? `/${name}` : "";
}
