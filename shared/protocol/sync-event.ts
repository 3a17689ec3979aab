/** An entry of `updateSync`: a change of the account, in the order in which the server has made them. */
import type { Num } from "./fields.ts";
import type { ItemEvent } from "./items.ts";
import type { PlaybackState } from "./media.ts";
import type { SettingEvent } from "./settings.ts";
import type { WebFeedShares } from "./shares.ts";

/** Events of the account itself */
type AccountEvent =
  /** The account's own data has changed. `value` is "" if there is no picture. */
  | { table: "users"; event_action: "edit"; key: "name" | "email" | "icon"; value: string }
  /** Everything that the account has published */
  | { table: "users"; event_action: "edit"; key: "web_feeds"; value: WebFeedShares }
  /** Pages that were loaded before this event have to be reloaded */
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
  /** The item from which a shortcut in the quick bar was made. The event's item is the shortcut. */
  | {
      table: "settings";
      event_action: "edit" | "remove";
      key: `quick_bar_origin:${number}`;
      value?: unknown;
      data_type: "quick_bar";
      stack_id: Num;
    };

/** All events, without their position in the log. Areas with their own events add them here. */
type AnyEvent = ItemEvent | SettingEvent | AccountEvent;

type Member = AnyEvent extends infer Event ? (Event extends unknown ? keyof Event : never) : never;
/** Adds the members of other events as optional ones, so that they can be read from any event */
type WithAllMembers<Event> = Event extends unknown
  ? Event & { [Name in Exclude<Member, keyof Event>]?: Name extends "stack_id" | "parent_id" ? Num : undefined }
  : never;

/** An event that hasn't been added to a log yet */
export type NewEvent = WithAllMembers<AnyEvent>;

export type SyncEvent = NewEvent & {
  /** The event's position in the account's log, without gaps */
  seq: Num;
  /** Identifies the event. The answer to a write contains the ids of the events that it has caused. */
  sync_id: Num;
};

/**
 * Values of events with the table "users" and the key "encryption". Turning encryption on is an "add", and its "start"
 * is followed by the generation of the new key and its check value, separated by commas. Turning it off is a "remove".
 */
export const ENCRYPTION_CHANGE = { start: "start", finish: "done", reload: "reload" } as const;
