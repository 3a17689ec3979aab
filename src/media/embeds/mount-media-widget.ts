/**
 * The media row of a bookmark, for the details and for text documents: shows a placeholder immediately, then loads the
 * code of the player.
 */
import { playbackProviderKinds } from "../../../shared/protocol/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { account } from "../../server/state/index.ts";
import type { EmbedMatch, MediaRowOptions } from "../types/index.ts";
import { type WidgetConsentChange, widgetConsentEvent } from "./consent.ts";
import { applyEmbedSkeleton, createEmbedSkeleton, showEmbedLoadActions } from "./embed-frame.ts";
import { isBlockedSource } from "./media-player-block.ts";
import { onPageChange } from "./page-changes.ts";
import { detectEmbed } from "./registry.ts";
import { mediaRowHooks } from "./row-hooks.ts";
import { isProviderAllowed, mediaEmbedsEnabled } from "./widget-gates.ts";

/** Creates the empty row of a provider, including the space for the bar that a session adds below the player. */
export function makeMediaRow({ config, id, provider }: EmbedMatch, { source }: MediaRowOptions): HTMLElement {
  const row = makeElement("div", `linkDetailsRow linkDetailsEmbed embed-${provider}`);
  const hasBar = source && mediaRowHooks.loadSessions && playbackProviderKinds.some((kind) => kind === provider);
  row.classList.toggle("embed-with-bar", Boolean(hasBar));
  applyEmbedSkeleton(row, config, id);
  return row;
}

/**
 * Adds the media row for an address to an element. Resolves with null if there is none, or if it is no longer
 * needed.
 */
export async function mountMediaWidget(
  parent: HTMLElement,
  address: string,
  options: MediaRowOptions = {},
): Promise<HTMLElement | null> {
  const match = mediaEmbedsEnabled() && detectEmbed(address);
  if (!match || !mediaRowHooks.loadMediaRow) return null;
  const waiting = new AbortController();
  const isCurrent = () => !waiting.signal.aborted && mediaEmbedsEnabled() && options.isCurrent?.() !== false;
  const loadingRow = placeholderFor(match, options);
  if (loadingRow) parent.append(loadingRow);
  const cancel = () => {
    waiting.abort();
    loadingRow?.remove();
  };
  const check = () => {
    const isWanted = !loadingRow || (loadingRow.isConnected && isProviderAllowed(match.provider));
    if (!isCurrent() || !isWanted) cancel();
  };
  const onConsent = (event: Event) => ((event as CustomEvent<WidgetConsentChange>).detail.reset ? cancel() : check());
  window.addEventListener(widgetConsentEvent, onConsent, { signal: waiting.signal });
  waiting.signal.addEventListener("abort", onPageChange(check), { once: true });

  try {
    const { mountMediaRow } = await mediaRowHooks.loadMediaRow();
    const isWanted = isCurrent();
    waiting.abort();
    if (isWanted) return mountMediaRow(parent, address, { ...options, loadingRow });
    loadingRow?.remove();
    return null;
  } catch (error) {
    if (loadingRow && isCurrent()) offerRetry(loadingRow, address, isCurrent, retry);
    else cancel();
    throw error;
  }

  function retry(): void {
    cancel();
    mountMediaWidget(parent, address, options).catch((error: unknown) =>
      console.error("Could not reload widget controls.", error),
    );
  }
}

function placeholderFor(match: EmbedMatch, options: MediaRowOptions): HTMLElement | null {
  if (!isProviderAllowed(match.provider) || isBlockedSource(account.url(), options.source)) return null;
  const row = makeMediaRow(match, options);
  row.append(createEmbedSkeleton(match.config.skeleton(match.id)));
  row.ariaBusy = "true";
  return row;
}

function offerRetry(row: HTMLElement, url: string, isCurrent: () => boolean, retry: () => void): void {
  row.replaceChildren();
  row.ariaBusy = "false";
  showEmbedLoadActions(row, { url, onRetry: () => isCurrent() && retry() });
}
