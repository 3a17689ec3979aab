/**
 * Controls the player of one session: starts and pauses it, determines the position to start at, and synchronizes it
 * with the account, which reports what other devices and windows play.
 */
import type { PlaybackState } from "../../../../shared/protocol/index.ts";
import { lacksNetwork } from "../../../core/addresses/index.ts";
import { account } from "../../../server/state/index.ts";
import { isMediaPlayerBlocked } from "../../embeds/index.ts";
import type { PlayerController, PlayerReport } from "../../types/index.ts";
import {
  type PlaybackEvent,
  PlaybackSessionId,
  type PlaybackSnapshot,
  type ReportingSession,
  readAccountPlayback,
  readRemotePlayback,
  registerPlaybackSession,
  reportPlaybackEvent,
} from "../state/index.ts";
import { rememberAttribution } from "../surface/index.ts";
import type { MediaSession } from "./media-session.ts";
import { type PositionCheck, StartAttempt, type StartAttemptOptions } from "./start-attempt.ts";

export type SystemAction = "play" | "pause" | "toggle" | "next" | "previous";

/** In milliseconds. If the player hasn't followed a request by then, the request is forgotten. */
const REQUEST_TIMEOUT = 5000;
/** A position from another device still counts this long after the start, in seconds, … */
const CLAIM_TIME = 15;
/** … unless the player has been moved by more than this. */
const AHEAD = 2.5;
const BEHIND = 1;

export class SessionPlayback implements Required<ReportingSession> {
  player: PlayerController | null = null;
  playing = false;
  /** The user has started this track; it wasn't reached by the queue. */
  #isStartedByHand = false;
  /** The browser only allows the user to start this player, by a click inside it. */
  blocked = false;
  hasPlayed = false;
  attempt: StartAttempt | null = null;
  /** The position to seek to as soon as the player can, in seconds */
  pendingSeek: number | null = null;
  readonly #session: MediaSession;
  /** What the player was last asked to do; null once it has done so */
  #requested: boolean | null = null;
  #requestTimer: ReturnType<typeof setTimeout> | undefined;
  /** The user has pressed play, but the player is still loading. */
  #playsOnArrival = false;
  #start: (() => void) | null = null;
  #startsAtOnce = false;
  /** The player that is loading will start without being asked. */
  #beginsByItself = false;
  /** A start was canceled but may still happen; the player is then paused again. */
  #ignoresStart = false;
  #hasEnded = false;
  /** Time stamp of the latest state of another player that was processed */
  #remoteAt: number;
  #wasStoppedElsewhere = false;
  #mayClaim = false;
  #startedAt = 0;
  #place: Pick<PlaybackSnapshot, "parent" | "order"> = { parent: null, order: null };
  #unregister: (() => void) | undefined;

  constructor(session: MediaSession, resume: { position: number; at: number } | null | undefined) {
    this.#session = session;
    this.pendingSeek = resume?.position ?? null;
    this.#remoteAt = resume?.at ?? -1;
  }

  /** Whether it plays or is about to */
  get playRequested(): boolean {
    const { upcoming } = this.#session.tracks;
    return upcoming ? upcoming.play : (this.#requested ?? this.isOn);
  }

  get isOn(): boolean {
    return this.playing || this.attempt !== null;
  }

  /** Whether the user is watching or listening to something they started */
  get isInUse(): boolean {
    return this.playing && this.#isStartedByHand;
  }

  /**
   * Whether it should continue when the user goes elsewhere. A player that the page can't control never reports that it
   * has started.
   */
  get shouldContinue(): boolean {
    return this.playing || (this.attempt !== null && !this.#session.partial);
  }

  /**
   * Whether the desktop application treats this as an active player. This includes loading: hiding the window would
   * otherwise stop it.
   */
  get hasBegun(): boolean {
    return this.hasPlayed || this.#session.handedOver || this.isOn;
  }

  /** Whether play works although the player hasn't been loaded yet. */
  get isArmed(): boolean {
    return !this.player && this.#start !== null && this.#startsAtOnce;
  }

  /** Whether the media keys, the tray and the system can play and pause it, even if the player is still loading */
  get canToggle(): boolean {
    return !this.#session.partial && (this.player !== null || this.isArmed || this.attempt !== null);
  }

  get waitsForPlayer(): boolean {
    return this.#playsOnArrival;
  }

  get position(): number {
    return this.player?.position || 0;
  }

  // ---------- User actions ----------

  /** The play button. With `force`, it acts on the current state instead of reversing the last request. */
  async toggle(force = false): Promise<void> {
    const session = this.#session;
    if (!force && this.#requested !== null) return this.act("toggle");
    if (!session.valid || (this.blocked && !this.playing)) return;
    if (isMediaPlayerBlocked()) return session.askOwner();
    const { upcoming } = session.tracks;
    if (upcoming) {
      upcoming.play = !upcoming.play;
      if (this.playing) await this.player?.pause();
      session.update(false);
      return;
    }
    if (session.partial) {
      this.endAttempt();
      // The user has to see the player to press play in it.
      if (session.compact || (session.pinned && !session.attached)) session.wantsFloating = true;
      session.activate();
      this.report("partial");
      // The player is loaded only now, and starts by itself.
      if (this.#start) this.#start();
      else session.showPressPlayHint();
      return;
    }
    if (this.attempt) {
      this.stopStart(force);
      return;
    }
    if (this.playing) {
      this.request(false);
      await this.player?.pause();
      session.update(false);
      return;
    }
    session.queue.tryAgain();
    session.activate(false);
    if (!session.isForeground || !(await this.#findPosition())) return;
    if (session.pinned && session.requiredVideo && !session.attached) session.videoDismissed = false;
    if (this.player) {
      session.update(false);
      await this.#begin();
      return;
    }
    this.#playsOnArrival = true;
    if (this.isArmed && !session.tracks.change) session.tracks.begin("play");
    else session.update(false);
    this.#start?.();
  }

  /** Handles an action of the system's media controls, the media keys or the tray. */
  async act(action: SystemAction): Promise<void> {
    const session = this.#session;
    if (!session.valid) return;
    if (action === "next") {
      await session.tracks.go(1, "next");
      return;
    }
    if (action === "previous") {
      await session.tracks.previous();
      return;
    }
    const wanted = action === "toggle" ? !this.playRequested : action === "play";
    if (wanted === this.playRequested) return;
    // The player hasn't followed the last request yet, and the new one reverses it.
    if (this.player && !session.tracks.upcoming && !this.attempt && wanted === this.playing) {
      this.request(wanted);
      if (wanted) await this.player.play();
      else await this.player.pause();
      session.update(false);
      return;
    }
    await this.toggle(true);
  }

  seekBy(seconds: number): void {
    const session = this.#session;
    if (!session.isForeground || !session.valid || !this.hasPlayed || session.partial) return;
    this.player?.seek?.(Math.max(0, this.position + seconds));
  }

  /** Remembers a request until the player confirms it. */
  request(playing: boolean | null): void {
    clearTimeout(this.#requestTimer);
    this.#requested = playing;
    if (playing === null) return;
    this.#requestTimer = setTimeout(() => {
      this.#requested = null;
      this.#session.update(false);
    }, REQUEST_TIMEOUT);
  }

  // ---------- Starts ----------

  watchStart(options: Pick<StartAttemptOptions, "byHand" | "check" | "checked"> = {}): StartAttempt {
    this.endAttempt();
    this.#ignoresStart = false;
    const attempt: StartAttempt = new StartAttempt({
      ...options,
      onTimeout: this.#session.partial ? undefined : () => this.attempt === attempt && this.#giveUp(attempt),
    });
    this.attempt = attempt;
    return attempt;
  }

  endAttempt(): void {
    const { attempt } = this;
    this.attempt = null;
    attempt?.end();
  }

  /** Cancels a start. `byHand`: the user has pressed pause. */
  stopStart(byHand = false): void {
    const session = this.#session;
    const wasChecking = Boolean(this.attempt?.check);
    this.request(null);
    if (!wasChecking && (!this.#playsOnArrival || this.#beginsByItself)) this.#ignoresStart = true;
    this.endAttempt();
    this.#playsOnArrival = false;
    session.tracks.change?.finish();
    if (!wasChecking && this.player) {
      if (byHand) this.request(false);
      void this.player.pause();
    }
    session.update(false);
  }

  /** Pauses the player and cancels all pending starts. */
  rest(): void {
    const isStarting = this.attempt !== null || this.#playsOnArrival || this.#requested === true;
    this.request(null);
    this.endAttempt();
    this.#playsOnArrival = false;
    this.#ignoresStart = isStarting && this.player !== null && !this.playing;
    // The caller reports this if necessary.
    this.playing = false;
    void this.player?.pause();
  }

  /** The player has failed or hasn't started: the queue continues without it. */
  skip(): void {
    const session = this.#session;
    const { attempt } = this;
    const isIdle = !this.isOn || !session.valid || !session.isForeground;
    if (isIdle || isMediaPlayerBlocked() || session.tracks.upcoming) return;
    const { queue } = session;
    // Without a network, all other tracks would fail as well, and the queue would end.
    const hasNetwork = navigator.onLine;
    const willContinue = hasNetwork && !queue.repeatsOne && (attempt !== null || queue.continuesAfterTrack);
    const id = String(session.item.stack_id);
    if (hasNetwork) queue.failed = new Set(queue.failed).add(id);
    const wasPlaying = this.playing;
    this.rest();
    this.#ignoresStart = true;
    if (wasPlaying) this.report("pause");
    session.tracks.change?.finish();
    session.update(false);
    // After a track that had started, the queue always continues forwards.
    const direction = attempt ? queue.direction : 1;
    const wraps = attempt?.byHand === true;
    if (willContinue) session.run(() => session.tracks.go(direction, "play", { skipped: id, wraps }));
  }

  #giveUp(attempt: StartAttempt): void {
    if (!attempt.check) {
      this.skip();
      return;
    }
    this.stopStart();
    this.#session.fail(new Error("The server hasn't returned the position where playback should start."));
  }

  /** Asks the account for the last position on any device. Resolves with false if nothing should start any more. */
  async #findPosition(): Promise<boolean> {
    const session = this.#session;
    // Without a network, a video that has loaded can still play.
    if (!session.view || lacksNetwork()) {
      this.watchStart();
      return true;
    }
    const { player } = this;
    const check: PositionCheck = { abort: new AbortController(), player, position: this.position };
    const attempt = this.watchStart({ check });
    const remoteAt = this.#remoteAt;
    session.update(false);
    let answer: PlaybackState | null;
    try {
      answer = await readRemotePlayback(this, check.abort.signal);
    } catch (error) {
      if (this.attempt !== attempt) return false;
      console.warn("[media center] Could not check the playback position.", error);
      this.stopStart();
      session.fail(error);
      return false;
    }
    if (this.attempt !== attempt || !session.valid || isMediaPlayerBlocked()) return false;
    const known = readAccountPlayback(account);
    this.#applyPosition(known && known.at > (answer?.at ?? 0) ? known : answer, check, remoteAt);
    this.watchStart({ checked: true });
    return true;
  }

  #applyPosition(latest: PlaybackState | null, check: PositionCheck, remoteAt: number): void {
    const { handedOver } = this.#session;
    const isThis = latest?.stackId === this.#id;
    const isFresh = !this.hasPlayed && !handedOver && !this.position;
    if (latest && isThis && (latest.owner !== PlaybackSessionId || isFresh)) {
      this.remote(latest);
      return;
    }
    if (latest ? latest.at < this.#remoteAt : this.#remoteAt !== remoteAt) return;
    if (latest) this.#remoteAt = latest.at;
    const hasMoved = check.player === this.player && this.position !== check.position;
    // A track that was paused here continues at the same position, even if something else has played since.
    if (hasMoved || !latest || isThis || this.hasPlayed) {
      if (!(handedOver && !this.hasPlayed && this.pendingSeek === 0)) this.pendingSeek = null;
    } else this.pendingSeek = 0;
  }

  async #begin(): Promise<void> {
    const { attempt, player } = this;
    if (!player) return;
    this.applySeek();
    this.request(true);
    try {
      await player.play();
    } catch (error) {
      if (!attempt || this.attempt !== attempt) return;
      const name = error instanceof DOMException ? error.name : "";
      // In Safari, a stream that adds its source only now aborts the request, but plays nevertheless.
      if (name === "AbortError") return;
      if (name === "NotAllowedError") {
        this.onState({ blocked: true });
        return;
      }
      this.skip();
      throw error;
    }
  }

  applySeek(): void {
    const { pendingSeek, player } = this;
    const seek = player?.seek;
    if (pendingSeek === null || !seek) return;
    this.pendingSeek = null;
    if (player.position !== pendingSeek) seek(pendingSeek);
  }

  // ---------- Reports from the row and the player ----------

  setStart(start: (() => void) | null, immediate: boolean): void {
    this.#start = start;
    this.#startsAtOnce = immediate && start !== null;
    this.#beginsByItself = immediate && start === null;
  }

  /** Loads a player that was to be loaded when it plays. Call this when it is visible. */
  load(): void {
    if (this.isArmed && !this.#playsOnArrival) this.#start?.();
  }

  setController(controller: PlayerController | null): void {
    const session = this.#session;
    this.player = controller;
    session.update();
    if (!this.playing && (this.hasPlayed || session.handedOver)) this.applySeek();
    if (session.isForeground) controller?.retain?.();
    if (controller && this.#playsOnArrival) session.run(() => this.#begin());
  }

  onState(report: PlayerReport): void {
    const session = this.#session;
    const { blocked, playing } = report;
    if (!session.valid) return;
    if (playing && isMediaPlayerBlocked()) {
      void this.player?.pause();
      session.run(() => session.askOwner());
      return;
    }
    if (this.#ignoresStart && playing !== undefined) {
      this.#ignoresStart = false;
      if (playing) {
        void this.player?.pause();
        return;
      }
    }
    if (blocked || (playing !== undefined && playing === this.#requested)) this.request(null);
    const wasChecked = this.attempt?.checked === true;
    const wasPlaying = this.playing;
    // Without an attempt, the user has pressed play in the player itself.
    if (playing && !wasPlaying) this.#isStartedByHand = this.attempt?.byHand ?? true;
    // Set this before ending the attempt: if the window is hidden in between, the playback would stop.
    if (playing) this.playing = true;
    if (playing || blocked) {
      this.endAttempt();
      if (!session.tracks.upcoming) session.tracks.change?.finish();
    }
    if (report.attribution) rememberAttribution(session.item.value, report.attribution);
    const isNews = Object.keys(report).some((key) => key !== "playing") || playing !== wasPlaying;
    if (!isNews && !(playing && this.blocked)) return;

    if (playing) {
      if (!wasPlaying) this.#mayClaim = wasChecked || session.resuming || this.hasPlayed;
      session.activate();
      this.hasPlayed = true;
      this.#hasEnded = false;
      this.#playsOnArrival = false;
      this.blocked = false;
      session.message = "";
    }
    if (blocked !== undefined) this.blocked = blocked;
    if (blocked) this.#playsOnArrival = false;
    if (report.attribution !== undefined) session.attribution = report.attribution;
    if (playing !== undefined) this.playing = playing;
    if (session.isForeground && this.playing !== wasPlaying) this.#reportChange();
    session.update();
  }

  #reportChange(): void {
    if (this.playing) {
      this.#startedAt = performance.now();
      this.applySeek();
      this.report("play");
    } else if (this.#wasStoppedElsewhere) {
      this.#wasStoppedElsewhere = false;
      this.applySeek();
    } else this.report("pause");
  }

  /** The track has ended. Its stored position becomes 0, so that it starts at the beginning next time. */
  end(): boolean {
    const session = this.#session;
    const isExpected = session.isForeground && this.hasPlayed && !this.#ignoresStart && !session.tracks.upcoming;
    if (!session.valid || !isExpected) return false;
    this.request(null);
    this.playing = false;
    this.#hasEnded = true;
    this.report("pause");
    session.update();
    return true;
  }

  // ---------- The account's playback state ----------

  get view() {
    return this.#session.view;
  }

  get #id(): string {
    return String(this.#session.item.stack_id);
  }

  register(): void {
    this.#unregister = registerPlaybackSession(this);
  }

  unregister(): void {
    clearTimeout(this.#requestTimer);
    this.#unregister?.();
  }

  report(event: PlaybackEvent): void {
    void reportPlaybackEvent(this, event);
  }

  /** The user has closed the player, so it isn't restored later. Resolves once the account has stored this. */
  async stopForGood(): Promise<void> {
    this.rest();
    await reportPlaybackEvent(this, "stop");
  }

  snapshot(stopping = false): PlaybackSnapshot | null {
    const session = this.#session;
    if (!stopping && (!session.isForeground || session.partial)) return null;
    const record = session.currentItem();
    if (record && Number.isFinite(record.order_id)) {
      this.#place = { parent: String(record.parent_id), order: record.order_id };
    }
    const { loop, mode, providers } = session.queue;
    const position = this.#hasEnded ? 0 : this.position;
    return {
      stackId: this.#id,
      root: session.root,
      ...this.#place,
      mode,
      position,
      playing: this.playing,
      loop,
      providers,
    };
  }

  sample() {
    const session = this.#session;
    if (!session.isForeground || session.partial) return null;
    return { stackId: this.#id, position: this.#hasEnded ? 0 : this.position, playing: this.playing };
  }

  preferences() {
    const { loop, mode, providers } = this.#session.queue;
    return { mode, loop, providers };
  }

  stop({ stackId }: PlaybackState): void {
    const session = this.#session;
    if (!session.valid) return;
    const { attempt, playing } = this;
    if (session.tracks.upcoming) session.tracks.upcoming.play = false;
    if (!playing && !attempt) return;
    const isThis = stackId === this.#id;
    if (attempt?.check || (!playing && isThis && (attempt?.checked || this.hasPlayed || session.resuming))) return;
    this.request(null);
    this.#wasStoppedElsewhere = playing;
    if (attempt) this.stopStart();
    else void this.player?.pause();
  }

  prefs({ loop, mode, providers }: PlaybackState): void {
    const session = this.#session;
    if (!session.valid || session.partial) return;
    const { queue } = session;
    queue.setMode(mode);
    if (providers) queue.setProviders(providers);
    queue.loop = loop;
    session.update(false);
  }

  remote({ at, position, stackId }: PlaybackState): void {
    const session = this.#session;
    const isNews = stackId === this.#id && at > this.#remoteAt && (!this.playing || this.#wasStoppedElsewhere);
    if (!session.valid || session.partial || !isNews) return;
    this.#remoteAt = at;
    const check = this.attempt?.check;
    if (check && check.player === this.player && this.position !== check.position) {
      this.pendingSeek = null;
      return;
    }
    this.pendingSeek = position;
    if (this.hasPlayed && !this.playing) this.applySeek();
    if (check) check.position = this.position;
  }

  claimed({ at, owner, position, stackId }: PlaybackState, reported: number): void {
    const elapsed = (performance.now() - this.#startedAt) / 1000;
    const isOurs = owner === PlaybackSessionId || stackId !== this.#id || at <= this.#remoteAt;
    const isOver = !this.#mayClaim || !this.#session.valid || !this.playing || elapsed > CLAIM_TIME;
    if (isOurs || isOver || position === reported) return;
    const moved = this.position - reported;
    if (moved < -BEHIND || moved > elapsed + AHEAD) return;
    this.player?.seek?.(position);
  }
}
