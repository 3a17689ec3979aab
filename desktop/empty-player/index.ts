/** The small player that the tray opens while nothing plays, and the manager that plays for it. */
export {
  confirmStartMediaQueue,
  installEmptyPlayer,
  openTrayPlayer,
  openWaitingPlayer,
  setEmptyQueueState,
  setQueueManager,
  takeEmptyPlayerAction,
} from "./empty-player.ts";
