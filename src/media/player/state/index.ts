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
  type FolderOrder,
  isFolderOrderMode,
  type PlaybackPreferences,
  type PreferencesToSave,
  readFolderOrder,
  readPlaybackPreferences,
  savePlaybackPreferences,
  type ThisFolderOrder,
} from "./playback-preferences.ts";
export { type PlaybackPayload, sendPlaybackRequest } from "./playback-request.ts";
export {
  announceRemotePlayback,
  applyRemotePlayback,
  followRemotePlayback,
  parsePlaybackState,
  playbackStateEvent,
  playbackSyncKey,
  readAccountPlayback,
} from "./playback-state.ts";
export {
  attachPlaybackTransport,
  type ChosenPlayback,
  type PlaybackEvent,
  type PlaybackSample,
  type PlaybackSnapshot,
  type PlaybackTransport,
  postPlaybackPreferences,
  type ReportingSession,
  readRemotePlayback,
  registerPlaybackSession,
  reportPlaybackEvent,
} from "./playback-sync.ts";
export { PlaybackSessionId } from "./session-id.ts";
