/** The small player that the tray opens while nothing is playing, and the manager window that plays for it. */
export {
  confirmStartMediaQueue,
  handleEmptyPlayerAction,
  installEmptyPlayer,
  openTrayPlayer,
  openWaitingPlayer,
  setEmptyQueueState,
  setQueueManager,
} from "./empty-player.ts";
