/**
 * Starts playing without a click in a row: the next track, what the empty player starts, and what the account was
 * playing last. If a row shows the item, it is used; otherwise the item plays in an invisible row.
 */
import "./session.css";
import { makeElement } from "../../../core/ui/index.ts";
import { account } from "../../../server/state/index.ts";
import {
  detectEmbed,
  isMediaPlayerBlocked,
  mediaEmbedsEnabled,
  mediaRowEntries,
  mediaRowHooks,
  publicWidgetPolicy,
} from "../../embeds/index.ts";
import type { InitialQueue, MediaItem, MediaRowOptions, SessionsForRows, TrackRequest } from "../../types/index.ts";
import { playbackRootFor } from "../queue/index.ts";

export type HiddenPlace = "queue" | "resumed";
const places = new Map<HiddenPlace, HTMLElement>();

/** An invisible element, created again if the page's body has been replaced */
export function hiddenPlace(name: HiddenPlace): HTMLElement {
  let place = places.get(name);
  if (!place?.isConnected) {
    place = makeElement("div", "media-background");
    place.inert = true;
    document.body.append(place);
    places.set(name, place);
  }
  return place;
}

/** Builds the row for an item of a queue; null if nothing can play there. */
export async function startQueueItem(
  item: MediaItem,
  request: TrackRequest,
  root: string,
  state: Parameters<SessionsForRows["startQueueItem"]>[3],
  initialQueue: InitialQueue | null = null,
): Promise<HTMLElement | null> {
  const row = await mediaRowHooks.loadMediaRow?.();
  const provider = detectEmbed(item.value)?.provider;
  const isAllowed = mediaEmbedsEnabled() && state.enabled && provider && state.choices[provider] === "allow";
  const policy = publicWidgetPolicy();
  if (!row || !isAllowed || isMediaPlayerBlocked() || policy?.enabled === false) return null;
  if (policy?.denied.includes(provider) || playbackRootFor(account.stack, request.root, item) !== root) return null;

  const isThis = (source: MediaItem) =>
    Number(source.stack_id) === Number(item.stack_id) && source.value === item.value;
  const entries = [...mediaRowEntries].filter(
    (entry) => entry.isCurrent() && entry.root === root && isThis(entry.source),
  );
  const shown = entries
    .map(({ details }) => details)
    .find((details) => {
      return details?.row.isConnected && details.options.isCurrent?.() !== false;
    });
  // The panel has wrapped the row in a slot, which it also removes.
  const inSlot = shown?.row.closest(".media-slot") ?? shown?.row;
  const parent = inSlot?.parentElement ?? hiddenPlace("queue");
  for (const entry of entries) entry.dispose();
  shown?.row.remove();

  const { beforeNavigate, navigate } = request;
  const options: MediaRowOptions = {
    ...shown?.options,
    loadingRow: null,
    source: item,
    root: request.root,
    autoplay: request.autoplay !== false,
    deferred: !shown && request.deferred === true,
    background: !shown,
    ...(beforeNavigate && { beforeNavigate }),
    ...(navigate && { navigate }),
  };
  return row.mountMediaRow(parent, item.value, options, { state, root, initialQueue });
}
