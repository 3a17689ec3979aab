/** The short swell by which a row says that it has taken what was dropped, or a gap that something would lie well in it. */
import { isMotionTurnedOff } from "../../../core/preferences/index.ts";
import { CENTRE, makeGlow, originAt, placeGlow } from "./glow.ts";

export interface Swell {
  cancel(): void;
}

const DURATION = 620;
/** Times the way to the row's farthest corner: the light leaves the row before it is gone. */
const REACH = 2;
const KEYFRAMES: Keyframe[] = [
  { offset: 0, backgroundSize: "0% 0%", opacity: 0 },
  { offset: 0.14, backgroundSize: "24% 24%", opacity: 0.65 },
  { offset: 0.75, backgroundSize: "100% 100%", opacity: 0.65 },
  { offset: 1, backgroundSize: "118% 118%", opacity: 0 },
];

const swells = new WeakMap<HTMLElement, Swell>();

/**
 * Readies a row's swell, from the pointer's place in the row or from its middle. The returned function plays it, also later,
 * when the pointer and perhaps the row have gone on.
 */
export function playFolderSwell(
  row: HTMLElement | null | undefined,
  pointer?: Pick<MouseEvent, "clientX" | "clientY">,
): (() => Swell | undefined) | undefined {
  if (!row) return undefined;
  const origin = (pointer && originAt(row, pointer.clientX, pointer.clientY)) ?? CENTRE;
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
