/** Moves elements without interrupting what plays in them. */
export { canMoveAlive, moveAlive } from "../../../core/ui/index.ts";
