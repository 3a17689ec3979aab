/** Members that measure sizes, positions, and how much of an element is visible. Nothing is cached. */
import { entriesOf } from "./chain.ts";
import type { QChain } from "./index.ts";
import { defineMembers } from "./plugin.ts";
import { q } from "./q.ts";
import { scrollViewport, scrollViewportBleed, verticalScroller } from "./scroll-viewport.ts";

/** A position on the page, in pixels from its top left corner */
interface Place {
  top: number;
  left: number;
}

declare module "./index.ts" {
  interface QChain<Entry> {
    /** Sets the width of every entry. */
    width(value: string | number): this;
    /** The width of the first entry, of the window or of the document; with `outer`, including padding and border */
    width(value?: undefined, outer?: boolean): number;
    /** Sets the height of every entry. */
    height(value: string | number): this;
    /** The height of the first entry, of the window or of the document; with `outer`, including padding and border */
    height(value?: undefined, outer?: boolean): number;
    /** The width of the first entry without its border, or of the window without its scrollbar */
    innerWidth(): number;
    /** The height of the first entry without its border, or of the window without its scrollbar */
    innerHeight(): number;
    /** The total width of the first entry's borders, paddings and margins on both sides */
    verticalBorder(): number;
    horizontalBorder(): number;
    verticalPadding(): number;
    horizontalPadding(): number;
    verticalMargin(): number;
    horizontalMargin(): number;
    /** The position of the first entry on the page. This and the next four return undefined for an empty chain. */
    position(): Place | undefined;
    top(): number | undefined;
    left(): number | undefined;
    bottom(): number | undefined;
    right(): number | undefined;
    /** The position of the first entry within its `offsetParent` */
    offset(): Place | undefined;
    /** How many pixels of the entries' heights are visible */
    inViewY(): number;
    /** How many pixels of the entries' widths are visible */
    inViewX(): number;
  }
}

/** The differences between horizontal and vertical measuring */
interface Axis {
  size: "width" | "height";
  Size: "Width" | "Height";
  sides: readonly ["left", "right"] | readonly ["top", "bottom"];
}

const ACROSS: Axis = { size: "width", Size: "Width", sides: ["left", "right"] };
const DOWN: Axis = { size: "height", Size: "Height", sides: ["top", "bottom"] };

function windowSize({ Size }: Axis): number {
  return window[`inner${Size}`];
}

function documentSize(axis: Axis): number {
  const { Size } = axis;
  const viewport = scrollViewport();
  if (viewport) return Math.max(viewport[`scroll${Size}`] - scrollViewportBleed(), windowSize(axis));
  const sizes = [document.body, document.documentElement].flatMap((element) => [
    element[`scroll${Size}`],
    element[`offset${Size}`],
    element[`client${Size}`],
  ]);
  return Math.max(...sizes);
}

function sizeOf(entry: unknown, axis: Axis): number {
  if (entry === document) return documentSize(axis);
  if (entry === window) return windowSize(axis);
  if (!(entry instanceof Element)) return 0;
  const offset = entry instanceof HTMLElement ? entry[`offset${axis.Size}`] : 0;
  return offset || entry[`client${axis.Size}`];
}

/** The sum of computed lengths */
function sumOf(chain: QChain, names: readonly string[], parse = Number.parseInt): number {
  const styles = chain[0] && getComputedStyle(chain[0]);
  return styles ? names.reduce((sum, name) => sum + (parse(styles.getPropertyValue(name), 10) || 0), 0) : 0;
}

function outerSize(chain: QChain, { size, sides }: Axis): number {
  const isWhole = getComputedStyle(chain[0]!).boxSizing === "border-box";
  const around = isWhole ? [] : sides.flatMap((side) => [`border-${side}-width`, `padding-${side}`]);
  return sumOf(chain, [size, ...around], Number.parseFloat);
}

function sized(axis: Axis) {
  return function (this: QChain, value?: string | number, outer?: boolean): QChain | number {
    if (value !== undefined) return this.css(axis.size, value);
    return outer && this[0] instanceof Element ? outerSize(this, axis) : sizeOf(this[0], axis);
  };
}

function innerSized(axis: Axis) {
  return function (this: QChain): number {
    const entry: unknown = this[0];
    if (entry === window) return document.documentElement[`client${axis.Size}`] || windowSize(axis);
    return (entry instanceof Element && entry[`client${axis.Size}`]) || this[axis.size]();
  };
}

function positionOf(entry: Element): Place {
  const box = entry.getBoundingClientRect();
  const page = scrollViewport() ?? { scrollLeft: window.scrollX, scrollTop: window.scrollY };
  const scroller = verticalScroller(entry);
  const down = scroller ? scroller.scrollTop - scroller.getBoundingClientRect().top : page.scrollTop;
  return { top: box.top + down, left: box.left + page.scrollLeft };
}

/** How many pixels of a length are inside the window, if it starts at this position */
function visible(start: number, length: number, window: number): number {
  const within = (end: number) => Math.max(0, Math.min(length, end));
  return within(start + length) - within(start - window + length);
}

defineMembers({
  width: sized(ACROSS),
  height: sized(DOWN),
  innerWidth: innerSized(ACROSS),
  innerHeight: innerSized(DOWN),
  verticalBorder() {
    return sumOf(this, ["border-top-width", "border-bottom-width"]);
  },
  horizontalBorder() {
    return sumOf(this, ["border-left-width", "border-right-width"]);
  },
  verticalPadding() {
    return sumOf(this, ["padding-top", "padding-bottom"]);
  },
  horizontalPadding() {
    return sumOf(this, ["padding-left", "padding-right"]);
  },
  verticalMargin() {
    return sumOf(this, ["margin-top", "margin-bottom"]);
  },
  horizontalMargin() {
    return sumOf(this, ["margin-left", "margin-right"]);
  },
  position() {
    return this[0] && positionOf(this[0]);
  },
  top() {
    return this.position()?.top;
  },
  left() {
    return this.position()?.left;
  },
  bottom() {
    return this[0] && positionOf(this[0]).top + this.height();
  },
  right() {
    return this[0] && positionOf(this[0]).left + this.width();
  },
  offset() {
    if (!this[0]) return undefined;
    const own = positionOf(this[0]);
    const parent = this.offsetParent().position() ?? { top: 0, left: 0 };
    return { top: own.top - parent.top, left: own.left - parent.left };
  },
  inViewY() {
    const parts = entriesOf(this).map((entry) => visible(q(entry).scrollTop(), sizeOf(entry, DOWN), windowSize(DOWN)));
    return parts.reduce((sum, part) => sum + part, 0);
  },
  inViewX() {
    const parts = entriesOf(this).map((entry) =>
      visible(q(entry).scrollLeft(), sizeOf(entry, ACROSS), windowSize(ACROSS)),
    );
    return parts.reduce((sum, part) => sum + part, 0);
  },
});

/** The inner width of the window */
export function width(): number {
  return windowSize(ACROSS);
}

/** The inner height of the window */
export function height(): number {
  return windowSize(DOWN);
}

/** The width of the whole page */
export function scrollWidth(): number {
  return documentSize(ACROSS);
}

/** The height of the whole page */
export function scrollHeight(): number {
  return documentSize(DOWN);
}
