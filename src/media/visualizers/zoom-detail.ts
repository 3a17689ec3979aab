/** Calculates how much detail a visualizer shows at a size. */

/** No detail up to a zoom of √2, all of it from four times that. Also returns the zoom to use. */
export function zoomDetail(zoom: number): { zoom: number; detail: number } {
  const known = Number.isFinite(zoom) && zoom > 1 ? zoom : 1;
  const share = Math.min(1, Math.max(0, (Math.log2(known) - 0.5) / 2));
  return { zoom: known, detail: share * share * (3 - 2 * share) };
}

/** The zoom of an element that was drawn larger; 1 by default */
export function readZoom({ style }: HTMLElement): number {
  return Number.parseFloat(style.zoom) || 1;
}
