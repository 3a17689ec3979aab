/** The small player that the tray opens while nothing is playing, and the manager window that plays for it. */
export {
  confirmStartMediaQueue,
  installEmptyPlayer,
  openTrayPlayer,
  openWaitingPlayer,
  setEmptyQueueState,
  setQueueManager,
  takeEmptyPlayerAction,
} from "./empty-player.ts";
