/**
 * Site data: what the account server reads from the page behind a link, and how far it is with that. Pages and the server
 * share these words, and the rule by which neither takes over an error page's title.
 */
import type { StackRecord } from "./stack-record.ts";

/**
 * How far the server is with the page behind a link. "waiting": the page is being fetched. "retrying": it didn't answer
 * and is asked again. "blocked": its server wants to be left alone for a while. "no_valid_icon": complete, but without an
 * icon; only `prepare_proxy_icons` tells it apart. "ineligible": there is nothing to fetch for this item.
 */
export type SiteDataStatus =
  "waiting" | "retrying" | "blocked" | "complete" | "no_valid_icon" | "failed" | "ineligible";

/** Ask again later, best through the watch list of the ping. */
export const SITE_DATA_WAITING: readonly SiteDataStatus[] = ["waiting", "retrying", "blocked"];
/** Nothing more will come by itself. */
export const SITE_DATA_FAILED: readonly SiteDataStatus[] = ["failed", "ineligible"];
/** Reasons of a failure that concern every item of the account. */
export const ACCOUNT_WIDE_REASONS: readonly string[] = [
  "account_unavailable",
  "account_encrypted",
  "account_converting",
  "proxy_disabled",
];

export interface SiteDataProgress {
  stack_id: number;
  web_data_id: number;
  status: SiteDataStatus;
  /** Of a waiting status: when it makes sense to ask again, in Unix seconds. */
  available_at_unix?: number;
  /** Of a failed one. */
  reason?: string;
}

/** What was found in the page behind a link. */
export interface SiteData {
  stack_id: number;
  web_data_id: number;
  /** The page's title, in both fields. */
  nickname?: string;
  title?: string;
  description?: string;
  keywords?: string;
  /** The icon as the server has stored it, ready to be an item's `icon`. */
  icon?: string;
  _proxy_quality?: { http_status: number; has_title: boolean; has_icon: boolean; has_description: boolean };
  /** In place of the fields above while they aren't there, and when they can't be had. */
  _proxy_pending?: SiteDataProgress;
  /** Without `no_apply`: the item's fields that the server has changed, with their new values. */
  _proxy_applied?: Partial<StackRecord>;
  /** On a fetch with a selection: the icon that the item, which had none, has now. */
  _selected_icon?: string;
  /** On a fetch with a selection: there is nothing further to suggest. */
  _selected_complete?: "true";
  /** The page can't be read, and why. */
  _proxy_error?: string;
}

/** One result of `prepare_proxy_icons`. */
export interface PreparedIcon extends SiteDataProgress {
  /** The item's icon after this, if it has one. */
  icon?: string;
  /** When page data was last applied to the item, if ever; Unix time in seconds. */
  parse_date?: number;
}

const ERROR_TITLE =
  /^(?:404|403|500|502|503)\b|not\s*found|access\s*denied|forbidden|error\s*\d{3}|just\s*a\s*moment|attention\s*required|cloudflare/i;

/** Whether what was read is a page at all, not a server's refusal or its check for robots. */
export function isSoundPage({ nickname, title, _proxy_quality: quality }: SiteData): boolean {
  if (!quality || quality.http_status >= 400) return false;
  const hasAnything = quality.has_title || quality.has_icon || quality.has_description;
  return hasAnything && !ERROR_TITLE.test((nickname || title) ?? "");
}
