/**
 * Starts playing without a click in a row: with the open folder or the search results when the user presses a button of
 * the empty player, or with what the account was playing last.
 */
import { mediaPlayerTagOf, type StackRecord } from "../../../../shared/bookmarks/index.ts";
import type { PlaybackMode, PlaybackState, WidgetConsentState } from "../../../../shared/protocol/index.ts";
import { account, isPublicPage } from "../../../server/state/index.ts";
import {
  detectEmbed,
  isMediaPlayerBlocked,
  mediaEmbedsEnabled,
  mediaRowHooks,
  readWidgetConsent,
} from "../../embeds/index.ts";
import type { InitialQueue, MediaControlsState, MediaRowOptions } from "../../types/index.ts";
import {
  type Direction,
  firstQueueItem,
  playbackRootFor,
  providerChoices,
  providerControlKind,
} from "../queue/index.ts";
import { type AccountGuard, isFolderOrderMode, readPlaybackPreferences } from "../state/index.ts";
import { pageSessions } from "./page-sessions.ts";
import { activeSearchPlayback, mediaSearchResults } from "./search-playback.ts";
import { hiddenPlace, startQueueItem } from "./start-queue.ts";

/** What the manager tells the player about its lists */
export interface MediaHostContext extends Required<Pick<MediaRowOptions, "beforeNavigate" | "navigate">> {
  /** The account and the screen for which it plays */
  view: AccountGuard;
  /** The id of the folder in the first panel */
  root(): string | null;
  /** Whether the page has just started */
  startup?: boolean;
}

/** The state of the empty player */
export type EmptyQueueControls = Pick<
  MediaControlsState,
  "loop" | "playbackMode" | "providers" | "searchPlayback" | "tag"
> &
  Required<Pick<MediaControlsState, "canPlay" | "choices">>;

export interface DetachedQueue {
  queue: Omit<InitialQueue, "button"> | null;
  /** The folder that limits the queue */
  root: string | null;
  state: WidgetConsentState;
  controls: EmptyQueueControls;
}

/** Orders without a shuffle, sufficient for checking whether there is anything to play */
const UNSHUFFLED: Partial<Record<PlaybackMode, PlaybackMode>> = {
  randomFolders: "recursive",
  shuffle: "recursive",
  folderShuffle: "folder",
};

/** What would play first from a folder or from the search results; null if nothing can start now */
export function detachedQueue(
  viewRoot: string | null,
  folderId: string | null,
  direction?: Direction,
): DetachedQueue | null {
  if (isPublicPage() || !account.hash || isMediaPlayerBlocked()) return null;
  const state = readWidgetConsent();
  const { loop, mode, providers } = readPlaybackPreferences(window, account.hash);
  const playbackMode = mode ?? "recursive";
  const results = mediaSearchResults(false);
  const searchPlayback = results && activeSearchPlayback(false);
  const wanted = results ? (searchPlayback?.shuffle ? "shuffle" : "folder") : playbackMode;
  const order = direction ? wanted : (UNSHUFFLED[wanted] ?? wanted);
  const searched = results ? viewRoot : (folderId ?? viewRoot);

  const accept = ({ value }: StackRecord) => {
    const provider = detectEmbed(value)?.provider ?? "";
    const isWanted = !providers.length || providers.includes(provider);
    return isWanted && providerControlKind(provider) !== null && state.choices[provider] === "allow";
  };
  const mayPlay = mediaEmbedsEnabled() && state.enabled && searched !== null;
  const first = mayPlay ? firstQueueItem(account.stack, searched, accept, order, results, direction) : null;
  const root = playbackRootFor(account.stack, viewRoot, first?.item);
  const isPinned = !results && isFolderOrderMode(order) && searched !== root;
  return {
    queue: first && root !== null ? { ...first, ...(isPinned && { folderPinId: searched }) } : null,
    root,
    state,
    controls: {
      canPlay: root !== null,
      choices: providerChoices(state),
      providers,
      playbackMode,
      loop,
      searchPlayback,
      tag: mediaPlayerTagOf(account),
    },
  };
}

/** Starts playing from a folder or from the search results. Resolves with null if there is nothing to play. */
export async function startDetachedQueue(
  context: MediaHostContext,
  folderId: string | null,
  button: InitialQueue["button"],
): Promise<HTMLElement | null> {
  const viewRoot = context.root();
  const found = detachedQueue(viewRoot, folderId, button === "previous" ? -1 : 1);
  if (!found?.queue || found.root === null || viewRoot === null) return null;
  const { beforeNavigate, navigate } = context;
  const request = { root: viewRoot, autoplay: true, beforeNavigate, navigate };
  return startQueueItem(found.queue.item, request, found.root, found.state, { ...found.queue, button });
}

/** Prepares a paused player at the position where the account has stopped. Doesn't replace what is playing here. */
export async function resumePlaybackInPage(
  { stack_id, value }: StackRecord,
  { at, position }: Pick<PlaybackState, "at" | "position">,
  { beforeNavigate, navigate, root, startup, view }: MediaHostContext,
): Promise<void> {
  const row = await mediaRowHooks.loadMediaRow?.();
  if (!row || !view.isCurrent() || isMediaPlayerBlocked()) return;
  const live = [...pageSessions.live];
  if (live.some(({ resumable }) => !resumable)) return;
  const [waiting] = live;
  if (waiting) {
    if (Number(waiting.item.stack_id) === stack_id) return;
    waiting.dispose();
  } else if (view.started && !startup) return;
  view.started = true;
  row.mountMediaRow(hiddenPlace("resumed"), value, {
    source: { stack_id, value },
    root: root(),
    resume: { position, at },
    isCurrent: () => view.isCurrent(),
    beforeNavigate,
    navigate,
  });
}
