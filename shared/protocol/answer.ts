/** What the answers of all procedures have in common. */
import type { SyncEvent } from "./sync-event.ts";

/** Flags travel as texts. */
export type Flag = "true" | "false";

/**
 * What every answer may hold. `error` and `failure` are texts for people and may be translation markers; `code` is for
 * programs.
 */
export interface Answer {
  success?: Flag;
  error?: string;
  failure?: string;
  code?: string;
  /** The account isn't signed in on this device. */
  redirect_to_login?: "true";
  /** Somebody has signed the account out here from another device: this one may be lost, and has to forget the account's keys. */
  forget_keys?: "true";
  /** There is no such account (any more), or on loading: no such collection. */
  not_found?: "true";
}

/** A request that was refused has changed nothing. */
export interface Refused extends Answer {
  success: "false";
}

/** What the answer to every accepted write holds, whatever else is in it. */
export interface WriteAnswer extends Answer {
  success: "true";
  /** Every event after the posted cursor, the write's own included. Absent only when no cursor was posted. */
  updateSync?: SyncEvent[];
  /** The write is done, but the events can't be told: the page has to load anew. */
  refresh_required?: true;
  /** The write's own event, when it caused exactly one. */
  sync_id?: number;
  /** The write's own events, when it caused several. */
  sync_ids?: number[];
}

export type Answers<Reply> = { readonly answer: Reply } | undefined;

/** Names the type of an answer, which the program itself doesn't need. */
export function answers<Reply>(): Answers<Reply> {
  return undefined;
}

/** Whether an answer's field says yes: the server writes the text, older answers hold a boolean. */
export function isYes(value: unknown): boolean {
  return value === true || value === "true";
}
