/** The round light in a folder's colour that fills a row from one point. */

/** A place in a row, as shares of its width and height. */
export interface GlowOrigin {
  x: number;
  y: number;
}

export const CENTRE: GlowOrigin = { x: 0.5, y: 0.5 };

/** Makes the light in a layer of its own, which nothing but the eye notices. */
export function makeGlow(layerClass: string): { layer: HTMLElement; glow: HTMLElement } {
  const layer = document.createElement("div");
  layer.className = layerClass;
  layer.ariaHidden = "true";
  const glow = document.createElement("div");
  glow.className = "folder-drop-glow";
  layer.append(glow);
  return { layer, glow };
}

/** Puts the light's middle there; its radius is so many times the way to the row's farthest corner. */
export function placeGlow(glow: HTMLElement, row: HTMLElement, { x, y }: GlowOrigin, reach: number): void {
  const way = Math.hypot(Math.max(x, 1 - x) * row.offsetWidth, Math.max(y, 1 - y) * row.offsetHeight);
  const size = `${2 * reach * way}px`;
  Object.assign(glow.style, { left: `${100 * x}%`, top: `${100 * y}%`, width: size, height: size });
}

/** Where in a row a point of the window lies; nothing when that can't be said. */
export function originAt(row: HTMLElement, x: number, y: number): GlowOrigin | undefined {
  const { height, left, top, width } = row.getBoundingClientRect();
  if (!Number.isFinite(x + y) || !width || !height) return undefined;
  const share = (value: number) => Math.max(0, Math.min(value, 1));
  return { x: share((x - left) / width), y: share((y - top) / height) };
}
