/** The sync engine as its callers see it: the `sync` namespace of `BookmarksState.proc`. */
import type { SiteData, SiteDataProgress, StackRecord } from "../../../shared/bookmarks/index.ts";
import type { AccountSettings, Answer, ConversionRecord, SyncEvent } from "../../../shared/protocol/index.ts";

/** What the engine reads of any answer to a write or a ping. */
export interface SyncAnswer extends Omit<Answer, "success"> {
  success?: Answer["success"] | boolean;
  updateSync?: SyncEvent[];
  /** Ids of the events that answer the request itself. */
  sync_id?: number | string;
  sync_ids?: (number | string)[];
  refresh_required?: boolean;
  conversion?: ConversionRecord | null;
  /** Of a public collection: its display settings and theme. */
  settings?: Partial<AccountSettings>;
  /** How far the links are that the ping has asked about. */
  proxy_progress?: (SiteDataProgress & { data?: SiteData })[];
  /** Text documents among those that the ping has named, changed by others. */
  changed_documents?: number[];
}

/** One requested or saved place. */
export interface SavedMove {
  stack_id: number;
  /** The destination: 0 is the root, -1 the quick bar. */
  parent_id: number;
  /** 1-based place in the destination. */
  order_id: number;
}

/** One open move or removal. While it is open, answers wait. */
export interface MoveTicket {
  /** The mover may write the final place into these before it posts. */
  moves: SavedMove[];
  /** Where the items stood when the ticket was issued. */
  before: SavedMove[];
  /** Lets the next move start; calling it again does no harm. */
  release(): void;
  failure?: Promise<void>;
}

export interface SyncEngine {
  /** Starts the pings of the loaded account. */
  init(): void;
  pingUpdate(options?: { force?: boolean; from_focus?: boolean }): void | Promise<void>;
  /**
   * The cursor to post with a write, as a value or, for the value at sending time, as this operation itself. Before the
   * account has loaded there is none.
   */
  get(): number | undefined;
  /** Hands over an answer; resolves when its events are in the tree or held behind an open move. */
  generalUpdate(answer: SyncAnswer, fromPing?: boolean, fromFocus?: boolean): Promise<void>;
  /**
   * Resolves when everything handed over so far is in the tree, also what waits behind an open move. Whoever has a ticket
   * must not wait for it.
   */
  settled(): Promise<void>;
  /**
   * Has the account's other windows hear of this page's changes only when this has settled, so that changes which belong together
   * reach them together.
   */
  tellAfter(changes: Promise<unknown>): void;
  /** Every guarded write waits for this before it is sent. */
  beforeSave(): Promise<void>;
  /** Watches a link whose site data the server is still fetching; answers whether it is watched. */
  watchProxy(record: StackRecord, progress: Pick<SiteDataProgress, "available_at_unix">): boolean;
  beginMove(moves: SavedMove[]): Promise<MoveTicket>;
  finishMove(answer: SyncAnswer, ticket: MoveTicket): Promise<void>;
  failMove(ticket: MoveTicket): Promise<void>;
  /** Removes items with everything below them; answers nothing when none of them is left. */
  removeItems(ids: (number | string)[], options?: { parentId?: number }): Promise<SyncAnswer | undefined>;
  recover(): Promise<void>;
}
