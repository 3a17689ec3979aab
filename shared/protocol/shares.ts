/** What the owner of an account publishes: folders, or the whole of it, each at an address of its own. */
import { answers } from "./answer.ts";
import { folder, onOff, optional, text } from "./fields.ts";
import { writes } from "./procedure.ts";

/** How one folder is shared. Pages hold no passwords. */
export interface WebFeedShareRecord {
  /** The folder; 0 is the whole account. */
  stack_id: number;
  /** The part of its address after `COLLECTION_PATH`. */
  path: string;
  /** What the collection is called. */
  web_feed_name: string;
  /** Whether the page is switched on. */
  publish: 0 | 1;
  /** "true" when visitors need one. */
  password: "true" | "";
}

/** The shares of an account by folder, as the load and each change bring them: all that have an address. */
export type WebFeedShares = Record<number, WebFeedShareRecord>;

/** How long the name of a shared folder's page may be. */
export const SHARE_PATH_LENGTH = { least: 5, most: 105 };

/** What stands in an address for a typed name: small letters, one "-" for every run of blanks, and none in front. */
export function sharePath(typed: string): string {
  return typed.trim().toLowerCase().replace(/\s+/g, "-").replace(/^-+/, "");
}

/** Whether a collection's page may have this name: `path` is what `sharePath` has made of what was typed. */
export function sharePathFault(path: string): "characters" | "short" | "long" | undefined {
  if (!/^[a-z\d-]*$/.test(path)) return "characters";
  if (path.length < SHARE_PATH_LENGTH.least) return "short";
  return path.length > SHARE_PATH_LENGTH.most ? "long" : undefined;
}

export interface SharePathAnswer {
  /** The address that the server has stored; "" for none. */
  path: string;
  /** Another collection has the name: nothing was changed. */
  taken?: "true";
  /** The folder has no address any more. */
  removed?: "true";
}

const owner = ["owner"] as const;
const PASSWORD_LENGTH = 200;

export const shares = {
  /**
   * Gives a folder's page its name, or takes its address away when that is empty. `password` "true" keeps the one that there
   * is, `web_feed_name` counts for new collections alone, and `publish` switches nothing: others may have done so meanwhile.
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
  /** Makes up a name for a folder's page. */
  generateShareURL: writes(owner, { stack_id: folder, password: text(PASSWORD_LENGTH) }, answers<{ path: string }>()),
  /** Switches a page on with "true", and off with an empty text. */
  webfeed_enabled: writes(owner, { stack_id: folder, enabled: text() }, answers<{ publish: 0 | 1 }>()),
  /** Sets the password that visitors need. An empty one removes it, and forgets who has entered it. */
  webfeed_password: writes(
    owner,
    { stack_id: folder, password: text(PASSWORD_LENGTH) },
    answers<Pick<WebFeedShareRecord, "password">>(),
  ),
  /** Whoever has entered the password has to do it again. */
  webfeed_reset_visitors: writes(owner, { stack_id: folder }),
};
