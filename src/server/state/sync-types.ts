/** The sync engine as other modules use it: the `sync` group in `BookmarksState.proc`. */
import type { SiteData, SiteDataProgress, StackRecord } from "../../../shared/bookmarks/index.ts";
import type { AccountSettings, Answer, ConversionRecord, SyncEvent } from "../../../shared/protocol/index.ts";

/** What the sync engine reads in the answer to a write or a ping */
export interface SyncAnswer extends Omit<Answer, "success"> {
  success?: Answer["success"] | boolean;
  updateSync?: SyncEvent[];
  /** The ids of the events that this request has caused */
  sync_id?: number | string;
  sync_ids?: (number | string)[];
  refresh_required?: boolean;
  conversion?: ConversionRecord | null;
  /** The display settings and the theme of a public collection */
  settings?: Partial<AccountSettings>;
  /** The progress of the links that the ping has asked about */
  proxy_progress?: (SiteDataProgress & { data?: SiteData })[];
  /** Those of the documents in the ping that others have changed */
  changed_documents?: number[];
}

/** A requested or saved place of an item */
export interface SavedMove {
  stack_id: number;
  /** The destination folder: 0 for the root, -1 for the quick bar */
  parent_id: number;
  /** The 1-based place in the destination */
  order_id: number;
}

/** An open move or removal. While it is open, all answers wait. */
export interface MoveTicket {
  /** The final positions. They may be changed before the request is sent. */
  moves: SavedMove[];
  /** The positions of the items when the ticket was issued */
  before: SavedMove[];
  /** Lets the next move start. Further calls have no effect. */
  release(): void;
  failure?: Promise<void>;
}

export interface SyncEngine {
  /** Starts the pings for the loaded account. */
  init(): void;
  pingUpdate(options?: { force?: boolean; from_focus?: boolean }): void | Promise<void>;
  /**
   * The cursor to send with a write, as a value, or as this function to read it when the request is sent. Undefined
   * before the account has loaded.
   */
  get(): number | undefined;
  /** Applies an answer. Resolves when its events are in the tree, or wait for an open move. */
  generalUpdate(answer: SyncAnswer, fromPing?: boolean, fromFocus?: boolean): Promise<void>;
  /**
   * Resolves when everything received so far has been applied to the tree, including what waits for an open move. Don't
   * wait for this while holding a ticket.
   */
  settled(): Promise<void>;
  /**
   * Tells the account's other windows about this page's changes only after this promise has settled, so that related
   * changes reach them together.
   */
  notifyAfter(changes: Promise<unknown>): void;
  /** Awaited by every guarded write before it is sent */
  beforeSave(): Promise<void>;
  /** Watches a link whose site data the server is still loading. Returns whether it is watched. */
  watchProxy(record: StackRecord, progress: Pick<SiteDataProgress, "available_at_unix">): boolean;
  beginMove(moves: SavedMove[]): Promise<MoveTicket>;
  finishMove(answer: SyncAnswer, ticket: MoveTicket): Promise<void>;
  failMove(ticket: MoveTicket): Promise<void>;
  /** Removes items with everything inside them. Resolves with undefined if none of them exists any more. */
  removeItems(ids: (number | string)[], options?: { parentId?: number }): Promise<SyncAnswer | undefined>;
  recover(): Promise<void>;
}
