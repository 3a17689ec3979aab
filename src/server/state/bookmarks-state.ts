/**
 * `BookmarksState`: the open account's or public collection's state, the `bookmarks` member of `AppState`.
 * It starts empty; the bookmarks namespace installs the defaults and the account load fills it. Subsystems that hang
 * operations on it declare them here, optional where a page can do without them.
 */

import type {
  BookmarkTotals,
  ScriptBookmarkSettings,
  StackChildren,
  StackMap,
  StackRecord,
} from "../../../shared/bookmarks/index.ts";
import type {
  AccountSettings,
  CollectionLoadAnswer,
  CollectionMember,
  ConversionRecord,
  SyncEvent,
  WebFeedShares,
} from "../../../shared/protocol/index.ts";
import type { NoticeHandle, NoticeOptions } from "../../core/notices/index.ts";
import type { Brightness, MotionPreference } from "../../core/preferences/index.ts";
import type { AddBookmark } from "./add-bookmark-types.ts";
import type { SearchOperations } from "./search-types.ts";
import type { SharingOperations } from "./sharing-types.ts";
import type { AlterStackOrder, StackMenuOperations } from "./stack-menu-types.ts";
import type { SyncEngine } from "./sync-types.ts";

export type BookmarksLayout = "user" | "public";

/** What a visitor may do in one layout. */
export interface LayoutFeatures {
  new_stack: boolean;
  delete_stack: boolean;
  edit_stack: boolean;
  layout: BookmarksLayout;
}

/** A namespace of operations. When the page has started, the hooks of one run before those of the next. */
export interface ProcNamespace {
  init?(): void;
  /** Runs after `init`. */
  ready?(): void;
}

/** Operations that subsystems hang on the state. */
export interface ProcNamespaces {
  bootstrap: ProcNamespace;
  connection: ProcNamespace;
  keyboard: ProcNamespace;
  search: ProcNamespace & Partial<SearchOperations>;
  settings: ProcNamespace;
  sync: ProcNamespace & Partial<SyncEngine>;
  sharing: ProcNamespace & Partial<SharingOperations>;
  apps: ProcNamespace;
  app: ProcNamespace;
  binders: ProcNamespace;
}

/** What will remind the user of an item. */
export interface ReminderRecord {
  reminder_id: number;
  stack_id: number;
  /** "YYYY-MM-DD hh:mm:ss" in UTC. */
  remind_at: string;
  status: string;
  label?: string;
  notification_hash?: string | null;
  /** When it was set. */
  created?: string;
  /** What somebody has written to themselves, sealed with the key of this generation unless that is 0. */
  note?: string;
  note_ete_index?: number;
}

/** What the signed-in visitor of a public collection has said to players that load from elsewhere. */
export interface ViewerWidgetPolicy {
  /** The hash of the visitor's account */
  viewer: string;
  enabled: boolean;
  /** Keys of providers */
  denied: readonly string[];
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
  /** A public collection has an icon of its own. */
  icon_custom?: boolean | number | string;
  /** A public collection's own id. */
  web_feed_id?: number | string;
  /** What a public collection is about. */
  web_feed_description?: string;
  stack: StackMap;
  settings: AccountSettings;
  features: Record<BookmarksLayout, LayoutFeatures>;
  /** The feature set in force. */
  lof: LayoutFeatures | null;
  /** Switches of whole features. */
  featureFlags: Record<string, boolean>;
  /** The blend modes of the lists as the settings show them, in rows. */
  blendModes: readonly (readonly string[])[];
  /** Blend mode → its cell there, as "column,row". */
  arrMixSlidersIndex: Record<string, string>;
  /** Empty when the account is not encrypted. */
  key_check: string;
  /** The check of the key that sealed items until a change of keys has reached them. */
  key_check_old: string;
  ete_index: number;
  /** When the account was made, as Unix time in seconds. */
  created?: number;
  /** When the account got its key, as Unix time in seconds; 0 or absent when it has none. */
  key_changed?: number;
  /** The `seq` of the last applied event. */
  sync: number;
  remindersByStackId: Record<number, ReminderRecord>;
  /** The account is being converted to or from encryption. */
  conversion: ConversionRecord | null;
  proc: ProcNamespaces;
  loaded: boolean;
  /** The account is being left: reads are dropped from here on. */
  unloading: boolean;
  /** Everything that ends with the account appends its teardown here. */
  setUnloading: HookList;
  /** The id of the folder or item that was opened last. */
  intParent: number;
  /** The panel that was opened last. */
  currentList?: HTMLElement;
  /** The folder in which the open tree begins, which is one of its owner's for a public collection; absent for the root. */
  parent_id?: number | string;
  /** A visitor of a public collection may change and add. */
  web_feed_can_write: boolean | string;
  /** The visitor of a public collection owns it. */
  web_feed_admin: boolean | string;
  /** For its administrators: whether a public collection is switched on, and who has a right there or has asked for one. */
  web_feed_publish?: 0 | 1;
  web_feed_access?: CollectionMember[];
  /** Whether this page of a public collection is locked, whatever is stored; unset until somebody locks or unlocks it. */
  kiosk_locked?: boolean | undefined;
  /** The signed-in visitor of a public collection. */
  user?: CollectionLoadAnswer["user"];
  widgetPolicy?: ViewerWidgetPolicy;
  /** The visitor of a public collection may ask for the right to change it. */
  request_write?: boolean | string;
  /** What the visitor of a public collection prefers on this device; null for no brightness of their own. */
  viewer_motion_preference: MotionPreference;
  viewer_brightness_preference: Brightness | null;
  /** What the account has published, by folder. */
  web_feeds: WebFeedShares;
  /** Below this address public collections lie, each at "/w/" and its name. */
  webFeedBase: string;
  /** Of the visitor of a public collection, when somebody is signed in. */
  viewer_javascript_bookmark_settings: Record<string, unknown> | null;
  /** A copy of the settings in force; `script-bookmarks.ts` has them. */
  scriptBookmarkSettings: ScriptBookmarkSettings;
  /** Set before the settings screen opens, to open one of its pages. The screen clears what it has served. */
  pageControl: { openSettings: boolean; openSettingsSecurity: boolean; openDataMenu: boolean };

  /** The key that is held down, or false. */
  strKeyDown: string | false;
  boolShiftDown: boolean;
  boolAltDown: boolean;
  boolMetaDown: boolean;
  /** A pointer button is held down over the lists. */
  boolMouseDown: boolean;
  /** The item whose row is being dragged: its list leaves it out. */
  draggedStackId?: number | null;
  /** Search results stand in the place of the lists. */
  boolSearchOpen: boolean;
  /** The panel opened last shows a link or a document. */
  boolBookmarkOpen: boolean;
  settingsOpen: boolean;
  topMenuOpen: boolean;
  leftBarOpen: boolean;
  /** Typing filters no list. */
  disableSearch: boolean;
  /** The lists take no keys. */
  disableShortcuts: boolean;

  /** Whether a typed text is meant as an address. */
  is_url(text: string): boolean;
  /** Adds what lies in and below a folder to three counts, given as 0. */
  calculateBookmarkTotals(
    tree: StackMap,
    children: StackChildren | undefined,
    links: number,
    folders: number,
    marked: number,
  ): BookmarkTotals;
  /** False, once the user has been told why, while folders are public: others couldn't read them any more. */
  mayTurnOnEncryption(): Promise<boolean>;
  /** Whether nothing in the account is encrypted; otherwise the user has been told that it can't be shared. */
  require_e2ee_turned_off?(): Promise<boolean>;
  /** Whether the tree has more items and folders with items than the limit. */
  hasMoreItemsThan(limit: number): boolean;
  /** Asks whether to delete the open account, or the one whose key is asked for, and does it. The first argument is a click. */
  deleteAccount?(event?: unknown, options?: { source?: "account-unlock"; onCancel?(): void }): void;
  /** Runs the hooks of all namespaces. The page calls it as its last step. */
  startNamespaces(): void;
  /** Shows the failure notice, if its filter lets it through. */
  notify(text: string, options?: NoticeOptions): NoticeHandle | null;

  stackMenu?: StackMenuOperations;
  /** Closes what lies to the right of an element's panel, or that panel when there is nothing. */
  closeCurrentList?(element?: Element | null): void;
  /** Moves the focus to the first row of the last panel. */
  focusFirstItem?(): void;
  /** Shows an item's icon in an element and answers its address; nothing when it can't be shown. */
  processIcon?(
    icon: string,
    element?: HTMLElement,
    record?: StackRecord,
    onFail?: () => void,
  ): Promise<string | undefined>;
  /** A public collection shows its first panel and nothing else, or no longer. */
  syncPublicRootClosedState?(): void;
  /** Turns a folder's title into a field. */
  enterRowEditMode?(record: StackRecord, row: HTMLElement): void;
  addBookmark: AddBookmark;
  /** Changes the tree; the lists put an operation in its place that moves the rows too. */
  alterStackOrder: AlterStackOrder;
  /** Cancels the drag in progress, before items are put back. */
  cancelActiveDrag?(): void;
  /** The drag in progress sees each change of the tree before it is made. */
  forwardSyncEventToDrag?(event: SyncEvent): void;
  /** The quick bar is drawn anew. */
  refreshLeftBar?(): void;
  /** The ways to start of a new account are shown or taken away, as it is by now. */
  refreshStartingChoices?: (() => void) | undefined;
  /** Shows them once more, until somebody chooses. */
  resetOnboarding?: (() => unknown) | undefined;
  /** A public collection takes over new display settings. */
  applyPublicDisplaySettings?(): void;
  applyPublicBranding?(): void;
  applyKioskSettings?(): void;
  activateKiosk?(): void;
  /** Text documents open for editing; their ids ride on the ping. */
  privateOpenTextDocuments?(): number[];
  /** Open details views of the record learn that its address was changed and saved. */
  broadcastUrlChanged?(record: StackRecord): void;
  /** A details view that shows the record reloads its icon. */
  refreshStackIcon?(record: StackRecord): Promise<void>;
}
