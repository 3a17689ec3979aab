/**
 * Reports the size of a hidden player's canvas and whether it is visible. Frames that nobody sees would cost just as
 * much.
 */
import type { DovenixDesktop } from "../../../../shared/desktop/index.ts";

type Geometry = Parameters<DovenixDesktop["placeSharedWidget"]>[1];

/** Reports each change until the signal ends it. */
export function followPlace(canvas: HTMLCanvasElement, place: (geometry: Geometry) => void, signal: AbortSignal): void {
  let isNear = true;
  let last = "";
  const report = () => {
    const { clientHeight: height, clientWidth: width } = canvas;
    const visible = isNear && !document.hidden && width > 0 && height > 0;
    const geometry = { visible, wanted: true, width, height };
    const next = JSON.stringify(geometry);
    if (next === last) return;
    last = next;
    place(geometry);
  };
  const sizes = new ResizeObserver(report);
  const places = new IntersectionObserver((entries) => {
    isNear = entries.at(-1)!.isIntersecting;
    report();
  });
  sizes.observe(canvas);
  places.observe(canvas);
  document.addEventListener("visibilitychange", report, { signal });
  signal.addEventListener("abort", () => {
    sizes.disconnect();
    places.disconnect();
  });
  report();
}
