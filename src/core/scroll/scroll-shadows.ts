/** Soft shadows at those edges of a scroll area beyond which there is more content */
import { makeDecoration } from "./decoration.ts";

/** In CSS pixels */
const BAND = 112.5;
/** After scrolling this far, a shadow has its full strength. */
const REACH = 75;
/** Derived from the color of the paper, so that content seems to sink into it */
const COLOR = "color-mix(in oklab, var(--paper) 88%, #000)";
/** Depth and opacity at the edge. The strongest gradient is at the bottom. */
const GRADIENTS = [
  [BAND, 0.04],
  [75, 0.1],
  [37.5, 0.6],
] as const;
const STOPS = 8;

const EDGES = { x: ["left", "right"], y: ["top", "bottom"] } as const;

export type ScrollAxis = keyof typeof EDGES;

export interface ShadowFrame {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface ScrollShadowLayer {
  readonly layer: HTMLElement;
  /** The part of a rectangle in window coordinates that is inside the layer, in the layer's coordinates */
  measure(rect: { left: number; top: number; right: number; bottom: number }): ShadowFrame;
  /** Shows the shadows for a scroll position. `frame` is the position of the scroll area in the layer. */
  update(axis: ScrollAxis, position: number, scrollSize: number, clientSize: number, frame?: ShadowFrame): void;
  destroy(): void;
}

export interface EdgeShadow {
  /** From 0 (invisible) to 1 */
  strength: number;
  /** How far the shadow is moved outside its edge */
  shift: number;
}

/** The shadows at the start and the end of an axis; null if there is nothing to show */
function edgeShadows(position: number, scrollSize: number, clientSize: number): [EdgeShadow, EdgeShadow] | null {
  const maximum = Math.max(0, scrollSize - clientSize);
  const before = Math.min(maximum, Math.max(0, position));
  if (clientSize <= 0 || maximum === 0) return null;
  return [edgeShadow(before), edgeShadow(maximum - before)];
}

function edgeShadow(hidden: number): EdgeShadow {
  const strength = 1 - (1 - Math.min(REACH, hidden) / REACH) ** 2;
  return { strength, shift: BAND * (1 - strength) };
}

/** Puts a layer of edge shadows over an element, or over the window with `fixed`. */
export function attachScrollShadows(host: HTMLElement, { fixed = false } = {}): ScrollShadowLayer {
  const layer = makeDecoration("scroll-shadows");
  Object.assign(layer.style, {
    position: fixed ? "fixed" : "absolute",
    inset: "0px",
    zIndex: "2",
    borderRadius: "inherit",
    overflow: "hidden",
    pointerEvents: "none",
    transition: "none",
  });
  const axes = { x: makeAxis("x"), y: makeAxis("y") };
  layer.append(axes.x.frame.element, axes.y.frame.element);
  host.append(layer);

  return {
    layer,
    measure(rect) {
      const own = layer.getBoundingClientRect();
      const scaleX = own.width ? layer.clientWidth / own.width : 1;
      const scaleY = own.height ? layer.clientHeight / own.height : 1;
      const left = Math.max(own.left, rect.left);
      const top = Math.max(own.top, rect.top);
      return {
        left: (left - own.left) * scaleX,
        top: (top - own.top) * scaleY,
        width: Math.max(0, Math.min(own.right, rect.right) - left) * scaleX,
        height: Math.max(0, Math.min(own.bottom, rect.bottom) - top) * scaleY,
      };
    },
    update(axis, position, scrollSize, clientSize, place) {
      const { edges, frame } = axes[axis];
      const shadows = edgeShadows(position, scrollSize, clientSize);
      if (frame.element.hidden !== !shadows) frame.element.hidden = !shadows;
      if (!shadows) return;
      if (place) {
        frame.set("inset", `${place.top}px auto auto ${place.left}px`);
        frame.set("width", `${place.width}px`);
        frame.set("height", `${place.height}px`);
      }
      shadows.forEach(({ shift, strength }, index) => {
        const outward = index === 0 ? -shift : shift;
        edges[index]!.set("transform", `translate${axis.toUpperCase()}(${outward}px)`);
        edges[index]!.set("opacity", String(strength));
      });
    },
    destroy: () => layer.remove(),
  };
}

function makeAxis(axis: ScrollAxis) {
  const frame = new ShadowElement(`scroll-shadow-axis-${axis}`, { inset: "0px", overflow: "hidden" });
  frame.element.hidden = true;
  const edges = EDGES[axis].map((edge) => {
    const band =
      axis === "y"
        ? { left: "0px", right: "0px", height: `${BAND}px` }
        : { top: "0px", bottom: "0px", width: `${BAND}px` };
    return new ShadowElement(`scroll-shadow-${edge}`, { ...band, [edge]: "0px", background: edgeGradients(edge) });
  });
  frame.element.append(...edges.map(({ element }) => element));
  return { frame, edges };
}

/** The background for an edge. Each gradient decreases with the square of the distance. */
function edgeGradients(edge: (typeof EDGES)[ScrollAxis][number]): string {
  const inward = { left: "right", right: "left", top: "bottom", bottom: "top" }[edge];
  return GRADIENTS.map(([depth, opacity]) => {
    const stops = Array.from({ length: STOPS + 1 }, (_, index) => {
      const part = index / STOPS;
      return `rgb(from ${COLOR} r g b / ${opacity * (1 - part) ** 2}) ${depth * part}px`;
    });
    return `linear-gradient(to ${inward}, ${stops.join(", ")})`;
  }).join(", ");
}

/** Writes styles only if they change, because the shadows are updated in every frame while scrolling. */
class ShadowElement {
  readonly element = document.createElement("div");
  private readonly written = new Map<string, string>();

  constructor(className: string, style: Partial<CSSStyleDeclaration>) {
    this.element.className = className;
    Object.assign(this.element.style, { position: "absolute", pointerEvents: "none", transition: "none", ...style });
  }

  set(property: string, value: string): void {
    // Remembered here, because the browser returns values in its own format.
    if (this.written.get(property) === value) return;
    this.written.set(property, value);
    this.element.style.setProperty(property, value);
  }
}
