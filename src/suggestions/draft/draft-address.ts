/** What somebody types as the address of a new bookmark, and the first title that comes of it. */
import { isScriptUrl, webAddress } from "../../../shared/bookmarks/index.ts";

const SCHEME = /^[a-z][a-z0-9+.-]*:\/\//i;
/** Names a scheme without slashes, as mail addresses do. What has a number behind the colon is a host with its port. */
const OTHER_SCHEME = /^[a-z][a-z0-9+.-]*:(?!\/\/|\d+(?:[/?#]|$))/i;
const SAVED = new Set(["http:", "https:", "ftp:"]);
const IPV6 = /^\[[0-9a-f:.]+\]$/i;
const IPV4 = /^\d{1,3}(?:\.\d{1,3}){3}$/;
const LABEL = /^[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])?$/i;
const LAST_LABEL = /^(?:[a-z]{2,63}|xn--[a-z0-9-]{2,59})$/i;

/** The complete address of something that can be saved, or "". Places of somebody's own network are among them. */
export function normalizeDraftUrl(value: unknown): string {
  const typed = String(value ?? "").trim();
  if (!typed || OTHER_SCHEME.test(typed)) return "";
  const url = URL.parse(SCHEME.test(typed) ? typed : `https://${typed}`);
  return url && SAVED.has(url.protocol) && url.hostname ? url.href : "";
}

/** The complete address of a page that anybody can read, or "". */
export function parsableDraftUrl(value: unknown): string {
  const address = normalizeDraftUrl(value);
  const host = webAddress(address)?.hostname.replace(/\.$/, "");
  return host && isPublicHost(host) ? address : "";
}

function isPublicHost(host: string): boolean {
  if (host.toLowerCase() === "localhost") return false;
  if (IPV6.test(host)) return true;
  if (IPV4.test(host)) return host.split(".").every((part) => Number(part) <= 255);
  const labels = host.split(".");
  return labels.length > 1 && labels.every((label) => LABEL.test(label)) && LAST_LABEL.test(labels.at(-1)!);
}

/** A title made of the host's first word, until the page is read; for code the one that is given. */
export function titleFromUrl(value: unknown, scriptTitle = "JavaScript bookmark"): string {
  if (isScriptUrl(value)) return scriptTitle;
  const address = normalizeDraftUrl(value);
  if (!address) return "";
  const host = new URL(address).hostname.replace(/^www\./i, "");
  const [first = ""] = host.split(".");
  const [initial, ...rest] = first.replace(/[-_]+/g, " ").trim();
  return initial ? initial.toUpperCase() + rest.join("") : host;
}
