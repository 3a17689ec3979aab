/** What the owner of an account publishes: folders or the whole account, each at its own address. */
import { answers } from "./answer.ts";
import { folder, onOff, optional, text } from "./fields.ts";
import { writes } from "./procedure.ts";

/** How a folder is shared. The password itself isn't sent to pages. */
export interface WebFeedShareRecord {
  /** The folder, or 0 for the whole account */
  stack_id: number;
  /** The part of the address after `COLLECTION_PATH` */
  path: string;
  /** The title of the collection */
  web_feed_name: string;
  /** Whether the page is turned on */
  publish: 0 | 1;
  /** "true" if visitors need a password */
  password: "true" | "";
}

/** All shares of an account that have an address, by folder. Sent when the account is loaded and after each change. */
export type WebFeedShares = Record<number, WebFeedShareRecord>;

/** The limits for the length of a shared folder's address */
export const SHARE_PATH_LENGTH = { least: 5, most: 105 };

/**
 * Converts a typed name to its form in an address: in lowercase, with "-" instead of white space, and without "-" at
 * the start.
 */
export function sharePath(typed: string): string {
  return typed.trim().toLowerCase().replace(/\s+/g, "-").replace(/^-+/, "");
}

/** Returns what is wrong with the address of a collection, if anything. `path` is the result of `sharePath`. */
export function sharePathError(path: string): "characters" | "short" | "long" | undefined {
  if (!/^[a-z\d-]*$/.test(path)) return "characters";
  if (path.length < SHARE_PATH_LENGTH.least) return "short";
  return path.length > SHARE_PATH_LENGTH.most ? "long" : undefined;
}

export interface SharePathAnswer {
  /** The stored address, or "" */
  path: string;
  /** Another collection has this address, so nothing was changed */
  taken?: "true";
  /** The folder's address was removed */
  removed?: "true";
}

const owner = ["owner"] as const;
const PASSWORD_LENGTH = 200;

export const shares = {
  /**
   * Sets the address of a shared folder, or removes it if `path` is empty. `password` "true" keeps the current
   * password. `web_feed_name` is only used for new collections. `publish` doesn't turn the page on or off, because
   * somebody else may have done so in the meantime.
   */
  checkShareURL: writes(
    owner,
    {
      stack_id: folder,
      path: text(),
      web_feed_name: text(),
      publish: optional(onOff),
      password: text(PASSWORD_LENGTH),
    },
    answers<SharePathAnswer>(),
  ),
  /** Creates a name for the address of a shared folder. */
  generateShareURL: writes(owner, { stack_id: folder, password: text(PASSWORD_LENGTH) }, answers<{ path: string }>()),
  /** Turns a page on with "true", and off with an empty text. */
  webfeed_enabled: writes(owner, { stack_id: folder, enabled: text() }, answers<{ publish: 0 | 1 }>()),
  /** Sets the password for visitors, who have to enter the new one. An empty one removes it. */
  webfeed_password: writes(
    owner,
    { stack_id: folder, password: text(PASSWORD_LENGTH) },
    answers<Pick<WebFeedShareRecord, "password">>(),
  ),
  /** Makes visitors enter the password again. */
  webfeed_reset_visitors: writes(owner, { stack_id: folder }),
};
