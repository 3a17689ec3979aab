/** What the folders of the media player share. */
export type {
  DeletableTrack,
  EmptyPlayerActions,
  FolderPin,
  MediaControlsActions,
  MediaControlsState,
  PlaybackFolders,
  PlaybackModeChoice,
  ProviderChoice,
  SearchPlayback,
  UpcomingTrack,
} from "./controls.ts";
export type {
  EmbedBuilder,
  EmbedBuildOptions,
  EmbedHandle,
  EmbedLoadState,
  EmbedMatch,
  EmbedProvider,
  EmbedProviderDefinition,
  EmbedSkeleton,
  MediaAttribution,
  PlayerController,
  PlayerReport,
  ReadinessRules,
  SkeletonShape,
  WidgetLayout,
} from "./player.ts";
export {
  type AudioAnalysisEngine,
  type AudioFrame,
  type FillSize,
  type HeatBars,
  type StageVisualMode,
  VISUALIZER_MODES,
  type VisualizerHandle,
  type VisualizerMode,
} from "./visualizers.ts";
