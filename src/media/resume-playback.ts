/**
 * Restores what the account was playing, in a paused player: when the page starts, and when another device has played
 * something since. The player's code is only loaded if there is something to restore.
 */
import { LINK, locateStackItem, type StackRecord } from "../../shared/bookmarks/index.ts";
import { account, isPublicPage } from "../server/state/index.ts";
import {
  detectEmbed,
  isMediaPlayerBlocked,
  mediaEmbedsEnabled,
  onMediaPlayerBlockedChange,
  readWidgetConsent,
} from "./embeds/index.ts";
import { makeHostContext } from "./manager-context.ts";
import { neighbourAfterGhost, providerControlKind } from "./player/queue/index.ts";
import {
  type AccountGuard,
  applyRemotePlayback,
  isFolderOrderMode,
  PlaybackSessionId,
  type PlaybackState,
  playbackStateEvent,
  readAccountPlayback,
} from "./player/state/index.ts";

/** Whether a player can be prepared for this bookmark: it must be controllable and allowed by the user. */
function isResumableItem({ is_url, objWebFeed, value }: StackRecord): boolean {
  const provider = is_url === LINK && !objWebFeed && detectEmbed(value)?.provider;
  if (!provider || providerControlKind(provider) !== "controlled") return false;
  return readWidgetConsent().choices[provider] === "allow";
}

/** The bookmark at which a state continues. If it was deleted, the item that is now in its place, from its start. */
export function itemToResume(state: PlaybackState): { item: StackRecord; position: number } | null {
  const { loop, mode, position, providers, root, stackId } = state;
  if (stackId === null) return null;
  const item = locateStackItem(account.stack, stackId)?.item;
  if (item) return isResumableItem(item) ? { item, position } : null;
  if (root === null) return null;
  const accept = (record: StackRecord) => {
    const provider = detectEmbed(record.value)?.provider ?? "";
    return isResumableItem(record) && (!providers?.length || providers.includes(provider));
  };
  const options = { recursive: isFolderOrderMode(mode), loop };
  const next = neighbourAfterGhost(account.stack, root, state, accept, options);
  return next && { item: next, position: 0 };
}

/** Resumes the account's current state, and follows its other players until the signal ends it. */
export function followStoredPlayback(view: AccountGuard, signal: AbortSignal): void {
  /** Another window is playing. Its player may close before that window releases the sound. */
  let isWaiting = false;

  const resume = async (state: PlaybackState | null, startup = false) => {
    if (!state || signal.aborted || !view.isCurrent() || isPublicPage() || !mediaEmbedsEnabled()) return;
    if (isMediaPlayerBlocked()) {
      isWaiting = true;
      return;
    }
    const found = itemToResume(state);
    if (!found) return;
    const { resumePlaybackInPage } = await import("./player/session/index.ts");
    await resumePlaybackInPage(found.item, { ...state, position: found.position }, makeHostContext(view, startup));
  };
  const tryToResume = (state: PlaybackState | null, startup?: boolean) => {
    resume(state, startup).catch((error: unknown) =>
      console.error("[media center] Could not restore playback.", error),
    );
  };
  const followOwner = async () => {
    if (!isWaiting || isMediaPlayerBlocked()) return;
    isWaiting = false;
    // The last state reported by the other window may not have arrived yet.
    await account.proc.sync.pingUpdate?.({ force: true });
    tryToResume(readAccountPlayback(account), true);
  };

  signal.addEventListener(
    "abort",
    onMediaPlayerBlockedChange(() => void followOwner()),
    { once: true },
  );
  window.addEventListener(
    playbackStateEvent,
    ({ detail }) => {
      if (detail.owner !== PlaybackSessionId) tryToResume(detail);
    },
    { signal },
  );
  // The order may have been changed on another device while this one was off.
  tryToResume(applyRemotePlayback(account, readAccountPlayback(account)), true);
}
