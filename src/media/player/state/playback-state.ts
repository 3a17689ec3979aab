/**
 * What the account is playing, as far as this page knows. It is stored as a text in the account's settings. Newer
 * states arrive with the log and with answers; `playbackStateEvent` announces those from the log.
 */
import { type PlaybackState, parseProviderFilter, playbackModes } from "../../../../shared/protocol/index.ts";
import { account, type BookmarksState, onAccountChange } from "../../../server/state/index.ts";
import { savePlaybackPreferences } from "./playback-preferences.ts";

/** Dispatched on the window, with the new state as its detail */
export const playbackStateEvent = "dovenix-playback-state";
/** Marks the events of the account's log that contain a state */
export const playbackSyncKey = "mediaPlayback";

declare global {
  interface WindowEventMap {
    "dovenix-playback-state": CustomEvent<PlaybackState>;
  }
}

type AccountState = Pick<BookmarksState, "hash" | "settings">;

function idText(value: unknown): string | null {
  if (typeof value === "number") return Number.isSafeInteger(value) && value >= 0 ? String(value) : null;
  return typeof value === "string" && /^\d{1,11}$/.test(value) ? value : null;
}

function positive(value: unknown): number {
  const number = Number(value);
  return Number.isFinite(number) && number > 0 ? number : 0;
}

function readSource(value: unknown): unknown {
  if (typeof value !== "string") return value;
  try {
    return JSON.parse(value);
  } catch (error) {
    console.warn("[media center] Ignored unreadable playback state.", error);
    return null;
  }
}

/** Parses a state from text or an object; null if it is invalid. */
export function parsePlaybackState(value: unknown): PlaybackState | null {
  const source = readSource(value);
  if (typeof source !== "object" || source === null) return null;
  const { at, loop, order, owner, parent, playing, position, providers, root, stackId, ...rest } = source as Partial<
    Record<keyof PlaybackState, unknown>
  >;
  const mode = playbackModes.find((each) => each === rest.mode);
  if (typeof owner !== "string" || !mode) return null;

  const id = idText(stackId);
  const place = order === null || order === undefined || order === "" ? Number.NaN : Number(order);
  const parentId = id !== null && Number.isFinite(place) ? idText(parent) : null;
  return {
    owner,
    stackId: id,
    root: id === null ? null : idText(root),
    parent: parentId,
    order: parentId === null ? null : place,
    mode,
    position: positive(position),
    playing: playing === true,
    loop: loop === true,
    providers: parseProviderFilter(providers),
    at: Number.isFinite(Number(at)) ? Number(at) : 0,
  };
}

/** What the account is playing; null if it has never played anything */
export function readAccountPlayback(state: Partial<AccountState> | null | undefined): PlaybackState | null {
  return parsePlaybackState(state?.settings?.media?.["playback"]);
}

/** Adopts a state unless it is older than the known one. Returns it, or null if nothing was changed. */
export function applyRemotePlayback(
  state: AccountState | null | undefined,
  value: unknown,
  holder: Window = window,
): PlaybackState | null {
  const next = parsePlaybackState(value);
  if (!next || !state || (readAccountPlayback(state)?.at ?? 0) > next.at) return null;
  state.settings ??= {} as BookmarksState["settings"];
  state.settings.media ??= {};
  state.settings.media["playback"] = JSON.stringify(next);
  savePlaybackPreferences(next, holder, state.hash);
  return next;
}

/** The same, and announces it to the window */
export function announceRemotePlayback(
  state: AccountState | null | undefined,
  value: unknown,
  holder: Window = window,
): PlaybackState | null {
  const next = applyRemotePlayback(state, value, holder);
  if (next) holder.dispatchEvent(new CustomEvent(playbackStateEvent, { detail: next }));
  return next;
}

/** Announces playback events of the account's log until the signal ends it. */
export function followRemotePlayback(signal: AbortSignal): void {
  onAccountChange("media", ({ playback }) => void announceRemotePlayback(account, playback), signal);
}
