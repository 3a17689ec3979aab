/** One entry of an answer's `updateSync` list: one change of the account, in the order in which the server made it. */
import type { Num } from "./fields.ts";
import type { ItemEvent } from "./items.ts";
import type { PlaybackState } from "./media.ts";
import type { SettingEvent } from "./settings.ts";
import type { WebFeedShares } from "./shares.ts";

/** What happens to the account itself. */
type AccountEvent =
  /** Its own data has another value. The picture's is "" when there is none. */
  | { table: "users"; event_action: "edit"; key: "name" | "email" | "icon"; value: string }
  /** What the account has published, all of it. */
  | { table: "users"; event_action: "edit"; key: "web_feeds"; value: WebFeedShares }
  /** Pages that have loaded before have to load anew. */
  | { table: "users"; event_action: "edit"; key: "refresh"; value: unknown }
  | { table: "users"; event_action: "add" | "remove"; key: "encryption"; value: string }
  | {
      table: "users";
      event_action: "edit";
      key: "user_theme_manifest" | "theme_schedule";
      value: unknown;
      data_type?: "theme";
    }
  | { table: "settings"; event_action: "edit"; key: "mediaPlayback"; value: PlaybackState }
  /** The item that a shortcut of the quick bar was made from; the shortcut is the event's item. */
  | {
      table: "settings";
      event_action: "edit" | "remove";
      key: `quick_bar_origin:${number}`;
      value?: unknown;
      data_type: "quick_bar";
      stack_id: Num;
    };

/** Everything that an event can tell, without its place in the log. An area with events of its own adds them here. */
type AnyEvent = ItemEvent | SettingEvent | AccountEvent;

type Member = AnyEvent extends infer Event ? (Event extends unknown ? keyof Event : never) : never;
/** Names what an event hasn't, so that everybody can ask for it. */
type WithAllMembers<Event> = Event extends unknown
  ? Event & { [Name in Exclude<Member, keyof Event>]?: Name extends "stack_id" | "parent_id" ? Num : undefined }
  : never;

/** An event before it has its place in a log. */
export type NewEvent = WithAllMembers<AnyEvent>;

export type SyncEvent = NewEvent & {
  /** The event's place in the account's log, counted without gaps. */
  seq: Num;
  /** Names this event alone; a write's answer lists the ids of the events that it caused. */
  sync_id: Num;
};

/**
 * Values of the events with the table "users" and the key "encryption". Turning encryption on is an "add" whose start is
 * followed by the new key's generation and the key check, with "," between them; turning it off is a "remove".
 */
export const ENCRYPTION_CHANGE = { start: "start", finish: "done", reload: "reload" } as const;
