/**
 * Prepares texts for error reports: shortens them, and keeps only the paths of addresses, because the rest may reveal
 * what the user has saved.
 */

const ADDRESSES =
  /(?:https?|file|(?:chrome|moz|safari|safari-web)-extension|dovenix-native|dovenix-desktop):\/\/[^\s)]*/gi;

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for.
const CONTROL_CHARACTERS = /[\x00-\x08\x0b\x0c\x0e-\x1f\x7f]+/g;

/** The longest beginning of a text that fits into `limit` bytes, without splitting a character */
export function clipUtf8Text(value: unknown, limit: number): string {
  const text = String(value ?? "")
    .replace(CONTROL_CHARACTERS, " ")
    .trim();
  const bytes = new Uint8Array(limit);
  const { written } = new TextEncoder().encodeInto(text, bytes);
  return new TextDecoder().decode(bytes.subarray(0, written));
}

/** A message in which addresses have lost their hosts and queries */
export function normalizeClientErrorMessage(message: unknown): string {
  return clipUtf8Text(withPathsOnly(clipUtf8Text(message, 4000)), 500);
}

/** The path of a script's address */
export function normalizeClientErrorSource(address: unknown): string {
  return clipUtf8Text(sourcePathOf(clipUtf8Text(address, 600)), 300);
}

/** A stack trace in which addresses are reduced to their paths */
export function normalizeClientErrorStack(stack: unknown): string {
  return clipUtf8Text(withPathsOnly(clipUtf8Text(stack, 4000)), 2000);
}

function withPathsOnly(text: string): string {
  return text.replace(ADDRESSES, sourcePathOf);
}

function sourcePathOf(address: string): string {
  if (!URL.canParse(address)) {
    // Not a valid URL, for example because a line number follows the port
    return address.replace(/[?#].*$/s, "").replace(/^[a-z][a-z0-9+.-]*:\/\/[^/]*/i, "");
  }
  const { pathname, protocol } = new URL(address);
  if (protocol !== "file:") return pathname;
  // Keeps only the file name: the folders may contain the user's name.
  const name = pathname.split("/").findLast(Boolean);
  return name ? `/${name}` : "";
}
