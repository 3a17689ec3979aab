/** What the player plays next */
export { lastOpenFolderId } from "./last-open-folder.ts";
export {
  type AcceptItem,
  buildShuffledQueue,
  type Direction,
  type FolderStepOptions,
  findQueueItem,
  firstQueueItem,
  flattenFolder,
  isPlainFolder,
  neighbourAfterGhost,
  neighbourInFolder,
  neighbourInList,
  playbackRootFor,
  type QueueEntry,
  type QueueStart,
  type StepOptions,
} from "./play-queue.ts";
export { type ProviderControlKind, providerChoices, providerControlKind } from "./provider-control.ts";
