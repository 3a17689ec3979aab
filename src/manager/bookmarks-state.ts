/**
 * `BookmarksState`: the open account's or public collection's state, the `bookmarks` member of `AppState`.
 * It starts empty; the bookmarks namespace installs the defaults and the account load fills it. Subsystems that hang
 * operations on it declare them here, optional where a page can do without them.
 */
import type { AlterStackOrder, StackMenuOperations } from "../lists/stack-menu-types.ts";
import type { AccountSettings } from "../server/procedures.ts";
import type { SyncEngine } from "../server/sync-types.ts";
import type { StackMap, StackRecord } from "./stack-record.ts";

export type BookmarksLayout = "user" | "public";

/** What a visitor may do in one layout. */
export interface LayoutFeatures {
  new_stack: boolean;
  delete_stack: boolean;
  edit_stack: boolean;
  layout: BookmarksLayout;
}

/** A namespace of operations; its hooks run when the page has started. */
export interface ProcNamespace {
  init?(): void;
}

/** Operations that subsystems hang on the state. */
export interface ProcNamespaces {
  bootstrap: ProcNamespace;
  connection: ProcNamespace;
  keyboard: ProcNamespace;
  search: ProcNamespace;
  settings: ProcNamespace;
  sync: ProcNamespace & Partial<SyncEngine>;
  sharing: ProcNamespace;
  apps: ProcNamespace;
  app: ProcNamespace;
  binders: ProcNamespace;
}

/** Called with a function it appends it; called without one it runs every appended function once, in order. */
export type HookList = (hook?: () => void) => unknown;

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
  /** The feature set in force. */
  lof: LayoutFeatures | null;
  featureFlags: Record<string, boolean>;
  /** Empty when the account is not encrypted. */
  key_check: string;
  ete_index: number;
  /** The `seq` of the last applied event. */
  sync: number;
  remindersByStackId: Record<number, unknown>;
  proc: ProcNamespaces;
  loaded: boolean;
  /** The account is being left: reads are dropped from here on. */
  unloading: boolean;
  /** Everything that ends with the account appends its teardown here. */
  setUnloading: HookList;
  /** The id of the folder or item that was opened last. */
  intParent: number;
  /** A visitor of a public collection may change and add. */
  web_feed_can_write: boolean | string;

  stackMenu?: StackMenuOperations;
  alterStackOrder?: AlterStackOrder;
  /** Cancels the drag in progress, before items are put back. */
  cancelActiveDrag?(): void;
  /** Text documents open for editing; their ids ride on the ping. */
  privateOpenTextDocuments?(): number[];
  /** A details view that shows the record reloads its icon. */
  refreshStackIcon?(record: StackRecord): Promise<void>;
}
