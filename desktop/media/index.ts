/** Media playback in the main process */
export { grantAudioCapture } from "./audio-capture.ts";
export { registerRedditEmbedPolicy, registerYouTubeEmbedPolicy } from "./embed-policies.ts";
export { onDocumentEnd } from "./follow-page.ts";
export { openMediaKeySettings, takeMediaKeyTip } from "./mac-media-keys.ts";
export {
  managerKind,
  normalManagers,
  noteManagerUse,
  onManagersChange,
  reclaimMediaWindow,
  reclaimSlotFor,
  releaseMediaWindow,
} from "./manager-slots.ts";
export { readScope, readSource } from "./media-owner.ts";
export { handlePageAnswer } from "./page-steps.ts";
export { registerPermissionRules } from "./permissions.ts";
export { type Bitmap, playbackBadge } from "./playback-badge.ts";
export {
  managerPlaces,
  mediaKeys,
  mediaOwner,
  mediaTray,
  mediaWindows,
  onMediaModeChange,
  onPlaybackChange,
  onPlayerShown,
} from "./services.ts";
export { type ComponentService, initializeWidevine } from "./widevine.ts";
export { isHiddenPlayerRun, registerSharedWidgets, sharedWidgetArguments } from "./widgets/index.ts";
