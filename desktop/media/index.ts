/** The media side of the main process, as its windows, its tray and its start use it. */
export { registerRedditEmbedPolicy, registerYouTubeEmbedPolicy } from "./embed-policies.ts";
export { openMediaKeySettings, takeMediaKeyTip } from "./mac-media-keys.ts";
export { registerPermissionRules } from "./permissions.ts";
export { type Bitmap, playbackBadge } from "./playback-badge.ts";
export { mediaOwner, mediaTray, mediaWindows, onMediaModeChange, onPlaybackChange } from "./services.ts";
export { type ComponentService, initializeWidevine } from "./widevine.ts";
