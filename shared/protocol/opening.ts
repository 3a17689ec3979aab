/** Opening an account or a public collection and keeping in step with it, and what apps keep in the account. */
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

/** The kinds of client, as each tells its own when it opens an account. */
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

/** Switches of whole features. An answer brings all of them: the page forgets those of the last one. */
export const FEATURE_FLAGS = {
  featureFlagE2ee: true,
  snapshotFeature: false,
  leftBar: true,
  themeSystem: true,
  /** A new account chooses its first theme. */
  onboardingThemes: true,
};
export type FeatureFlags = typeof FEATURE_FLAGS;

export interface LoadAnswer extends Answer {
  hash: string;
  name: string;
  email: string;
  icon: string;
  layout: "user" | "public";
  /** The last event's `seq`: the cursor from which the page goes on. */
  sync: number;
  stack: StackMap;
  settings: AccountSettings;
  key_check: string;
  /** The check of the key before, while a conversion runs: some items are still sealed with that one. */
  key_check_old?: string;
  ete_index: number;
  /** When the account got its key, as Unix time in seconds; absent when it has none. */
  key_changed?: number;
  /** Only while the account is on its way to or from encryption, or to another key. */
  conversion?: ConversionRecord;
  /** Unix time in seconds. */
  created: number;
  /** How often the account has been opened, this time included. */
  login_count: number;
  /** 0 as long as a new account has its first steps before it. */
  onboarding_done: 0 | 1;
  featureFlags: FeatureFlags;
  /** What is new in the application since the account was last told, the oldest first. */
  new_features?: NewFeature[];
  /** What an account has published. */
  web_feeds?: WebFeedShares;
  /** The folder that a public collection begins with. */
  parent_id?: Num;
}

/** Why a load has opened nothing, and what the page can do about it. */
export interface LoadRefusal extends Answer {
  success?: "false";
  /** The hash of the account that this one has become. */
  moved_to?: string;
  /** The application path to open in its place. */
  forward_to?: string;
  /** The sign-in still waits for the code that is sent to the account's address, which is `email`. */
  confirm_email?: "true";
  email?: string;
  /** A public collection asks for a word. */
  password_required?: "true";
  /** Its author has switched a public collection off. */
  disabled?: "true";
  /** A public collection is for some people only. */
  access_restricted?: "true";
  /** Which rights may be asked for there. */
  request_read?: Flag;
  request_write?: Flag;
  /** Whoever asks has to log in first, or to have an account at all. */
  login_required?: Flag;
  account_required?: Flag;
}

/** What a load brings of a public collection. Its name is the collection's title. */
export interface CollectionLoadAnswer extends LoadAnswer {
  layout: "public";
  settings: CollectionSettings;
  web_feed_id: number;
  web_feed_description: string;
  web_feed_admin: Flag;
  web_feed_can_write: Flag;
  /** For administrators alone: whether the page is switched on, and who has a right there or has asked for one. */
  web_feed_publish?: 0 | 1;
  web_feed_access?: CollectionMember[];
  /** The collection has chosen its icon. */
  icon_custom: Flag;
  /** Whether the visitor may ask for the right to write. */
  request_write: Flag;
  /** The account with which the visitor is here, or null. */
  user: (AccountRow & VisitorReminders & { hash: string }) | null;
  viewer_javascript_bookmark_settings: Record<string, unknown> | null;
}

export interface SyncAnswer extends Answer {
  updateSync: SyncEvent[];
  /** As in the load's answer. */
  conversion?: ConversionRecord;
  /** When it was asked for: how the account or the public collection looks by now, and since when. */
  settings?: Pick<AccountSettings, "display" | "themes" | "_modified">;
  /** What was loaded may no longer be shown, or has missed too much: the page has to load anew. */
  refresh_required?: true;
  /** How far the links of the posted `proxy_watch` are. */
  proxy_progress?: (SiteDataProgress & { data?: SiteData })[];
  /** Those of the posted `document_watch` that have been saved since the posted cursor. */
  changed_documents?: number[];
  /** The answer to `document_editor`, and nothing else then. */
  collaboration?: DocumentCollaboration;
}

const readers = ["owner", "reader"] as const;

export const opening = {
  load: reads(
    readers,
    { from_extension: optional(flag), modality: optional(text()) },
    answers<LoadAnswer | LoadRefusal>(),
  ),
  /** The kinds of client that the account has been opened with. */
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
      /** Asks for the display settings and the theme as well. */
      public_theme: optional(flag),
      /** JSON: the ids of the text documents that are open, at most 32. */
      document_watch: optional(json),
      /** The document whose locks `document_editor` is about: JSON, a `DocumentLockExchange`. */
      stack_id: optional(item),
      document_editor: optional(json),
      document_viewer: optional(text(100)),
      /** JSON: a list of `stack_id` and `web_data_id`, at most 50, whose progress the answer tells. */
      proxy_watch: optional(text()),
    },
    answers<SyncAnswer>(),
  ),

  /** What an app has stored under the keys, which stand with "," between them. */
  app_data_get: reads(
    ["owner"],
    { app_key: text(), data_keys: text() },
    answers<(Answer & { success: "true"; list: Record<string, unknown> }) | Refused>(),
  ),
  /** Stores an app's values, a JSON record. */
  app_data_set: writes(["owner"], { app_key: text(), data: json }, answers<{ value: Record<string, unknown> }>()),
};
