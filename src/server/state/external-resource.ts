/**
 * Decides whether a page may load pictures and other resources from other servers. Pages call this before they load
 * one.
 */
import { webAddress } from "../../../shared/bookmarks/index.ts";
import { pageOrigin, serverAddress } from "../../core/addresses/index.ts";

export interface ExternalResourceOptions<Proxied> {
  /** Addresses from whose origins resources may be loaded directly, by default the application's own */
  allowedOrigins?: readonly string[];
  /** Load from other addresses through the proxy instead of rejecting them */
  allowProxy?: boolean;
  proxy?(address: string): Proxied;
}

/**
 * Returns the address from which a page may load a resource, or "" if it may not. Anything but a web address is
 * returned unchanged.
 */
export function safeExternalResourceUrl<Proxied = string>(
  address: string,
  { allowedOrigins = [serverAddress, pageOrigin], allowProxy, proxy }: ExternalResourceOptions<Proxied> = {},
): string | Proxied {
  if (!/^(?:https?:)?\/\//i.test(address)) return address;
  const complete = address.startsWith("//") ? `https:${address}` : address;
  const origin = webAddress(complete)?.origin;
  if (!origin) return "";
  if (allowedOrigins.some((allowed) => webAddress(allowed)?.origin === origin)) return complete;
  return allowProxy && proxy ? proxy(complete) : "";
}
