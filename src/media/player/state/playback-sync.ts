/**
 * Synchronizes the account's playback state with the one player of this page that reports, and tells that player what
 * others do. The media session registers itself and reports its events; in between, this module watches its position.
 */
import type { PlaybackAction, PlaybackAnswer, PlaybackMode, PlaybackState } from "../../../../shared/protocol/index.ts";
import { abortError } from "../../../core/errors/index.ts";
import type { AccountGuard } from "./account-guard.ts";
import type { PlaybackPayload } from "./playback-request.ts";
import { parsePlaybackState, playbackStateEvent } from "./playback-state.ts";
import { PlaybackSessionId } from "./session-id.ts";

type Timer = ReturnType<typeof setInterval>;

export interface PlaybackTransport {
  /** The target on which `playbackStateEvent` is dispatched */
  target: EventTarget;
  setInterval(action: () => void, milliseconds: number): Timer;
  clearInterval(timer: Timer): void;
  send(
    guard: AccountGuard,
    action: PlaybackAction,
    payload: PlaybackPayload,
    signal?: AbortSignal,
  ): Promise<PlaybackAnswer>;
  /** In milliseconds */
  now?(): number;
}

export interface ChosenPlayback {
  mode: PlaybackMode;
  loop: boolean;
  providers: readonly string[] | null;
}

/** The part of an account's state that its player knows */
export type PlaybackSnapshot = Omit<PlaybackState, "owner" | "at">;
export type PlaybackSample = Pick<PlaybackState, "stackId" | "position" | "playing">;

/** The media session, as far as reporting needs it */
export interface ReportingSession {
  /** Null if playback isn't stored, as in public collections */
  readonly view: AccountGuard | null;
  /** The current state. Players that can't be followed only have one when they stop. */
  snapshot(stopping?: boolean): PlaybackSnapshot | null;
  /** A short version, read every second */
  sample?(): PlaybackSample | null;
  preferences(): ChosenPlayback | null;
  /** The user has chosen another order, repeat or filter elsewhere. */
  prefs(state: PlaybackState): void;
  /** Another player has started playing. */
  stop(state: PlaybackState): void;
  /** Another player has reported its position. */
  remote(state: PlaybackState): void;
  /** The account's state before this player started, and the position that the start has reported */
  claimed(previous: PlaybackState, position: number): void;
}

/** "partial": the user is playing something that can't be followed. "select" and unknown events aren't reported. */
export type PlaybackEvent = "play" | "pause" | "stop" | "prefs" | "partial" | "select";

const HEARTBEAT = 20_000;
const WATCH = 1000;
/** The minimum time between reports of jumps */
const BETWEEN_JUMPS = 3000;
/** How many seconds the position may differ from the expected one before that counts as a jump */
const AHEAD = 2.5;
const BEHIND = 1;

/** A start that the server hasn't answered yet. States of other players are held back until then. */
interface PendingStart {
  remote: PlaybackState | null;
  superseded: boolean;
}

/** The data of the reporting session, discarded when its registration ends */
interface Registration {
  readonly session: ReportingSession;
  monitor?: Timer | undefined;
  heartbeat?: Timer | undefined;
  /** A regular report is being sent. */
  isBeating: boolean;
  sample: (PlaybackSample & { time: number }) | null;
  /** Whether jumps are detected */
  tracking: boolean;
  hasJumped: boolean;
  jumpToldAt: number;
  start: PendingStart | null;
  /** Closed by the user: only playing again reactivates it. */
  isStopped: boolean;
}

let transport: PlaybackTransport | null = null;
let registered: Registration | null = null;

const receiveState = (event: Event) => applyRemoteState((event as CustomEvent<PlaybackState>).detail);

/** Sets the function that sends requests to the server, replacing an earlier one. */
export function attachPlaybackTransport(next: PlaybackTransport): void {
  transport?.target.removeEventListener(playbackStateEvent, receiveState);
  transport = next;
  next.target.addEventListener(playbackStateEvent, receiveState);
}

/** Makes a session the one that reports, until the returned function is called or another one registers. */
export function registerPlaybackSession(session: ReportingSession): () => void {
  if (registered?.session !== session) {
    endTimers();
    registered = {
      session,
      isBeating: false,
      sample: null,
      tracking: false,
      hasJumped: false,
      jumpToldAt: Number.NEGATIVE_INFINITY,
      start: null,
      isStopped: false,
    };
  }
  startMonitor(registered);
  return () => {
    if (registered?.session !== session) return;
    endTimers();
    registered = null;
  };
}

/** Reports an event of a session to the server. Resolves with null if nothing was sent or the server refused it. */
export async function reportPlaybackEvent(
  session: ReportingSession,
  event: PlaybackEvent,
): Promise<PlaybackAnswer | null> {
  const { view } = session;
  if (!transport || !view?.isCurrent()) return null;
  if (event === "prefs" || event === "partial") {
    const chosen = session.snapshot() ?? session.preferences();
    return chosen && send(view, event, chosenIn(chosen));
  }
  const registration = registered;
  if (registration?.session !== session || (registration.isStopped && event !== "play")) return null;
  const snapshot = session.snapshot(event === "stop");
  if (!snapshot?.stackId) return null;
  if (event === "play") return reportStart(registration, view, snapshot);
  if (event === "pause") {
    endHeartbeat(registration);
    registration.hasJumped = false;
    return send(view, "report", { ...snapshot, playing: false });
  }
  if (event !== "stop") return null;
  endTracking(registration);
  registration.start = null;
  registration.isStopped = true;
  return send(view, "stop", { ...snapshot, playing: false, position: 0 });
}

/** Loads the account's current playback state. Rejects if that fails, or if the session no longer reports. */
export async function readRemotePlayback(
  session: ReportingSession,
  signal?: AbortSignal,
): Promise<PlaybackState | null> {
  const { view } = session;
  const check = () => {
    signal?.throwIfAborted();
    if (transport && view?.isCurrent() && registered?.session === session) return { transport, view, registered };
    throw abortError("The player is no longer the one that reports.");
  };
  await check().view.pending;
  const { mediaPlayback } = await check().transport.send(check().view, "read", {}, signal);
  const { registered: registration } = check();
  if (mediaPlayback === null) return null;
  const state = parsePlaybackState(mediaPlayback);
  if (!state) throw new Error("The server's playback state can't be read.");
  if (state.owner !== PlaybackSessionId) {
    registration.tracking = false;
    registration.hasJumped = false;
  }
  return state;
}

/** Sends the order, repeat and filter that were chosen while nothing is playing here. */
export function postPlaybackPreferences(guard: AccountGuard, chosen: ChosenPlayback): Promise<PlaybackAnswer | null> {
  return send(guard, "prefs", chosenIn(chosen));
}

function chosenIn({ loop, mode, providers }: ChosenPlayback): ChosenPlayback {
  return { mode, loop, providers };
}

/** Sends requests one after the other, so that a pause can't overtake its start. */
async function send(
  guard: AccountGuard,
  action: PlaybackAction,
  payload: PlaybackPayload,
): Promise<PlaybackAnswer | null> {
  const by = transport;
  if (!by || !guard.isCurrent()) return null;
  const sending = guard.pending.then(async () => {
    if (!guard.isCurrent()) return null;
    try {
      return await by.send(guard, action, { ...payload, owner: PlaybackSessionId });
    } catch (error) {
      if (guard.isCurrent()) console.warn("[media center] Playback state was not saved yet.", error);
      return null;
    }
  });
  guard.pending = sending;
  const answer = await sending;
  if (!answer || !guard.isCurrent()) return null;
  if (answer.superseded) applyRemoteState(parsePlaybackState(answer.mediaPlayback), true);
  return answer;
}

async function reportStart(
  registration: Registration,
  view: AccountGuard,
  snapshot: PlaybackSnapshot,
): Promise<PlaybackAnswer | null> {
  endHeartbeat(registration);
  registration.isStopped = false;
  registration.tracking = true;
  startMonitor(registration);
  registration.heartbeat = transport!.setInterval(() => void beat(registration, view), HEARTBEAT);
  const start: PendingStart = { remote: null, superseded: false };
  registration.start = start;

  const answer = await send(view, "start", { ...snapshot, playing: true });
  if (registered !== registration || registration.start !== start) return answer;
  registration.start = null;
  if (!view.isCurrent()) return null;
  const { remote, superseded } = start;
  const state = parsePlaybackState(answer?.mediaPlayback);
  const previous = parsePlaybackState(answer?.previous);
  if (remote && (state ? remote.at > state.at : superseded)) applyRemoteState(remote, superseded);
  else if (previous) registration.session.claimed(previous, snapshot.position);
  return answer;
}

async function beat(registration: Registration, view: AccountGuard): Promise<void> {
  const snapshot = registration.session.snapshot();
  if (!snapshot?.stackId || !snapshot.playing) return endHeartbeat(registration);
  // Without a network, the reports would queue up and all be sent when it returns.
  if (registration.isBeating) return;
  registration.isBeating = true;
  await send(view, "report", snapshot);
  registration.isBeating = false;
}

function startMonitor(registration: Registration): void {
  if (registration.monitor !== undefined || !transport || !registration.session.view?.isCurrent()) return;
  registration.sample = null;
  registration.monitor = transport.setInterval(() => watchPosition(registration), WATCH);
}

function sampleOf(session: ReportingSession): PlaybackSample | null {
  return session.sample ? session.sample() : session.snapshot();
}

function watchPosition(registration: Registration): void {
  const { sample: before, session } = registration;
  const now = sampleOf(session);
  if (!now?.stackId) {
    registration.sample = null;
    return;
  }
  const time = transport?.now?.() ?? Date.now();
  const { playing, position, stackId } = now;
  registration.sample = { stackId, position, playing, time };
  if (before?.stackId === stackId && registration.tracking) {
    const moved = position - before.position;
    const elapsed = before.playing ? (time - before.time) / 1000 : 0;
    if (moved > elapsed + AHEAD || moved < -BEHIND) registration.hasJumped = true;
  }
  if (!registration.hasJumped || time - registration.jumpToldAt < BETWEEN_JUMPS) return;
  registration.hasJumped = false;
  registration.jumpToldAt = time;
  const snapshot = session.snapshot();
  if (snapshot?.stackId && session.view) void send(session.view, "report", snapshot);
}

/**
 * Passes another player's state to the session. With `force`, that player counts as playing, whatever the state says.
 */
function applyRemoteState(state: PlaybackState | null, force = false): void {
  if (!registered?.session.view?.isCurrent() || !state || state.owner === PlaybackSessionId) return;
  const { session, start } = registered;
  if (start) {
    if (!start.remote || start.remote.at <= state.at) start.remote = state;
    start.superseded ||= force;
    return;
  }
  session.prefs(state);
  const plays = force || state.playing;
  // A player that is paused elsewhere doesn't stop this one.
  if (plays || !sampleOf(session)?.playing) endTracking(registered);
  if (plays) session.stop(state);
  session.remote(state);
}

function endTracking(registration: Registration): void {
  endHeartbeat(registration);
  registration.tracking = false;
  registration.hasJumped = false;
}

function endHeartbeat(registration: Registration): void {
  if (registration.heartbeat !== undefined) transport?.clearInterval(registration.heartbeat);
  registration.heartbeat = undefined;
}

function endTimers(): void {
  if (!registered) return;
  endHeartbeat(registered);
  if (registered.monitor !== undefined) transport?.clearInterval(registered.monitor);
  registered.monitor = undefined;
}
