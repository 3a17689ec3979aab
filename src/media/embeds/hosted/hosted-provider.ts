/**
 * Runs players in hidden windows of the desktop application, if possible. The media row checks this before it builds a
 * player in its page.
 */
import type { SharedWidgetIdentity } from "../../../../shared/desktop/index.ts";
import { playbackProviderKinds } from "../../../../shared/protocol/index.ts";
import type { EmbedMatch, EmbedProvider, MediaItem } from "../../types/index.ts";
import type { WidgetContext } from "../consent.ts";
import { createSharedWidgetHost } from "./shared-widget-host.ts";

/** The player that a row requests; null if the desktop application can't run it. `epoch` is the one of the consent. */
export function sharedWidgetIdentityFor(
  { hash, layout, url, viewer }: WidgetContext,
  source: MediaItem | null | undefined,
  { id, provider }: EmbedMatch,
  epoch: string,
): SharedWidgetIdentity | null {
  if (!source || !playbackProviderKinds.some((kind) => kind === provider)) return null;
  return { scope: JSON.stringify([url, hash, layout, viewer, epoch]), stackId: String(source.stack_id), provider, id };
}

/** The provider with players in hidden windows; null if they have to run in the page */
export function hostedProvider(
  context: WidgetContext,
  source: MediaItem | null | undefined,
  match: EmbedMatch,
  epoch: string,
): EmbedProvider | null {
  const identity = window.dovenixDesktop?.createSharedWidget
    ? sharedWidgetIdentityFor(context, source, match, epoch)
    : null;
  if (!identity) return null;
  const { readiness: _ofItsFrame, ...provider } = match.config;
  return {
    ...provider,
    playerReadiness: true,
    build: (_id, options = {}) => createSharedWidgetHost(identity, options),
  };
}
