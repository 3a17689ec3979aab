/** A short animation of a row that has received an item, or of a gap in which one could be dropped. */
import { isMotionTurnedOff } from "../../../core/preferences/index.ts";
import { CENTER, makeGlow, originAt, placeGlow } from "./glow.ts";

export interface Swell {
  cancel(): void;
}

const DURATION = 620;
/**
 * The glow's radius as a multiple of the distance to the row's farthest corner, so that the glow leaves the row before
 * it fades
 */
const REACH = 2;
const KEYFRAMES: Keyframe[] = [
  { offset: 0, backgroundSize: "0% 0%", opacity: 0 },
  { offset: 0.14, backgroundSize: "24% 24%", opacity: 0.65 },
  { offset: 0.75, backgroundSize: "100% 100%", opacity: 0.65 },
  { offset: 1, backgroundSize: "118% 118%", opacity: 0 },
];

const swells = new WeakMap<HTMLElement, Swell>();

/**
 * Prepares the swell of a row, from the pointer's position in the row or from its center. The returned function plays
 * it, even if the pointer or the row has moved meanwhile.
 */
export function playFolderSwell(
  row: HTMLElement | null | undefined,
  pointer?: Pick<MouseEvent, "clientX" | "clientY">,
): (() => Swell | undefined) | undefined {
  if (!row) return undefined;
  const origin = (pointer && originAt(row, pointer.clientX, pointer.clientY)) ?? CENTER;
  return () => {
    swells.get(row)?.cancel();
    if (!row.isConnected || isMotionTurnedOff()) return undefined;
    const { glow, layer } = makeGlow("drag-slot-pulse");
    placeGlow(glow, row, origin, REACH);
    row.classList.add("drag-swell-host");
    row.append(layer);

    const ended = new AbortController();
    const animation = glow.animate(KEYFRAMES, { duration: DURATION, fill: "both" });
    const swell = {
      cancel() {
        if (ended.signal.aborted) return;
        ended.abort();
        animation.cancel();
        layer.remove();
        row.classList.remove("drag-swell-host");
        swells.delete(row);
      },
    };
    for (const type of ["finish", "cancel"]) animation.addEventListener(type, swell.cancel, { signal: ended.signal });
    const { signal } = ended;
    window.addEventListener("dovenix-motion-change", () => isMotionTurnedOff() && swell.cancel(), { signal });
    swells.set(row, swell);
    return swell;
  };
}
