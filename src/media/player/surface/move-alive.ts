/** Moves elements without stopping what plays in them. */
export { canMoveAlive, moveAlive } from "../../../core/ui/index.ts";
