/**
 * `BookmarksState`, the state of the open account or public collection, which is the `bookmarks` member of `AppState`.
 * It is empty at first; `installBookmarks` sets the defaults, and loading the account fills it. Subsystems declare the
 * functions that they add here, as optional if a page can work without them.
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

/** What a visitor may do in one layout */
export interface LayoutFeatures {
  new_stack: boolean;
  delete_stack: boolean;
  edit_stack: boolean;
  layout: BookmarksLayout;
}

/** A group of functions with hooks. When the page has started, all hooks of one group run before those of the next. */
export interface ProcNamespace {
  init?(): void;
  /** Called after `init` */
  ready?(): void;
}

/** Groups of functions that subsystems add to the state */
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

/** An item's reminder */
export interface ReminderRecord {
  reminder_id: number;
  stack_id: number;
  /** "YYYY-MM-DD hh:mm:ss" in UTC */
  remind_at: string;
  status: string;
  label?: string;
  notification_hash?: string | null;
  /** When the reminder was set */
  created?: string;
  /** The user's note. It is encrypted with the key of the generation `note_ete_index`, unless that is 0. */
  note?: string;
  note_ete_index?: number;
}

/** Whether the signed-in visitor of a public collection allows embedded players */
export interface ViewerWidgetPolicy {
  /** The hash of the visitor's account */
  viewer: string;
  enabled: boolean;
  /** Keys of providers */
  denied: readonly string[];
}

/** With a function as its argument it adds a hook; without one it runs every hook once, in order. */
export type HookList = (hook?: () => void) => unknown;

export interface BookmarksState {
  /** The account's hash, which has 30 characters */
  hash: string;
  layout: BookmarksLayout;
  /** Returns the server address of a path, by default of the current one. */
  url(path?: string): string;
  name: string;
  email: string;
  icon: string;
  /** Whether a public collection has its own icon */
  icon_custom?: boolean | number | string;
  /** The id of a public collection */
  web_feed_id?: number | string;
  /** The description of a public collection */
  web_feed_description?: string;
  stack: StackMap;
  settings: AccountSettings;
  features: Record<BookmarksLayout, LayoutFeatures>;
  /** The features of the current layout */
  lof: LayoutFeatures | null;
  /** Feature flags */
  featureFlags: Record<string, boolean>;
  /** The blend modes of the lists, in the rows in which the settings show them */
  blendModes: readonly (readonly string[])[];
  /** The cell of each blend mode in `blendModes`, as "column,row" */
  arrMixSlidersIndex: Record<string, string>;
  /** Empty if the account is not encrypted */
  key_check: string;
  /** The check value of the previous key, for items that haven't been converted yet while the key is being changed */
  key_check_old: string;
  ete_index: number;
  /** When the account was created, as Unix time in seconds */
  created?: number;
  /** When the account's key was set, as Unix time in seconds; 0 or absent if it has none */
  key_changed?: number;
  /** The `seq` of the last applied event */
  sync: number;
  remindersByStackId: Record<number, ReminderRecord>;
  /** The account is being converted to or from encryption */
  conversion: ConversionRecord | null;
  proc: ProcNamespaces;
  /** This window is importing a file. The new items arrive like those that were added in other windows. */
  isImporting?: boolean;
  loaded: boolean;
  /** The account is being closed, and reads are dropped from now on */
  unloading: boolean;
  /** Adds a hook that cleans up when the account is closed. */
  setUnloading: HookList;
  /** The id of the folder or item that was opened last */
  intParent: number;
  /** The panel that was opened last */
  currentList?: HTMLElement;
  /** The root folder of the open tree: in a public collection one of its owner's folders, otherwise absent */
  parent_id?: number | string;
  /** Whether the visitor of a public collection may add and change items */
  web_feed_can_write: boolean | string;
  /** Whether the visitor of a public collection is an administrator of it */
  web_feed_admin: boolean | string;
  /** For administrators of a public collection: whether it is published, and who has or has requested access */
  web_feed_publish?: 0 | 1;
  web_feed_access?: CollectionMember[];
  /**
   * Whether this page of a public collection is locked, regardless of the stored setting. Undefined until the user
   * locks or unlocks it.
   */
  kiosk_locked?: boolean | undefined;
  /** The signed-in visitor of a public collection */
  user?: CollectionLoadAnswer["user"];
  widgetPolicy?: ViewerWidgetPolicy;
  /** Whether the visitor of a public collection may request write access */
  request_write?: boolean | string;
  /**
   * The preferences of the visitor of a public collection on this device. The brightness is null if none was chosen.
   */
  viewer_motion_preference: MotionPreference;
  viewer_brightness_preference: Brightness | null;
  /** What the account has published, by folder */
  web_feeds: WebFeedShares;
  /** The base address of public collections. "/w/" and the name of the collection follow. */
  webFeedBase: string;
  /** The script settings of a public collection's visitor, if signed in */
  viewer_javascript_bookmark_settings: Record<string, unknown> | null;
  /** A copy of the current settings, which `script-bookmarks.ts` manages */
  scriptBookmarkSettings: ScriptBookmarkSettings;
  /** Set before opening the settings screen to open one of its pages. The screen resets it. */
  pageControl: { openSettings: boolean; openSettingsSecurity: boolean; openDataMenu: boolean };

  /** The key that is held down, or false */
  strKeyDown: string | false;
  boolShiftDown: boolean;
  boolAltDown: boolean;
  boolMetaDown: boolean;
  /** Whether a pointer button is held down over the lists */
  boolMouseDown: boolean;
  /** The item whose row is being dragged. Its list doesn't show it. */
  draggedStackId?: number | null;
  /** Whether search results are shown instead of the lists */
  boolSearchOpen: boolean;
  /** Whether the panel that was opened last shows a link or a document */
  boolBookmarkOpen: boolean;
  settingsOpen: boolean;
  topMenuOpen: boolean;
  leftBarOpen: boolean;
  /** Typing doesn't filter the lists */
  disableSearch: boolean;
  /** The lists ignore keys */
  disableShortcuts: boolean;

  /** Whether a typed text is meant to be an address */
  is_url(text: string): boolean;
  /** Adds the contents of a folder and its subfolders to the three counts, which start at 0. */
  calculateBookmarkTotals(
    tree: StackMap,
    children: StackChildren | undefined,
    links: number,
    folders: number,
    marked: number,
  ): BookmarkTotals;
  /**
   * Resolves with false, after telling the user why, if folders are public, because others could no longer read them.
   */
  mayTurnOnEncryption(): Promise<boolean>;
  /** Whether nothing in the account is encrypted. If something is, the user is told that it can't be shared. */
  require_e2ee_turned_off?(): Promise<boolean>;
  /** Whether the tree contains more items and non-empty folders than the limit */
  hasMoreItemsThan(limit: number): boolean;
  /**
   * Asks for confirmation and deletes the open account, or the one whose key is being asked for. The first argument is
   * a click.
   */
  deleteAccount?(event?: unknown, options?: { source?: "account-unlock"; onCancel?(): void }): void;
  /** Runs the hooks of all groups. The page calls this last. */
  startNamespaces(): void;
  /** Shows the failure notice, if its filter doesn't suppress it. */
  notify(text: string, options?: NoticeOptions): NoticeHandle | null;

  stackMenu?: StackMenuOperations;
  /** Closes the panels to the right of an element's panel, or the panel itself if there are none. */
  closeCurrentList?(element?: Element | null): void;
  /** Moves the focus to the first row of the last panel. */
  focusFirstItem?(): void;
  /** Shows an item's icon in an element. Resolves with the icon's address, undefined if it can't be shown. */
  processIcon?(
    icon: string,
    element?: HTMLElement,
    record?: StackRecord,
    onFail?: () => void,
  ): Promise<string | undefined>;
  /** Updates whether a public collection shows only its first panel. */
  syncPublicRootClosedState?(): void;
  /** Makes a folder's title editable. */
  enterRowEditMode?(record: StackRecord, row: HTMLElement): void;
  addBookmark: AddBookmark;
  /** Changes the tree. The lists replace this with a function that also moves the rows. */
  alterStackOrder: AlterStackOrder;
  /** Cancels the current drag before items are moved back. */
  cancelActiveDrag?(): void;
  /** Tells the current drag about a change of the tree before it is applied. */
  forwardSyncEventToDrag?(event: SyncEvent): void;
  /** Redraws the quick bar. */
  refreshLeftBar?(): void;
  /** Shows or hides the suggestions for starting with a new account, depending on its items. */
  refreshStartingChoices?: (() => void) | undefined;
  /** Shows these suggestions again until the user chooses one. */
  resetOnboarding?: (() => unknown) | undefined;
  /** Applies new display settings to a public collection. */
  applyPublicDisplaySettings?(): void;
  applyPublicBranding?(): void;
  applyKioskSettings?(): void;
  activateKiosk?(): void;
  /** Returns the ids of text documents that are open for editing. The ping sends them. */
  privateOpenTextDocuments?(): number[];
  /** Tells open details views of the record that its address was changed and saved. */
  broadcastUrlChanged?(record: StackRecord): void;
  /** Reloads the icon in a details view that shows the record. */
  refreshStackIcon?(record: StackRecord): Promise<void>;
}
