/** What the answers to all procedures have in common. */
import type { SyncEvent } from "./sync-event.ts";

/** Booleans are sent as text. */
export type Flag = "true" | "false";

/**
 * The members that every answer may have. `error` and `failure` are messages for the user and may be translation
 * markers; `code` is evaluated by the page.
 */
export interface Answer {
  success?: Flag;
  error?: string;
  failure?: string;
  code?: string;
  /** The account isn't signed in on this device */
  redirect_to_login?: "true";
  /**
   * The account was signed out here from another device. This device may be lost, so it has to delete the account's
   * keys.
   */
  forget_keys?: "true";
  /** The account doesn't exist (anymore). When loading a collection: the collection doesn't exist. */
  not_found?: "true";
}

/** A refused request has changed nothing. */
export interface Refused extends Answer {
  success: "false";
}

/** The members of the answer to every successful write */
export interface WriteAnswer extends Answer {
  success: "true";
  /** All events after the posted cursor, including the ones of the write. Only absent if no cursor was posted. */
  updateSync?: SyncEvent[];
  /** The write was successful, but the events can't be sent, so the page has to be reloaded */
  refresh_required?: true;
  /** The id of the write's event, if it has caused exactly one */
  sync_id?: number;
  /** The ids of the write's events, if it has caused several */
  sync_ids?: number[];
}

export type Answers<Reply> = { readonly answer: Reply } | undefined;

/** Declares the type of an answer. There is no value at run time. */
export function answers<Reply>(): Answers<Reply> {
  return undefined;
}

/** Whether a field of an answer means "yes". The server sends a text, but older answers contain a boolean. */
export function isYes(value: unknown): boolean {
  return value === true || value === "true";
}
