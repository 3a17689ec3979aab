/**
 * Parses what services say about the author of a work, so that links lead only to the service and texts can't fill the
 * bar.
 */

const TEXT_LENGTH = 300;
const ADDRESS_LENGTH = 2048;

/** One line of text, or "" */
export function creditText(value: unknown): string {
  if (typeof value !== "string") return "";
  return value
    .replace(/[\s\p{Cc}]+/gu, " ")
    .trim()
    .slice(0, TEXT_LENGTH);
}

/** The address, if it is a plain one on the service's own site */
export function serviceAddress(value: unknown, hosts: readonly string[]): URL | null {
  if (typeof value !== "string" || value.length > ADDRESS_LENGTH) return null;
  const address = URL.parse(value);
  if (address?.protocol !== "https:" || !hosts.includes(address.host)) return null;
  return address.username || address.password ? null : address;
}
