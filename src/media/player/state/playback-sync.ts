/**
 * Keeps the account's playback state in step with the one player of this page that reports, and tells that player what others do.
 * The media session registers itself and reports its events; between them its position is watched here.
 */
import type { PlaybackAction, PlaybackAnswer, PlaybackMode, PlaybackState } from "../../../../shared/protocol/index.ts";
import { abortError } from "../../../core/errors/index.ts";
import type { AccountGuard } from "./account-guard.ts";
import type { PlaybackPayload } from "./playback-request.ts";
import { parsePlaybackState, playbackStateEvent } from "./playback-state.ts";
import { PlaybackSessionId } from "./session-id.ts";

type Timer = ReturnType<typeof setInterval>;

export interface PlaybackTransport {
  /** Where `playbackStateEvent` is heard */
  target: EventTarget;
  setInterval(action: () => void, milliseconds: number): Timer;
  clearInterval(timer: Timer): void;
  send(
    guard: AccountGuard,
    action: PlaybackAction,
    payload: PlaybackPayload,
    signal?: AbortSignal,
  ): Promise<PlaybackAnswer>;
  /** Milliseconds */
  now?(): number;
}

export interface ChosenPlayback {
  mode: PlaybackMode;
  loop: boolean;
  providers: readonly string[] | null;
}

/** Everything of an account's state that its player knows. */
export type PlaybackSnapshot = Omit<PlaybackState, "owner" | "at">;
export type PlaybackSample = Pick<PlaybackState, "stackId" | "position" | "playing">;

/** What a media session gives to report, and what it is told. */
export interface ReportingSession {
  /** Null where nothing is kept, as in public collections. */
  readonly view: AccountGuard | null;
  /** What it plays. Players that can't be followed have one only when they stop. */
  snapshot(stopping?: boolean): PlaybackSnapshot | null;
  /** The same in short, asked every second. */
  sample?(): PlaybackSample | null;
  preferences(): ChosenPlayback | null;
  /** Somebody has chosen another order, repeat or filter. */
  prefs(state: PlaybackState): void;
  /** Another player plays. */
  stop(state: PlaybackState): void;
  /** Another player has told its position. */
  remote(state: PlaybackState): void;
  /** What the account held before this player started, and the position that the start has told. */
  claimed(previous: PlaybackState, position: number): void;
}

/** "partial": somebody plays what can't be followed. "select" and unknown words report nothing. */
export type PlaybackEvent = "play" | "pause" | "stop" | "prefs" | "partial" | "select";

const HEARTBEAT = 20_000;
const WATCH = 1000;
/** Jumps are told at most so often. */
const BETWEEN_JUMPS = 3000;
/** So many seconds a position may be ahead or behind before somebody has moved it. */
const AHEAD = 2.5;
const BEHIND = 1;

/** A start that the server hasn't answered yet. What others say meanwhile waits for the answer. */
interface PendingStart {
  remote: PlaybackState | null;
  superseded: boolean;
}

/** What is known of the session that reports; it ends with its registration. */
interface Registration {
  readonly session: ReportingSession;
  monitor?: Timer | undefined;
  heartbeat?: Timer | undefined;
  /** A beat is on its way. */
  isBeating: boolean;
  sample: (PlaybackSample & { time: number }) | null;
  /** Jumps are looked for. */
  tracking: boolean;
  hasJumped: boolean;
  jumpToldAt: number;
  start: PendingStart | null;
  /** Closed by its user: nothing brings it back but a play. */
  isStopped: boolean;
}

let transport: PlaybackTransport | null = null;
let registered: Registration | null = null;

const hearState = (event: Event) => takeRemote((event as CustomEvent<PlaybackState>).detail);

/** Gives this module its way to the server. A later one takes the place of the first. */
export function attachPlaybackTransport(next: PlaybackTransport): void {
  transport?.target.removeEventListener(playbackStateEvent, hearState);
  transport = next;
  next.target.addEventListener(playbackStateEvent, hearState);
}

/** Makes a session the one that reports, until it calls what it gets back or another one registers. */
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

/** Tells the server what has happened in a session. Null when nothing was sent, or when the server didn’t take it. */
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

/** What the account plays by now. Rejects when that can't be found out, or when the session no longer reports. */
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

/** Sends the order, repeat and filter that were chosen while nothing plays here. */
export function postPlaybackPreferences(guard: AccountGuard, chosen: ChosenPlayback): Promise<PlaybackAnswer | null> {
  return send(guard, "prefs", chosenIn(chosen));
}

function chosenIn({ loop, mode, providers }: ChosenPlayback): ChosenPlayback {
  return { mode, loop, providers };
}

/** Sends behind whatever the guard has sent before, so that no pause overtakes its start. */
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
  if (answer.superseded) takeRemote(parsePlaybackState(answer.mediaPlayback), true);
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
  if (remote && (state ? remote.at > state.at : superseded)) takeRemote(remote, superseded);
  else if (previous) registration.session.claimed(previous, snapshot.position);
  return answer;
}

async function beat(registration: Registration, view: AccountGuard): Promise<void> {
  const snapshot = registration.session.snapshot();
  if (!snapshot?.stackId || !snapshot.playing) return endHeartbeat(registration);
  // Without a network they would pile up, and all go out when it is back.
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

/** Tells the session of another player's state. With `force` that one plays, whatever the state says. */
function takeRemote(state: PlaybackState | null, force = false): void {
  if (!registered?.session.view?.isCurrent() || !state || state.owner === PlaybackSessionId) return;
  const { session, start } = registered;
  if (start) {
    if (!start.remote || start.remote.at <= state.at) start.remote = state;
    start.superseded ||= force;
    return;
  }
  session.prefs(state);
  const plays = force || state.playing;
  // One that rests elsewhere doesn't silence the player here.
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
