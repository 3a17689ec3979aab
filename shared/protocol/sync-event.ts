/** One entry of an answer's `updateSync` list: one change of the account, in the order in which the server made it. */
import type { StackRecord } from "../bookmarks/index.ts";

export interface SyncEvent {
  /** The event's place in the account's log, counted without gaps. */
  seq: number | string;
  /** Names this event alone; a write's answer lists the ids of the events that it caused. */
  sync_id: number | string;
  event_action: "add" | "edit" | "move" | "remove" | "reminder";
  table: "stack" | "users" | "settings";
  data_type?: "folder" | "link" | "document" | "theme" | "";
  /** The item's field or the setting's name. A "settings" event names no item: `stack_id` is absent. */
  key?: string;
  value?: unknown;
  stack_id?: number | string;
  parent_id?: number | string;
  /** On an "add": the new item, or null when the server announces it without its record. */
  stack?: StackRecord | null;
}

/**
 * Values of the events with the table "users" and the key "encryption". Turning encryption on is an "add" whose start is
 * followed by the new key's generation and the key check, with "," between them; turning it off is a "remove".
 */
export const ENCRYPTION_CHANGE = { start: "start", finish: "done", reload: "reload" } as const;
