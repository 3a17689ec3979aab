/**
 * Moves a session to its next track. The next track's session takes over the state of this one and ends it. Until then,
 * the buttons already show the new track, and user actions apply to it.
 */
import { locateStackItem, type StackRecord } from "../../../../shared/bookmarks/index.ts";
import type { MediaSource } from "../../../../shared/desktop/index.ts";
import { account, isPublicPage } from "../../../server/state/index.ts";
import { detectEmbed, isMediaPlayerBlocked } from "../../embeds/index.ts";
import type { DeletableTrack, UpcomingTrack } from "../../types/index.ts";
import {
  type Direction,
  findQueueItem,
  playbackRootFor,
  providerControlKind,
  type QueueEntry,
} from "../queue/index.ts";
import { canTagMediaItem, trackDescriptor } from "../surface/index.ts";
import type { MediaSession } from "./media-session.ts";
import { pageSessions } from "./page-sessions.ts";
import type { AdvanceOptions, ChangeReason } from "./session-queue.ts";
import { TrackChange, type TrackHandover } from "./track-change.ts";

export interface ChangeOptions extends AdvanceOptions {
  /** Set when going back to an earlier track: the track, and the history before it */
  back?: { record: StackRecord; history: readonly QueueEntry[] } | undefined;
  /** The track opens in the lists, replacing the details of this one. */
  inline?: boolean;
}

/** Pressing "previous" twice within this time goes back in the history, in ms. */
const DOUBLE_PRESS = 350;
/** After this time, "previous" restarts the track, in seconds. */
const RESTART_AFTER = 3;

export class SessionTracks {
  /** What the player shows while the track is loading */
  upcoming: UpcomingTrack | null = null;
  change: TrackChange | null = null;
  /** The panel floats to show the change. */
  isShown = false;
  isRunning = false;
  /** Increases whenever a running change becomes obsolete. */
  #generation = 0;
  #pressedAt = Number.NEGATIVE_INFINITY;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isDeleting = false;
  readonly #session: MediaSession;

  constructor(session: MediaSession) {
    this.#session = session;
  }

  /** Shows a button as busy until the track has loaded. */
  begin(button: ChangeReason): TrackChange {
    this.change?.finish();
    const change: TrackChange = new TrackChange(
      button,
      () => {
        if (!this.isRunning || this.change !== change) return;
        this.#generation++;
        this.isRunning = false;
      },
      () => this.#onEnd(change),
    );
    this.change = change;
    return change;
  }

  /** Takes over the change that has led to this session. */
  adopt(change: TrackChange | null, inline: boolean): void {
    if (!change) return;
    if (inline) change.session = this.#session;
    change.finish();
  }

  /** Cancels a running change and its target. */
  cancel(): void {
    this.#generation++;
    this.isRunning = false;
    this.change?.finish();
  }

  dispose(): void {
    clearTimeout(this.#timer);
    this.cancel();
  }

  /** Whether the items of a running change are still the same */
  get isChangeValid(): boolean {
    const { upcoming } = this;
    const { root } = this.#session;
    return !upcoming || findQueueItem(account.stack, root, { stack_id: upcoming.id, value: upcoming.url }) !== null;
  }

  /** Plays the neighbor of the current or upcoming track. Resolves with false if there is none. */
  async go(
    direction: Direction,
    reason: ChangeReason,
    { back, inline: wantsInline = false, skipped, wraps }: ChangeOptions = {},
  ): Promise<boolean | undefined> {
    const session = this.#session;
    const { playback } = session;
    if (!session.valid || (reason === "play" && this.isRunning)) return undefined;
    const { beforeNavigate, navigate } = session.options;
    const inline = wantsInline && navigate !== undefined;
    const { upcoming } = this;
    const wasPlaying = upcoming?.play ?? (playback.playRequested || reason === "play");
    const from: QueueEntry = upcoming ? { stack_id: upcoming.id, value: upcoming.url } : session.item;
    const byHand = reason !== "play" || wraps === true;
    if (reason !== "play") session.queue.tryAgain();
    const find = () => this.#find(from, direction, reason, back?.record, { skipped, wraps: byHand });
    let target = find();

    playback.request(null);
    playback.endAttempt();
    this.isRunning = true;
    this.change?.finish();
    const isOwn = (record: StackRecord | null) => record?.stack_id === Number(session.item.stack_id);
    this.isShown = session.floating || (!inline && !session.pinned && (wasPlaying || !isOwn(target)));
    if (target && !isOwn(target)) this.#show(target, wasPlaying, reason);
    session.update(false);
    const generation = ++this.#generation;
    const isCurrent = () => session.valid && this.#generation === generation;
    let isDone = false;
    try {
      // Unsaved text in the details is saved before they close. Nothing else waits for that.
      if (inline) await beforeNavigate?.();
      if (!isCurrent() || (inline && !session.attached)) return undefined;
      const play = this.upcoming?.play ?? wasPlaying;
      target = find();
      if (!target) return false;
      if (isOwn(target)) {
        await this.#restart(play, byHand);
        isDone = true;
        return true;
      }
      this.#show(target, play, reason);
      const change = this.change!;
      const handover = this.#handOver(target, { back, byHand, change, direction, inline, play });
      if (inline) {
        const isWanted = () => {
          const follower = change.session;
          const isFollowed = change.settled && follower !== null && pageSessions.current === follower && follower.valid;
          return !isMediaPlayerBlocked() && (isFollowed || isCurrent());
        };
        const { showMediaResult } = account.proc.search;
        if (!isPublicPage() && account.boolSearchOpen && showMediaResult) await showMediaResult(target, play);
        else await navigate!(target, isWanted, play);
      } else if (!(await this.#load(target, { play }))) {
        if (pageSessions.handover === handover) pageSessions.handover = null;
        return false;
      }
      isDone = isCurrent();
      return true;
    } finally {
      this.#finish(generation, isDone);
    }
  }

  /** Handles "previous": returns to the start or to the previous track, or, when pressed twice, back in the history. */
  async previous(inline = false): Promise<void> {
    const session = this.#session;
    const { playback } = session;
    const now = performance.now();
    const isDouble = now - this.#pressedAt < DOUBLE_PRESS;
    this.#pressedAt = isDouble ? Number.NEGATIVE_INFINITY : now;
    clearTimeout(this.#timer);
    const back = this.#lastPlayed();
    const goBack = () => this.go(-1, "previous", { inline });
    if (isDouble && back) {
      await this.go(-1, "previous", { back, inline });
    } else if (playback.attempt || this.upcoming) await goBack();
    else if (playback.player?.restart && playback.position > RESTART_AFTER) playback.player.restart();
    else if (isDouble || !back) await goBack();
    else {
      this.#timer = setTimeout(() => {
        if (!session.disposed) session.run(goBack);
      }, DOUBLE_PRESS);
    }
  }

  /** Plays the item that another window has requested, if it belongs to what this player plays. */
  async playItem({ scope, stackId }: MediaSource): Promise<void> {
    const session = this.#session;
    if (!session.isForeground || !session.valid || scope !== session.scope) return;
    const record = locateStackItem(account.stack, stackId)?.item;
    const viewRoot = session.viewRoot;
    const root = playbackRootFor(account.stack, viewRoot, record);
    if (!record || !root || !session.queue.isPlayable(record)) return;
    if (record.stack_id === Number(session.item.stack_id)) {
      if (this.upcoming) this.cancel();
      if (!session.playback.isOn) await session.playback.toggle(true);
      return;
    }
    session.playback.endAttempt();
    this.cancel();
    this.isRunning = true;
    const generation = ++this.#generation;
    let isDone = false;
    try {
      this.#show(record, true, "play");
      this.#handOver(record, { byHand: true, change: this.change!, direction: 1, inline: false, play: true, root });
      isDone = await this.#load(record, { play: true, selectionRoot: root });
    } finally {
      this.#finish(generation, isDone);
    }
  }

  /** The track that can be tagged and deleted in the player: the upcoming one, otherwise the current one */
  get editable(): StackRecord | null {
    const session = this.#session;
    const { upcoming } = this;
    if (!session.showsTags || !session.valid) return null;
    const record = upcoming
      ? findQueueItem(account.stack, session.root, { stack_id: upcoming.id, value: upcoming.url })
      : session.currentItem();
    return record && canTagMediaItem(record) ? record : null;
  }

  get deletable(): DeletableTrack | null {
    const record = this.isRunning || this.upcoming ? null : this.editable;
    return record && { id: String(record.stack_id), url: record.value, title: record.nickname ?? "" };
  }

  /** Continues with the next track, and then deletes this one. */
  async delete({ id, url }: DeletableTrack): Promise<void> {
    const session = this.#session;
    const { deletable } = this;
    if (this.#isDeleting || deletable?.id !== id || deletable.url !== url) return;
    const { sync } = account.proc;
    const isSame = () => !account.unloading && account.url() === session.scope && account.proc.sync === sync;
    this.#isDeleting = true;
    try {
      const hasNext = await this.go(1, "play", { skipped: id, wraps: true });
      if (hasNext === undefined || !isSame()) return;
      const record = findQueueItem(account.stack, session.root, { stack_id: id, value: url });
      if (!record || !canTagMediaItem(record)) return;
      // Stop while this session still reports to the server.
      if (!hasNext && !session.disposed) void session.playback.stopForGood();
      await sync.removeItems!([id], { parentId: record.parent_id });
      if (!isSame()) return;
      if (!session.disposed && !session.currentItem()) session.dispose();
      account.proc.search.refreshSearch?.();
    } finally {
      this.#isDeleting = false;
    }
  }

  // ---------- Steps of a change ----------

  #find(
    from: QueueEntry,
    direction: Direction,
    reason: ChangeReason,
    back: StackRecord | undefined,
    options: AdvanceOptions,
  ): StackRecord | null {
    const { queue, root } = this.#session;
    const own = this.#session.currentItem();
    if (back) {
      const record = own && findQueueItem(account.stack, root, back);
      return record && queue.mayGoBack(record) ? record : null;
    }
    if (reason === "play" && !options.skipped && queue.repeatsOne) return own;
    return queue.next(from, direction, reason, options);
  }

  #show(target: StackRecord, play: boolean, reason: ChangeReason): void {
    if (!this.change) this.begin(reason);
    // The message was about the previous track.
    this.#session.message = "";
    this.upcoming = { ...trackDescriptor(target), play };
  }

  #handOver(
    { stack_id, value }: StackRecord,
    {
      back,
      root = this.#session.root,
      ...rest
    }: Pick<TrackHandover, "byHand" | "change" | "direction" | "inline" | "play"> & {
      back?: ChangeOptions["back"];
      root?: string;
    },
  ): TrackHandover {
    const session = this.#session;
    const { queue } = session;
    const isSameQueue = root === session.root;
    const handover: TrackHandover = {
      ...rest,
      root,
      view: session.view,
      hardwareOwnerId: session.hardwareOwnerId,
      focusedControl: session.focusedControl,
      id: String(stack_id),
      url: value,
      modes: session.modes,
      folderPin: isSameQueue ? queue.pin : null,
      shuffle: isSameQueue ? queue.shuffle : null,
      searchShuffle: queue.searchShuffle,
      failed: queue.failed,
      history: back?.history ?? (session.playback.hasPlayed ? queue.historyAfter(session.item) : queue.history),
    };
    pageSessions.handover = handover;
    return handover;
  }

  #load(target: StackRecord, { play, selectionRoot }: { play: boolean; selectionRoot?: string }): Promise<boolean> {
    const session = this.#session;
    const { beforeNavigate, loadTrack, navigate } = session.options;
    const kind = providerControlKind(detectEmbed(target.value)?.provider ?? "");
    return loadTrack(target, {
      root: session.viewRoot,
      autoplay: play,
      deferred: !play && !session.floating && kind !== "partial",
      ...(selectionRoot !== undefined && { selectionRoot }),
      ...(beforeNavigate && { beforeNavigate }),
      ...(navigate && { navigate }),
    });
  }

  async #restart(play: boolean, byHand: boolean): Promise<void> {
    const { playback } = this.#session;
    const { player } = playback;
    this.change?.finish();
    if (!player?.restart) {
      if (play && !playback.playing) await playback.toggle(true);
      return;
    }
    player.restart();
    if (!play) return;
    if (playback.playing) return;
    playback.watchStart({ byHand });
    await player.play();
  }

  #finish(generation: number, isDone: boolean): void {
    const session = this.#session;
    if (this.#generation === generation) {
      this.isRunning = false;
      if (!isDone) this.change?.finish();
    }
    if (session.disposed || this.change) return;
    this.isShown = false;
    this.upcoming = null;
    session.settle();
  }

  #onEnd(change: TrackChange): void {
    if (pageSessions.handover?.change === change) pageSessions.handover = null;
    if (this.change !== change) return;
    this.change = null;
    this.upcoming = null;
    this.isShown = false;
    if (!this.isRunning) this.#session.settle();
  }

  /** The latest track of the history that may still be played */
  #lastPlayed(): ChangeOptions["back"] {
    const { item, queue, root } = this.#session;
    for (let place = queue.history.length - 1; place >= 0; place--) {
      const entry = queue.history[place]!;
      if (entry.stack_id === String(item.stack_id)) continue;
      const record = findQueueItem(account.stack, root, entry);
      if (record && queue.mayGoBack(record)) return { record, history: queue.history.slice(0, place) };
    }
    return undefined;
  }
}
