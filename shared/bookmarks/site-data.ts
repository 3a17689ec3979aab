/**
 * Site data: what the account server reads from the web page behind a link, and its progress. Pages and the server
 * share these types, and the rule that keeps both from using the title of an error page.
 */
import type { StackRecord } from "./stack-record.ts";

/**
 * The server's progress in reading the web page behind a link: "waiting" means that the page is being fetched;
 * "retrying", that it didn't respond and is tried again; "blocked", that its server has asked for a pause;
 * "no_valid_icon", that everything is done but there is no icon, which only `prepare_proxy_icons` reports;
 * "ineligible", that there is nothing to fetch for this item.
 */
export type SiteDataStatus =
  "waiting" | "retrying" | "blocked" | "complete" | "no_valid_icon" | "failed" | "ineligible";

/** Ask again later, preferably with the ping */
export const SITE_DATA_WAITING: readonly SiteDataStatus[] = ["waiting", "retrying", "blocked"];
/** There won't be a result */
export const SITE_DATA_FAILED: readonly SiteDataStatus[] = ["failed", "ineligible"];
/** Reasons for failures that affect every item of the account */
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
  /** For a waiting status: when to ask again, as Unix time in seconds */
  available_at_unix?: number;
  /** For a failed status */
  reason?: string;
}

/** Data that was found in the web page behind a link */
export interface SiteData {
  stack_id: number;
  web_data_id: number;
  /** Both contain the page's title */
  nickname?: string;
  title?: string;
  description?: string;
  keywords?: string;
  /** The icon as stored on the server, which can be used as an item's `icon` */
  icon?: string;
  _proxy_quality?: { http_status: number; has_title: boolean; has_icon: boolean; has_description: boolean };
  /** Returned instead of the fields above if they aren't available yet or can't be read */
  _proxy_pending?: SiteDataProgress;
  /** Without `no_apply`: the fields of the item that the server has changed, with their new values */
  _proxy_applied?: Partial<StackRecord>;
  /** With `selection`: the new icon of an item that had none */
  _selected_icon?: string;
  /** With `selection`: there is nothing more to suggest */
  _selected_complete?: "true";
  /** Why the page can't be read */
  _proxy_error?: string;
}

/** A result of `prepare_proxy_icons` */
export interface PreparedIcon extends SiteDataProgress {
  /** The item's icon afterwards, if it has one */
  icon?: string;
  /** When data from the web page was last applied to the item, as Unix time in seconds */
  parse_date?: number;
}

const ERROR_TITLE =
  /^(?:404|403|500|502|503)\b|not\s*found|access\s*denied|forbidden|error\s*\d{3}|just\s*a\s*moment|attention\s*required|cloudflare/i;

/** Whether the data is from an actual page, not from an error page or a check for bots */
export function isActualPage({ nickname, title, _proxy_quality: quality }: SiteData): boolean {
  if (!quality || quality.http_status >= 400) return false;
  const hasAnything = quality.has_title || quality.has_icon || quality.has_description;
  return hasAnything && !ERROR_TITLE.test((nickname || title) ?? "");
}
