/** The rules with which the main process watches and changes the requests of its pages. Each session has one set. */
import type { WebContents } from "./web-contents.ts";
import type { WebFrame } from "./web-frame.ts";

export interface RequestDetails {
  id: number;
  url: string;
  method: string;
  resourceType: string;
  referrer: string;
  timestamp: number;
  webContentsId?: number;
  webContents?: WebContents;
  frame?: WebFrame;
}

export interface BeforeRequestAnswer {
  cancel?: boolean;
  redirectURL?: string;
}

export interface BeforeSendHeadersAnswer {
  cancel?: boolean;
  requestHeaders?: Record<string, string | string[]>;
}

export interface HeadersReceivedAnswer {
  cancel?: boolean;
  responseHeaders?: Record<string, string | string[]>;
  statusLine?: string;
}

type Rule<Details, Answer> = (details: Details, callback: (answer: Answer) => void) => void;
interface Filter {
  urls: string[];
  excludeUrls?: string[];
  types?: string[];
}

/** Whether an address matches a pattern such as "https://*.example.com/*" */
export function matchesPattern(pattern: string, address: string): boolean {
  if (pattern === "<all_urls>") return true;
  const parts = /^(\*|[\w+.-]+):\/\/([^/]*)(\/.*)?$/.exec(pattern);
  if (!parts) throw new TypeError(`Invalid url pattern ${pattern}`);
  const [, scheme = "", host = "", path = "/*"] = parts;
  const glob = (text: string) => text.replace(/[.+?^${}()|[\]\\]/g, "\\$&").replaceAll("*", ".*");
  const hosts = host.startsWith("*.") ? `(?:[^/]*\\.)?${glob(host.slice(2))}` : glob(host).replaceAll(".*", "[^/]*");
  // A pattern without a port matches every port.
  const port = host.includes(":") ? "" : "(?::\\d+)?";
  return new RegExp(`^${scheme === "*" ? "\\w+" : glob(scheme)}://${hosts}${port}${glob(path)}$`, "i").test(address);
}

/** A type of rule. Only the last one that was set is used, if its filter matches. */
class RuleSlot<Details extends RequestDetails, Answer> {
  #rule: Rule<Details, Answer> | undefined;
  #filter: Filter | undefined;

  set(first: Filter | Rule<Details, Answer> | null, second?: Rule<Details, Answer> | null): void {
    const filtered = typeof first === "object" && first !== null;
    this.#filter = filtered ? first : undefined;
    this.#rule = (filtered ? second : first) ?? undefined;
    for (const pattern of this.#filter?.urls ?? []) matchesPattern(pattern, "");
  }

  applies(details: RequestDetails): boolean {
    if (!this.#rule) return false;
    const { urls, excludeUrls = [], types } = this.#filter ?? { urls: [] };
    const fits = (pattern: string) => matchesPattern(pattern, details.url);
    if (types && !types.includes(details.resourceType)) return false;
    return (urls.length === 0 || urls.some(fits)) && !excludeUrls.some(fits);
  }

  ask(details: Details): Promise<Answer | undefined> {
    if (!this.applies(details)) return Promise.resolve(undefined);
    return new Promise((resolve) => this.#rule?.(details, resolve));
  }
}

export class WebRequest {
  readonly beforeRequest = new RuleSlot<RequestDetails, BeforeRequestAnswer>();
  readonly beforeSendHeaders = new RuleSlot<
    RequestDetails & { requestHeaders: Record<string, string> },
    BeforeSendHeadersAnswer
  >();
  readonly headersReceived = new RuleSlot<
    RequestDetails & { statusCode: number; statusLine: string; responseHeaders: Record<string, string[]> },
    HeadersReceivedAnswer
  >();
  readonly onBeforeRequest = this.beforeRequest.set.bind(this.beforeRequest);
  readonly onBeforeSendHeaders = this.beforeSendHeaders.set.bind(this.beforeSendHeaders);
  readonly onHeadersReceived = this.headersReceived.set.bind(this.headersReceived);
}
