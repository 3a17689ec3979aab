/**
 * Reads addresses that users have saved. They can be anything, so requests to this machine or its network must be
 * prevented: each host name is resolved here, and the connection uses exactly the address that was checked, after each
 * redirect too.
 */
import { lookup } from "node:dns";
import { type IncomingMessage, request as requestPlain } from "node:http";
import { request as requestSecure } from "node:https";
import { BlockList, isIP, type LookupFunction } from "node:net";
import { networkInterfaces } from "node:os";
import { createBrotliDecompress, createUnzip } from "node:zlib";
import { isWebAddress } from "../../shared/bookmarks/index.ts";

const MAX_BYTES = 2 * 1024 * 1024;
const MAX_REDIRECTS = 5;
const HEADERS = {
  "User-Agent": "Mozilla/5.0 (compatible; Dovenix; site details)",
  Accept: "text/html, application/xhtml+xml, image/*;q=0.9, */*;q=0.5",
  "Accept-Encoding": "gzip, br",
};

/** Networks that aren't part of the public internet */
const RESERVED = [
  "0.0.0.0/8",
  "10.0.0.0/8",
  "100.64.0.0/10",
  "127.0.0.0/8",
  "169.254.0.0/16",
  "172.16.0.0/12",
  "192.0.0.0/24",
  "192.0.2.0/24",
  "192.88.99.0/24",
  "192.168.0.0/16",
  "198.18.0.0/15",
  "198.51.100.0/24",
  "203.0.113.0/24",
  "224.0.0.0/3",
  "2001:db8::/32",
  // They contain IPv4 addresses.
  "2001::/32",
  "2002::/16",
];
/** IPv6 addresses outside this range aren't public. */
const PUBLIC_V6 = ["2000::/3"];

function isIn(networks: readonly string[], address: string): boolean {
  const family = isIP(address);
  const list = new BlockList();
  for (const network of networks) {
    const [base = "", prefix] = network.split("/");
    // A separate list for each family, because a list with both would confuse them
    if (isIP(base) === family) list.addSubnet(base, Number(prefix), family === 6 ? "ipv6" : "ipv4");
  }
  return list.check(address, family === 6 ? "ipv6" : "ipv4");
}

/** Whether an IP address is neither reserved nor in a network that this machine belongs to */
export function isPublicAddress(address: string): boolean {
  const family = isIP(address);
  if (!family || isIn(RESERVED, address) || (family === 6 && !isIn(PUBLIC_V6, address))) return false;
  const own = Object.values(networkInterfaces()).flatMap((addresses) => addresses ?? []);
  return !isIn(
    own.map(({ cidr }) => cidr ?? ""),
    address,
  );
}

/** The address must not be read, now or later. */
export class ForbiddenAddressError extends Error {}

export interface WebAnswer {
  /** The address that answered, after all redirects */
  address: string;
  status: number;
  /** The media type with its parameters, or "" */
  type: string;
  /** How many seconds the site asks to wait before the next request, or 0 */
  retryAfter: number;
  content: Buffer;
  /** The content was longer than the limit. */
  cut: boolean;
}

export type AddressCheck = (ip: string) => boolean;

function send(url: URL, signal: AbortSignal, mayRead: AddressCheck): Promise<IncomingMessage> {
  const host = url.hostname.replace(/^\[|\]$/g, "");
  const checkedLookup: LookupFunction = (name, options, done) =>
    lookup(name, { ...options, all: true }, (error, addresses) => {
      const allowed = addresses?.filter(({ address }) => mayRead(address)) ?? [];
      if (error || !allowed[0]) done(error ?? new ForbiddenAddressError(`${name} isn't a public host.`), "");
      else if (options.all) done(null, allowed);
      else done(null, allowed[0].address, allowed[0].family);
    });
  return new Promise((resolve, reject) => {
    // Host names are checked when they are resolved, which doesn't happen for IP addresses.
    if (isIP(host) && !mayRead(host)) throw new ForbiddenAddressError(`${host} isn't a public host.`);
    const request = url.protocol === "https:" ? requestSecure : requestPlain;
    request(url, { signal, headers: HEADERS, lookup: checkedLookup, agent: false })
      .on("response", resolve)
      .on("error", reject)
      .end();
  });
}

async function readBody(response: IncomingMessage): Promise<{ content: Buffer; cut: boolean }> {
  const encoding = response.headers["content-encoding"] ?? "";
  const decoder =
    encoding === "br" ? createBrotliDecompress() : /gzip|deflate/.test(encoding) ? createUnzip() : undefined;
  if (decoder) response.on("error", (error) => decoder.destroy(error)).pipe(decoder);
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of decoder ?? response) {
    chunks.push(chunk);
    size += chunk.length;
    if (size >= MAX_BYTES) break;
  }
  response.destroy();
  return { content: Buffer.concat(chunks).subarray(0, MAX_BYTES), cut: size > MAX_BYTES };
}

/** Reads at most 2 MiB from an address. Rejects with a `ForbiddenAddressError` if it must not be accessed. */
export async function readAddress(
  address: string,
  signal: AbortSignal,
  mayRead: AddressCheck = isPublicAddress,
): Promise<WebAnswer> {
  let url = new URL(address);
  for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects++) {
    if (!isWebAddress(url.href)) throw new ForbiddenAddressError(`${url.protocol} isn't the protocol of a web page.`);
    // Don't sign in with credentials that a saved address contains.
    url.username = url.password = "";
    const response = await send(url, signal, mayRead);
    const { statusCode: status = 0, headers } = response;
    if (status >= 300 && status < 400 && headers.location) {
      response.destroy();
      url = new URL(headers.location, url);
      continue;
    }
    const retryAfter = Number(headers["retry-after"]) || 0;
    return {
      address: url.href,
      status,
      type: headers["content-type"] ?? "",
      retryAfter,
      ...(await readBody(response)),
    };
  }
  throw new Error("The page redirects too often.");
}
