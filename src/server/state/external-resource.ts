/** The guard for pictures and the like that lie on other servers: a page asks here before it loads one. */
import { webAddress } from "../../../shared/bookmarks/index.ts";
import { pageOrigin, serverAddress } from "../../core/addresses/index.ts";

export interface ExternalResourceOptions<Proxied> {
  /** Addresses whose origins may be loaded from as they are; the application's own unless given. */
  allowedOrigins?: readonly string[];
  /** Hand other addresses to the proxy; otherwise they are refused. */
  allowProxy?: boolean;
  proxy?(address: string): Proxied;
}

/**
 * The address under which a page may load a resource, or "" when it may not. What is no web address comes back as it is.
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
