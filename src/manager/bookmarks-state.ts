/**
 * `BookmarksState`: the open account's or public collection's state, the `bookmarks` member of `AppState`.
 * It starts empty; the bookmarks namespace installs the defaults and the account load fills it.
 */
import type { AccountSettings } from "../server/procedures.ts";
import type { StackMap } from "./stack-record.ts";

export type BookmarksLayout = "user" | "public";

/** What a visitor may do in one layout. */
export interface LayoutFeatures {
  new_stack: boolean;
  delete_stack: boolean;
  edit_stack: boolean;
  layout: BookmarksLayout;
}

/** Operations that subsystems hang on the state; each namespace may have start hooks. */
export interface ProcNamespaces {
  bootstrap: object;
  connection: object;
  keyboard: object;
  search: object;
  settings: object;
  sync: object;
  sharing: object;
  apps: object;
  app: object;
  binders: object;
}

export interface BookmarksState {
  /** The account's 30-character hash. */
  hash: string;
  layout: BookmarksLayout;
  /** The server address of the current path, or of the given one. */
  url(path?: string): string;
  name: string;
  email: string;
  icon: string;
  stack: StackMap;
  settings: AccountSettings;
  features: Record<BookmarksLayout, LayoutFeatures>;
  featureFlags: Record<string, boolean>;
  /** Empty when the account is not encrypted. */
  key_check: string;
  ete_index: number;
  /** The `seq` of the last applied event. */
  sync: number;
  remindersByStackId: Record<number, unknown>;
  proc: ProcNamespaces;
  loaded: boolean;
  unloading: boolean;
}
