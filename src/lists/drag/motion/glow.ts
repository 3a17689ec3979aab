/** The round glow in a folder's color that fills a row from one point */

/** A point in a row, as shares of its width and height */
export interface GlowOrigin {
  x: number;
  y: number;
}

export const CENTER: GlowOrigin = { x: 0.5, y: 0.5 };

/** Creates the glow in a layer of its own, which screen readers and the pointer ignore. */
export function makeGlow(layerClass: string): { layer: HTMLElement; glow: HTMLElement } {
  const layer = document.createElement("div");
  layer.className = layerClass;
  layer.ariaHidden = "true";
  const glow = document.createElement("div");
  glow.className = "folder-drop-glow";
  layer.append(glow);
  return { layer, glow };
}

/** Centers the glow on a point. Its radius is `reach` times the distance to the row's farthest corner. */
export function placeGlow(glow: HTMLElement, row: HTMLElement, { x, y }: GlowOrigin, reach: number): void {
  const way = Math.hypot(Math.max(x, 1 - x) * row.offsetWidth, Math.max(y, 1 - y) * row.offsetHeight);
  const size = `${2 * reach * way}px`;
  Object.assign(glow.style, { left: `${100 * x}%`, top: `${100 * y}%`, width: size, height: size });
}

/** The position of a point of the window within a row; undefined if it can't be determined */
export function originAt(row: HTMLElement, x: number, y: number): GlowOrigin | undefined {
  const { height, left, top, width } = row.getBoundingClientRect();
  if (!Number.isFinite(x + y) || !width || !height) return undefined;
  const share = (value: number) => Math.max(0, Math.min(value, 1));
  return { x: share((x - left) / width), y: share((y - top) / height) };
}
