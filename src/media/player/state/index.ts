/** The account's playback state, which all its players share */
export {
  type PlaybackMode,
  type PlaybackState,
  parseProviderFilter,
  playbackModes,
  playbackProviderKinds,
  sameList,
} from "../../../../shared/protocol/index.ts";
export { type AccountGuard, currentAccountGuard } from "./account-guard.ts";
export { type KeySuffixedStorage, keySuffixedStorage } from "./key-suffixed-storage.ts";
export {
  isFolderOrderMode,
  type PlaybackPreferences,
  readFolderOrder,
  readPlaybackPreferences,
  savePlaybackPreferences,
} from "./playback-preferences.ts";
export { sendPlaybackRequest } from "./playback-request.ts";
export {
  announceRemotePlayback,
  applyRemotePlayback,
  followRemotePlayback,
  playbackStateEvent,
  readAccountPlayback,
} from "./playback-state.ts";
export {
  attachPlaybackTransport,
  type PlaybackEvent,
  type PlaybackSnapshot,
  postPlaybackPreferences,
  type ReportingSession,
  readRemotePlayback,
  registerPlaybackSession,
  reportPlaybackEvent,
} from "./playback-sync.ts";
export { PlaybackSessionId } from "./session-id.ts";
