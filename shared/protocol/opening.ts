/** Loading an account or a public collection, keeping it up to date, and the data that apps store in the account. */
import type { SiteData, SiteDataProgress, StackMap } from "../bookmarks/index.ts";
import type { AccountRow } from "./accounts.ts";
import { type Answer, answers, type Flag, type Refused } from "./answer.ts";
import type { CollectionSettings } from "./collection-settings.ts";
import type { CollectionMember } from "./collections.ts";
import type { DocumentCollaboration } from "./documents.ts";
import type { ConversionRecord } from "./encryption.ts";
import { cursor, flag, item, json, type Num, optional, text } from "./fields.ts";
import type { NewFeature } from "./onboarding.ts";
import { reads, writes } from "./procedure.ts";
import type { VisitorReminders } from "./reminders.ts";
import type { AccountSettings } from "./settings.ts";
import type { WebFeedShares } from "./shares.ts";
import type { SyncEvent } from "./sync-event.ts";

/** The kinds of clients. Each client sends its own when it opens an account. */
export const CLIENT_KINDS = [
  "extension-chrome",
  "extension-firefox",
  "extension-edge",
  "extension-safari",
  "desktop-windows",
  "desktop-mac",
  "mobile-ios",
  "mobile-android",
  "cli",
  "raycast",
  "mcp",
] as const;

export type ClientKind = (typeof CLIENT_KINDS)[number];

/** Feature flags. Every answer contains all of them, because the page replaces its previous ones. */
export const FEATURE_FLAGS = {
  featureFlagE2ee: true,
  snapshotFeature: false,
  leftBar: true,
  themeSystem: true,
  /** New accounts choose their first theme */
  onboardingThemes: true,
};
export type FeatureFlags = typeof FEATURE_FLAGS;

export interface LoadAnswer extends Answer {
  hash: string;
  name: string;
  email: string;
  icon: string;
  layout: "user" | "public";
  /** The `seq` of the last event, which is the cursor for further requests */
  sync: number;
  stack: StackMap;
  settings: AccountSettings;
  key_check: string;
  /** The check value of the previous key during a conversion, when some items are still encrypted with it */
  key_check_old?: string;
  ete_index: number;
  /** When the account's key was set, as Unix time in seconds. Absent if it has none. */
  key_changed?: number;
  /** Only sent while encryption is being turned on or off or the key is being changed */
  conversion?: ConversionRecord;
  /** Unix time in seconds */
  created: number;
  /** How often the account has been opened, including this time */
  login_count: number;
  /** 0 until the onboarding of a new account is done */
  onboarding_done: 0 | 1;
  featureFlags: FeatureFlags;
  /** New features that the user hasn't been told about yet, oldest first */
  new_features?: NewFeature[];
  /** What the account has published */
  web_feeds?: WebFeedShares;
  /** The root folder of a public collection */
  parent_id?: Num;
}

/** Why an account or collection wasn't loaded, and what the page can do about it */
export interface LoadRefusal extends Answer {
  success?: "false";
  /** The hash of the account that has replaced this one */
  moved_to?: string;
  /** The application path to open instead */
  forward_to?: string;
  /** The sign-in still requires the code that is sent to the account's address, which is `email` */
  confirm_email?: "true";
  email?: string;
  /** The public collection requires a password */
  password_required?: "true";
  /** The owner has turned the public collection off */
  disabled?: "true";
  /** The public collection is only available to some users */
  access_restricted?: "true";
  /** Which kinds of access can be requested */
  request_read?: Flag;
  request_write?: Flag;
  /** The caller has to log in first, or needs an account. */
  login_required?: Flag;
  account_required?: Flag;
}

/** The answer when a public collection is loaded. Its `name` is the collection's title. */
export interface CollectionLoadAnswer extends LoadAnswer {
  layout: "public";
  settings: CollectionSettings;
  web_feed_id: number;
  web_feed_description: string;
  web_feed_admin: Flag;
  web_feed_can_write: Flag;
  /** Only for administrators: whether the page is turned on, and who has or has requested access */
  web_feed_publish?: 0 | 1;
  web_feed_access?: CollectionMember[];
  /** Whether the collection has its own icon */
  icon_custom: Flag;
  /** Whether the visitor may request write access */
  request_write: Flag;
  /** The account with which the visitor is signed in, or null */
  user: (AccountRow & VisitorReminders & { hash: string }) | null;
  viewer_javascript_bookmark_settings: Record<string, unknown> | null;
}

export interface SyncAnswer extends Answer {
  updateSync: SyncEvent[];
  /** As in the answer to "load" */
  conversion?: ConversionRecord;
  /** Only sent on request: the current look of the account or collection, and when it was changed */
  settings?: Pick<AccountSettings, "display" | "themes" | "_modified">;
  /** The page may no longer show the account or collection, or has missed too many events, and has to be reloaded */
  refresh_required?: true;
  /** The progress of the links in `proxy_watch` */
  proxy_progress?: (SiteDataProgress & { data?: SiteData })[];
  /** The documents in `document_watch` that were saved after the posted cursor */
  changed_documents?: number[];
  /** The answer to `document_editor`. The answer contains nothing else then. */
  collaboration?: DocumentCollaboration;
}

const readers = ["owner", "reader"] as const;

export const opening = {
  load: reads(
    readers,
    { from_extension: optional(flag), modality: optional(text()) },
    answers<LoadAnswer | LoadRefusal>(),
  ),
  /** Returns the kinds of clients with which the account has been opened. */
  get_used_modalities: reads(
    ["owner"],
    {},
    answers<(Answer & { success: "true"; used_modalities: ClientKind[] }) | Refused>(),
  ),
  sync: reads(
    readers,
    {
      sync: cursor,
      ping: optional(flag),
      from_focus: optional(flag),
      /** Requests the display settings and the theme */
      public_theme: optional(flag),
      /** A JSON list of the ids of open text documents, at most 32 */
      document_watch: optional(json),
      /** The document to which `document_editor` refers, which is a `DocumentLockExchange` as JSON */
      stack_id: optional(item),
      document_editor: optional(json),
      document_viewer: optional(text(100)),
      /** A JSON list of at most 50 objects with `stack_id` and `web_data_id`. The answer contains their progress. */
      proxy_watch: optional(text()),
    },
    answers<SyncAnswer>(),
  ),

  /** Returns the values that an app has stored under these keys, which are separated by commas. */
  app_data_get: reads(
    ["owner"],
    { app_key: text(), data_keys: text() },
    answers<(Answer & { success: "true"; list: Record<string, unknown> }) | Refused>(),
  ),
  /** Stores an app's values, given as a JSON object. */
  app_data_set: writes(["owner"], { app_key: text(), data: json }, answers<{ value: Record<string, unknown> }>()),
};
