/** Public collections: what visitors ask for, and what administrators change on the page itself. */
import type { StackMap } from "../bookmarks/index.ts";
import { type Answer, answers } from "./answer.ts";
import { COLLECTION_KEYS, COLLECTION_SCENES, type CollectionSettings } from "./collection-settings.ts";
import { file, flag, oneOf, optional, text, whole } from "./fields.ts";
import { acts, reads, writes } from "./procedure.ts";

/** Below the server's address, and in the application too: public collections by their names of a-z, 0-9 and "-". */
export const COLLECTION_PATH = "/w/";

/** What somebody may do in a public collection. Who may write may read; administrators may change how it presents itself. */
export type CollectionRole = "read" | "write" | "admin";

/** `success` says that the collection's author has the request now. */
export interface AccessRequestAnswer extends Answer {
  already_has_access?: "true";
  /** The visitor has to log in first, or to have an account at all. */
  login_required?: "true";
  account_required?: "true";
  /** The account that was named isn't signed in on this device any more. */
  choose_account?: "true";
  /** The collection takes no requests. */
  requests_closed?: "true";
  message?: string;
}

/** The collection behind a link, for the account that has the link. */
export interface LinkedCollection extends Answer {
  /** The published folder, whose children the tree begins with. */
  parent_stack?: number;
  stack?: StackMap;
  password_required?: "true";
}

/** Somebody with a right of their own, or who has asked for one. */
export interface CollectionMember {
  user_id: number;
  email: string;
  role: CollectionRole;
  status: "pending" | "approved" | "denied";
}

/** A bookmark on the card of a collection: its address, its name and the path of its picture, or "". */
export interface SplashSite {
  value: string;
  nickname: string;
  icon: string;
}

/** What the card of a collection shows. */
export interface SplashAnswer extends Answer {
  /** Visitors have to enter a password first. */
  authenticate?: "true";
  /** There is no card: the collection's own page says why. */
  skip?: "true";
  title?: string;
  description?: string;
  icon?: string;
  /** The path of its page. */
  url?: string;
  /** How many bookmarks it has. */
  intBookmarks?: number;
  /** Some of them; more than 22 when there are more. */
  websites?: SplashSite[];
  /** What the visitor's own account says of script bookmarks. */
  viewer_javascript_bookmark_settings?: Record<string, unknown> | null;
}

/** What each change of somebody's right answers. */
interface AccessAnswer {
  access: CollectionMember[];
}

const administrators = ["administrator"] as const;
const role = oneOf(["read", "write", "admin"]);
const member = { user_id: whole, role };
const setting = { scene: oneOf(COLLECTION_SCENES), key: oneOf(COLLECTION_KEYS) };

export const collections = {
  /** The collection behind a link, as far as whoever asks may see it. */
  web_feed_load: reads(["anybody"], { name: text() }, answers<LinkedCollection>()),
  /** What the card of a collection shows in a frame on somebody's page. */
  splash: reads(["anybody"], {}, answers<SplashAnswer>()),
  /** Enters a collection's password: of the one that is posted to, or of one behind a link, which then comes as `data`. */
  web_feed_password: acts(
    ["anybody"],
    { password: text(), name: optional(text()) },
    answers<Answer & { data?: LinkedCollection }>(),
  ),
  /** Ends the kiosk mode of a collection. */
  web_feed_kiosk_unlock: reads(["reader"], { password: text() }, answers<Answer>()),
  web_feed_title: writes(administrators, { value: text(200), web_feed_id: optional(whole) }),
  web_feed_description: writes(administrators, { value: text(2000), web_feed_id: optional(whole) }),
  /** Saves one of `COLLECTION_SETTINGS`, or has its standard hold again. Both answer with all settings of the collection. */
  web_feed_setting: writes(administrators, { ...setting, value: text() }, answers<{ settings: CollectionSettings }>()),
  web_feed_remove_setting: writes(administrators, setting, answers<{ settings: CollectionSettings }>()),
  /** Stores a collection's icon. */
  web_feed_image: writes(administrators, { file }, answers<{ icon: string }>()),
  /** Stores the logo of a collection's branding. */
  web_feed_logo: writes(administrators, { file }, answers<{ icon: string }>()),
  /** Switches a collection's page on or off. */
  web_feed_publish: writes(administrators, { enabled: optional(flag) }, answers<{ web_feed_publish: 0 | 1 }>()),
  /** Gives somebody a right by the address of their account. It replaces the one that they have. */
  web_feed_access_add: writes(
    administrators,
    { email: text(255), role },
    answers<AccessAnswer & { not_found?: "true" }>(),
  ),
  /** Answers somebody's request for a right. */
  web_feed_access_status: writes(
    administrators,
    { ...member, status: oneOf(["approved", "denied"]) },
    answers<AccessAnswer>(),
  ),
  /** Removes one right, or one request: who has asked to write may go on reading. */
  web_feed_access_remove: writes(administrators, member, answers<AccessAnswer>()),
  /** Sets the password that ends kiosk mode. An empty one removes it. */
  web_feed_kiosk_password: writes(administrators, { password: text(200) }, answers<{ settings: CollectionSettings }>()),
  /** Asks the owner of a collection for a right. `email` names one of the accounts that are signed in. */
  web_feed_request_access: acts(
    ["anybody"],
    { role: oneOf(["read", "write"]), email: optional(text()) },
    answers<AccessRequestAnswer>(),
  ),
};
