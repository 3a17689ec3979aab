/**
 * The schemes that an address may have before the application opens, loads or reads it. Bookmarks can contain any
 * address, whoever wrote them, so every such address is checked here.
 */

/** Returns the parsed address if it is a complete web address. */
export function webAddress(address: unknown): URL | undefined {
  return typeof address === "string" && /^https?:\/\//i.test(address) && URL.canParse(address)
    ? new URL(address)
    : undefined;
}

export function isWebAddress(address: unknown): address is string {
  return webAddress(address) !== undefined;
}

/** Changes "http" or "https" to the given scheme. Other addresses are returned unchanged. */
export function replaceUrlProtocol(url: string, protocol: "http" | "https"): string {
  return url.replace(/^https?(?=:\/\/)/i, protocol);
}
