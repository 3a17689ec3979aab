/**
 * Determines what comes before and after a track: the order in which a session plays, the providers that may play, and
 * the lists that depend on both. It only reads the account's tree; the session starts the tracks.
 */
import type { StackRecord } from "../../../../shared/bookmarks/index.ts";
import { NO_PROVIDER, type PlaybackMode, type WidgetConsentState } from "../../../../shared/protocol/index.ts";
import { account } from "../../../server/state/index.ts";
import { detectEmbed } from "../../embeds/index.ts";
import type { MediaItem } from "../../types/index.ts";
import {
  buildShuffledQueue,
  type Direction,
  flattenFolder,
  neighbourInFolder,
  neighbourInList,
  providerControlKind,
  type QueueEntry,
} from "../queue/index.ts";
import { isFolderOrderMode, type PlaybackPreferences, sameList } from "../state/index.ts";
import { describePin, type FolderPinRecord } from "./folder-pin.ts";
import { activeSearchPlayback, mediaSearchResults } from "./search-playback.ts";

/** Why the track changes: the user has pressed a button, or "play" if it changes by itself. */
export type ChangeReason = "previous" | "play" | "next";

/** What the queue needs to know about its session */
export interface QueuePlace {
  readonly item: MediaItem;
  /** The folder that limits the queue */
  readonly root: string;
  readonly compact: boolean;
  consent(): WidgetConsentState | null;
  /** The current track with its present data; null once it has been deleted */
  currentItem(): StackRecord | null;
}

export interface AdvanceOptions {
  /** The id of a track that was deleted or can't be played */
  skipped?: string | undefined;
  /** Continue with the first track after the last one. */
  wraps?: boolean | undefined;
}

interface SearchShuffle {
  results: readonly QueueEntry[];
  list: readonly QueueEntry[];
}

/** How many tracks back the user can go */
const REMEMBERED = 50;

const isSame = (one: QueueEntry, other: QueueEntry) =>
  String(one.stack_id) === String(other.stack_id) && one.value === other.value;

export class SessionQueue {
  mode: PlaybackMode;
  loop: boolean;
  providers: readonly string[];
  /** The direction in which to continue after a failure */
  direction: Direction = 1;
  /** What has failed since the user last pressed a button. It isn't retried automatically. */
  failed: ReadonlySet<string> = new Set();
  /** The tracks that have been played, oldest first */
  history: readonly QueueEntry[] = [];
  pin: FolderPinRecord | null = null;
  shuffle: readonly QueueEntry[] | null = null;
  searchShuffle: SearchShuffle | null = null;
  /** What the user has chosen here, overriding what the device has stored */
  readonly chosen = new Set<"mode" | "providers" | "pin">();
  readonly #place: QueuePlace;

  constructor(place: QueuePlace, { loop, mode, providers }: PlaybackPreferences) {
    this.#place = place;
    this.mode = mode ?? "recursive";
    this.loop = loop;
    this.providers = providers;
  }

  /** The settings for playing search results, while a search determines what is played */
  get search() {
    return activeSearchPlayback(this.#place.compact);
  }

  /** Whether only one track plays */
  get playsOne(): boolean {
    const { search } = this;
    return search ? !search.continuous : this.mode === "off" || this.mode === "repeatTrack";
  }

  get repeatsOne(): boolean {
    const { search } = this;
    return search ? !search.continuous && search.loop : this.mode === "repeatTrack";
  }

  get continuesAfterTrack(): boolean {
    const { search } = this;
    return search ? search.continuous || search.loop : this.mode !== "off";
  }

  /** The pinned folder with its current data, if the order goes through folders */
  get shownPin(): FolderPinRecord | null {
    const { pin } = this;
    if (!pin || !isFolderOrderMode(this.mode)) return null;
    this.pin = describePin(account.stack, this.#place.root, pin.id);
    return this.pin;
  }

  /** The user has pressed a button, so failed tracks may be tried again. */
  tryAgain(): void {
    this.failed = new Set();
    this.direction = 1;
  }

  setMode(mode: PlaybackMode): void {
    if (mode !== this.mode) this.shuffle = null;
    this.mode = mode;
  }

  setProviders(providers: readonly string[]): void {
    if (sameList(providers, this.providers)) return;
    this.providers = providers;
    this.shuffle = this.searchShuffle = null;
  }

  /** Whether there is a player for an item, and the user has allowed it */
  isPlayable(record: Pick<StackRecord, "value">): boolean {
    const provider = detectEmbed(record.value)?.provider;
    return Boolean(provider && providerControlKind(provider) && this.#place.consent()?.choices[provider] === "allow");
  }

  /** The history for the track that follows this one */
  historyAfter(item: QueueEntry): readonly QueueEntry[] {
    const { stack_id, value } = item;
    return [...this.history, { stack_id: String(stack_id), value }].slice(-REMEMBERED);
  }

  /** Whether the user can go back to this item */
  mayGoBack(record: StackRecord): boolean {
    if (this.playsOne) return this.isPlayable(record);
    const results = mediaSearchResults(this.#place.compact);
    const isIn = (list: readonly QueueEntry[] | null) => !list || list.some((entry) => isSame(entry, record));
    return this.#staysInFolder(record) && this.#isQueueable(record) && isIn(results) && isIn(this.#pinnedItems());
  }

  /**
   * The next or previous item. The buttons wrap around at the end; automatic changes do so only if the queue repeats,
   * or with `wraps`.
   */
  next(
    from: QueueEntry,
    direction: Direction,
    reason: ChangeReason,
    { skipped, wraps = reason !== "play" }: AdvanceOptions = {},
  ): StackRecord | null {
    const { root } = this.#place;
    const tree = account.stack;
    const isManual = reason !== "play";
    const isAlone = isManual && this.playsOne;
    if ((!isAlone && this.providers[0] === NO_PROVIDER) || !this.#place.currentItem()) return null;
    if (isAlone) {
      const around = { recursive: true, loop: true, direction };
      return neighbourInFolder(tree, root, from, (record) => this.isPlayable(record), around);
    }

    const isOpen = (record: StackRecord) => {
      const id = String(record.stack_id);
      return id !== skipped && (isManual || !this.failed.has(id)) && this.#isQueueable(record);
    };
    const results = mediaSearchResults(this.#place.compact);
    if (results) {
      const options = { loop: wraps || this.search?.loop === true, direction, enterFromOutside: true };
      return neighbourInList(tree, root, from, isOpen, this.#searchList(results, from), options);
    }

    const accept = (record: StackRecord) => this.#staysInFolder(record) && isOpen(record);
    const pinned = this.#pinnedItems();
    const options = { recursive: this.mode === "recursive", loop: wraps || this.loop, direction };
    const inList = { ...options, enterFromOutside: pinned !== null };
    if (this.mode === "shuffle" || this.mode === "randomFolders" || this.mode === "folderShuffle") {
      this.shuffle ??= this.#buildShuffle(from, pinned);
      return neighbourInList(tree, root, from, accept, this.shuffle, inList);
    }
    if (pinned) return neighbourInList(tree, root, from, accept, pinned, inList);
    return neighbourInFolder(tree, root, from, accept, options);
  }

  #isQueueable(record: StackRecord): boolean {
    const provider = detectEmbed(record.value)?.provider ?? "";
    return this.isPlayable(record) && (!this.providers.length || this.providers.includes(provider));
  }

  #staysInFolder({ parent_id }: StackRecord): boolean {
    const isBound = this.mode === "folderShuffle" && !this.search;
    return !isBound || parent_id === this.#place.currentItem()?.parent_id;
  }

  /** The links to which a pinned folder limits the queue */
  #pinnedItems(): StackRecord[] | null {
    const pin = this.search ? null : this.shownPin;
    if (!pin) return null;
    return pin.isReached
      ? flattenFolder(account.stack, pin.id).filter(({ is_url, objWebFeed }) => is_url === 1 && !objWebFeed)
      : [];
  }

  #searchList(results: readonly QueueEntry[], from: QueueEntry): readonly QueueEntry[] {
    if (!this.search?.shuffle) return results;
    if (this.searchShuffle?.results !== results) {
      const accept = (record: StackRecord) => this.#isQueueable(record);
      const { root } = this.#place;
      const list = buildShuffledQueue(account.stack, root, from, accept, "shuffle", undefined, results);
      this.searchShuffle = { results, list };
    }
    return this.searchShuffle.list;
  }

  #buildShuffle(from: QueueEntry, pinned: readonly QueueEntry[] | null): readonly QueueEntry[] {
    const root = this.mode === "folderShuffle" ? String(this.#place.currentItem()!.parent_id) : this.#place.root;
    const accept = (record: StackRecord) => this.#isQueueable(record);
    return buildShuffledQueue(account.stack, root, from, accept, this.mode, undefined, pinned);
  }
}
