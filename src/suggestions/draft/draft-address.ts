/** Interprets the typed address of a new bookmark, and derives its initial title. */
import { isScriptUrl, webAddress } from "../../../shared/bookmarks/index.ts";

const SCHEME = /^[a-z][a-z0-9+.-]*:\/\//i;
/**
 * Matches a scheme without slashes, as in e-mail addresses. If a number follows the colon, it is a host with a port.
 */
const OTHER_SCHEME = /^[a-z][a-z0-9+.-]*:(?!\/\/|\d+(?:[/?#]|$))/i;
const SAVED = new Set(["http:", "https:", "ftp:"]);
const IPV6 = /^\[[0-9a-f:.]+\]$/i;
const IPV4 = /^\d{1,3}(?:\.\d{1,3}){3}$/;
const LABEL = /^[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])?$/i;
const LAST_LABEL = /^(?:[a-z]{2,63}|xn--[a-z0-9-]{2,59})$/i;

/** The complete address if it can be saved, including addresses in a private network; otherwise "" */
export function normalizeDraftUrl(value: unknown): string {
  const typed = String(value ?? "").trim();
  if (!typed || OTHER_SCHEME.test(typed)) return "";
  const url = URL.parse(SCHEME.test(typed) ? typed : `https://${typed}`);
  return url && SAVED.has(url.protocol) && url.hostname ? url.href : "";
}

/** The complete address if the page is publicly readable, otherwise "" */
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

/** A title from the first word of the host, used until the web page has been read. For code, `scriptTitle`. */
export function titleFromUrl(value: unknown, scriptTitle = "JavaScript bookmark"): string {
  if (isScriptUrl(value)) return scriptTitle;
  const address = normalizeDraftUrl(value);
  if (!address) return "";
  const host = new URL(address).hostname.replace(/^www\./i, "");
  const [first = ""] = host.split(".");
  const [initial, ...rest] = first.replace(/[-_]+/g, " ").trim();
  return initial ? initial.toUpperCase() + rest.join("") : host;
}
