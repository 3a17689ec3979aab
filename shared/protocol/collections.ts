/** Public collections: requests of visitors, and changes that administrators make on the page itself. */
import type { StackMap } from "../bookmarks/index.ts";
import { type Answer, answers } from "./answer.ts";
import { COLLECTION_KEYS, COLLECTION_SCENES, type CollectionSettings } from "./collection-settings.ts";
import { file, flag, oneOf, optional, text, whole } from "./fields.ts";
import { acts, reads, writes } from "./procedure.ts";

/** The path of public collections, on the server and in the application. A name of a-z, 0-9 and "-" follows. */
export const COLLECTION_PATH = "/w/";

/**
 * What a user may do in a public collection. "write" includes reading; administrators may also change its presentation.
 */
export type CollectionRole = "read" | "write" | "admin";

/** `success` means that the request was sent to the owner of the collection. */
export interface AccessRequestAnswer extends Answer {
  already_has_access?: "true";
  /** The visitor has to sign in or to create an account first */
  login_required?: "true";
  account_required?: "true";
  /** The given account is no longer signed in on this device */
  choose_account?: "true";
  /** The collection doesn't accept requests */
  requests_closed?: "true";
  message?: string;
}

/** The collection behind a link, for the account that contains the link */
export interface LinkedCollection extends Answer {
  /** The published folder. The tree starts with its children. */
  parent_stack?: number;
  stack?: StackMap;
  password_required?: "true";
}

/** A user who has access or has requested it */
export interface CollectionMember {
  user_id: number;
  email: string;
  role: CollectionRole;
  status: "pending" | "approved" | "denied";
}

/** A bookmark on the card of a collection: its address, its title and the path of its icon, or "" */
export interface SplashSite {
  value: string;
  nickname: string;
  icon: string;
}

/** The data for the card of a collection */
export interface SplashAnswer extends Answer {
  /** Visitors have to enter a password first */
  authenticate?: "true";
  /** There is no card. The collection's own page explains why. */
  skip?: "true";
  title?: string;
  description?: string;
  icon?: string;
  /** The path of the collection's page */
  url?: string;
  /** The number of bookmarks in the collection */
  intBookmarks?: number;
  /** Some of the bookmarks. There are more than 22 entries if the collection has more. */
  websites?: SplashSite[];
  /** The settings for script bookmarks in the visitor's own account */
  viewer_javascript_bookmark_settings?: Record<string, unknown> | null;
}

/** The answer to each change of a user's access */
interface AccessAnswer {
  access: CollectionMember[];
}

const administrators = ["administrator"] as const;
const role = oneOf(["read", "write", "admin"]);
const member = { user_id: whole, role };
const setting = { scene: oneOf(COLLECTION_SCENES), key: oneOf(COLLECTION_KEYS) };

export const collections = {
  /** The collection that a link leads to, as far as the caller may see it */
  web_feed_load: reads(["anybody"], { name: text() }, answers<LinkedCollection>()),
  /** Returns the data for the card of a collection that is embedded in another web page. */
  splash: reads(["anybody"], {}, answers<SplashAnswer>()),
  /**
   * Enters the password of the collection at the posted address, or of the one behind a link, which is then returned as
   * `data`.
   */
  web_feed_password: acts(
    ["anybody"],
    { password: text(), name: optional(text()) },
    answers<Answer & { data?: LinkedCollection }>(),
  ),
  /** Ends the kiosk mode of a collection. */
  web_feed_kiosk_unlock: reads(["reader"], { password: text() }, answers<Answer>()),
  web_feed_title: writes(administrators, { value: text(200), web_feed_id: optional(whole) }),
  web_feed_description: writes(administrators, { value: text(2000), web_feed_id: optional(whole) }),
  /**
   * Saves one of `COLLECTION_SETTINGS`, or resets it to its standard value. Both return all settings of the collection.
   */
  web_feed_setting: writes(administrators, { ...setting, value: text() }, answers<{ settings: CollectionSettings }>()),
  web_feed_remove_setting: writes(administrators, setting, answers<{ settings: CollectionSettings }>()),
  /** Stores the icon of a collection. */
  web_feed_image: writes(administrators, { file }, answers<{ icon: string }>()),
  /** Stores the logo for a collection's branding. */
  web_feed_logo: writes(administrators, { file }, answers<{ icon: string }>()),
  /** Turns the page of a collection on or off. */
  web_feed_publish: writes(administrators, { enabled: optional(flag) }, answers<{ web_feed_publish: 0 | 1 }>()),
  /** Gives the user with this e-mail address access, replacing previous access. */
  web_feed_access_add: writes(
    administrators,
    { email: text(255), role },
    answers<AccessAnswer & { not_found?: "true" }>(),
  ),
  /** Answers a request for access. */
  web_feed_access_status: writes(
    administrators,
    { ...member, status: oneOf(["approved", "denied"]) },
    answers<AccessAnswer>(),
  ),
  /** Removes a user's access or request. Users who have requested write access can keep their read access. */
  web_feed_access_remove: writes(administrators, member, answers<AccessAnswer>()),
  /** Sets the password that ends the kiosk mode. An empty one removes it. */
  web_feed_kiosk_password: writes(administrators, { password: text(200) }, answers<{ settings: CollectionSettings }>()),
  /**
   * Requests access from the owner of a collection. `email` is the address of one of the accounts that are signed in.
   */
  web_feed_request_access: acts(
    ["anybody"],
    { role: oneOf(["read", "write"]), email: optional(text()) },
    answers<AccessRequestAnswer>(),
  ),
};
