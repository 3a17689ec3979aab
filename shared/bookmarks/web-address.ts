/**
 * The schemes that an address may have before we act on it by ourselves. Bookmarks hold any address; what is opened outside,
 * loaded into a page or read by the server has passed here, whoever wrote it.
 */

/** The address in its parts, if it is a complete one of the web. */
export function webAddress(address: unknown): URL | undefined {
  return typeof address === "string" && /^https?:\/\//i.test(address) && URL.canParse(address)
    ? new URL(address)
    : undefined;
}

export function isWebAddress(address: unknown): address is string {
  return webAddress(address) !== undefined;
}

/** The same address by the other scheme of the web. One that has neither stays as it is. */
export function replaceUrlProtocol(url: string, protocol: "http" | "https"): string {
  return url.replace(/^https?(?=:\/\/)/i, protocol);
}
