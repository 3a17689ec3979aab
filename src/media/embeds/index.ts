/** Players of other providers and of media files: which ones exist, the user's consent, and creating them */
export {
  currentWidgetContext,
  followWidgetConsent,
  loadWidgetConsent,
  readWidgetConsent,
  setMediaEmbedsEnabled,
  setProviderConsent,
  type WidgetConsentChange,
  type WidgetContext,
  widgetConsentEvent,
} from "./consent.ts";
export { controlMediaElement } from "./control-media-element.ts";
export { defineEmbedProvider } from "./define-embed-provider.ts";
export { followOpenDetails, mountDetailsRow } from "./details-row.ts";
export { createEmbedContainer, type EmbedContainer, PLAYER_TIMEOUT } from "./embed-container.ts";
export { applyEmbedSkeleton, createEmbedSkeleton, showEmbedLoadActions } from "./embed-frame.ts";
export { allowIframeFeature, limitFrame } from "./frame-rights.ts";
export { hostedProvider } from "./hosted/index.ts";
export { watchIframeReadiness } from "./iframe-readiness.ts";
export { isBlockedSource, isMediaPlayerBlocked, onMediaPlayerBlockedChange } from "./media-player-block.ts";
export { makeMediaRow, mountMediaWidget } from "./mount-media-widget.ts";
export { onPageChange } from "./page-changes.ts";
export { endPlayers, isPlayerInUse, onPlayerUse, setPlayerUse } from "./players-in-use.ts";
export { detectEmbed, embedProviders, providerName } from "./registry.ts";
export { mediaRowEntries, mediaRowHooks } from "./row-hooks.ts";
export { claimSystemMediaSession, type SystemMediaClaim, setSystemPlaybackState } from "./system-media-session.ts";
export { isProviderAllowed, isProviderDenied, mediaEmbedsEnabled, publicWidgetPolicy } from "./widget-gates.ts";
