/** Moves elements without interrupting what plays in them. */
export { canMovePreservingState, movePreservingState } from "../../../core/ui/index.ts";
