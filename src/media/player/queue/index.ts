/** What the player plays next */
export { lastOpenFolderId } from "./last-open-folder.ts";
export {
  buildShuffledQueue,
  type Direction,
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
} from "./play-queue.ts";
export { providerChoices, providerControlKind } from "./provider-control.ts";
