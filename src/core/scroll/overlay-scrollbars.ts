/**
 * Scrollbars that cover what they scroll. They are shown while the user scrolls or keeps the pointer at the edge, and
 * can be dragged. The page's viewport and the scroll areas inside it supply their own measurements and classes.
 */
import "./scrollbars.css";
import { makeDecoration } from "./decoration.ts";
import { observeLayoutChanges } from "./layout-observer.ts";
import { createScrollActivityMarker } from "./scroll-activity-marker.ts";
import type { ScrollAxis } from "./scroll-shadows.ts";
import {
  extentOf,
  NEAR_ZONE,
  type ScrollbarGeometry,
  SHOWN_TIME,
  scrollbarGeometry,
  scrollPositionOfThumb,
  thumbOffset,
} from "./scrollbar-geometry.ts";

/** How long the pointer has to stay near the edge */
const NEAR_DELAY = 350;

export interface OverlayScrollbarsOptions {
  scroller: HTMLElement;
  /** One track for each axis, created by `makeScrollbarTrack` */
  tracks: Partial<Record<ScrollAxis, HTMLElement>>;
  /** The element that receives the state classes */
  flagged: HTMLElement;
  classes: { scrolling: string; near: string; dragging: string; growing: string };
  /** The element over which the pointer is tracked; by default, the whole window */
  hoverArea?: HTMLElement;
  /** The visible and the scrollable length */
  lengths(axis: ScrollAxis): [client: number, scroll: number];
  /** Other elements whose size affects the scrollable length */
  observed?: (Element | null)[];
  /** Called in each frame before its tracks are measured. */
  beforeFrame?(): void;
  /** Called in each frame after an axis has been drawn. */
  afterFrame?(axis: ScrollAxis, geometry: ScrollbarGeometry): void;
  /** Called for every scroll event. Returns whether to show the scroll bar. */
  onScroll(isDragging: boolean): boolean;
}

/** The current drag */
interface ScrollbarDrag {
  strAxis: ScrollAxis;
  /** The start of the track when the drag began */
  intTrackStart: number;
  /** The distance from the start of the thumb to the pointer when the drag began */
  intPointerOffset: number;
  /** Screen pixels per pixel of the track, which may be in a scaled element */
  scale: number;
}

/** Creates a track with its thumb. */
export function makeScrollbarTrack(className: string): HTMLElement {
  const track = makeDecoration(className);
  const thumb = document.createElement("div");
  thumb.className = "bookmark-manager-scrollbar-thumb";
  track.append(thumb);
  return track;
}

/** Draws scrollbars in their tracks until it is destroyed. */
export class OverlayScrollbars {
  private readonly options: OverlayScrollbarsOptions;
  private readonly axes: ScrollAxis[];
  private readonly growth;
  private readonly ended = new AbortController();
  private readonly stopObserving: () => void;
  private frame = 0;
  private scrollingTimer: ReturnType<typeof setTimeout> | undefined;
  private nearTimer: ReturnType<typeof setTimeout> | undefined;
  private isNear = false;
  private drag: ScrollbarDrag | undefined;

  constructor(options: OverlayScrollbarsOptions) {
    this.options = options;
    const { classes, flagged, hoverArea, observed, scroller, tracks } = options;
    this.axes = (["x", "y"] as const).filter((axis) => tracks[axis]);
    this.growth = createScrollActivityMarker(flagged, classes.growing);

    const { signal } = this.ended;
    const watching = { passive: true, signal };
    const leave = () => this.setNear(false);
    scroller.addEventListener("scroll", () => this.scrolled(), watching);
    window.addEventListener("resize", this.requestRender, watching);
    (hoverArea ?? window).addEventListener("mousemove", (event) => this.hover(event as MouseEvent), watching);
    (hoverArea ?? document.documentElement).addEventListener("mouseleave", leave, watching);
    window.addEventListener("blur", leave, watching);
    for (const axis of this.axes) {
      tracks[axis]!.addEventListener("mousedown", (event) => this.startDrag(axis, event), { signal });
    }
    // Capturing, so that no other listener can stop these events first
    window.addEventListener("mousemove", (event) => this.moveDrag(event), { capture: true, signal });
    window.addEventListener("mouseup", () => this.endDrag(), { capture: true, signal });

    this.stopObserving = observeLayoutChanges(scroller, this.requestRender, observed);
    this.requestRender();
  }

  destroy(): void {
    this.ended.abort();
    this.stopObserving();
    this.growth.destroy();
    cancelAnimationFrame(this.frame);
    clearTimeout(this.scrollingTimer);
    clearTimeout(this.nearTimer);
    const { dragging, near, scrolling } = this.options.classes;
    this.options.flagged.classList.remove(dragging, near, scrolling);
  }

  private readonly requestRender = (): void => {
    cancelAnimationFrame(this.frame);
    this.frame = requestAnimationFrame(() => this.render());
  };

  private render(): void {
    const { afterFrame, beforeFrame, scroller } = this.options;
    beforeFrame?.();
    for (const axis of this.axes) {
      const geometry = this.place(axis);
      this.growth.update(scroller, axis, geometry.intScrollSize, geometry.boolScrollable);
      afterFrame?.(axis, geometry);
    }
  }

  /** Measures an axis and draws its thumb. If the axis can't scroll, only hides its track. */
  private place(axis: ScrollAxis): ScrollbarGeometry {
    const { lengths, scroller, tracks } = this.options;
    const track = tracks[axis]!;
    const isVertical = axis === "y";
    const geometry = scrollbarGeometry(
      isVertical,
      ...lengths(axis),
      isVertical ? scroller.scrollTop : scroller.scrollLeft,
      isVertical ? track.offsetHeight : track.offsetWidth,
    );
    track.classList.toggle("is-hidden", !geometry.boolScrollable);
    if (!geometry.boolScrollable) return geometry;
    const thumb = track.firstElementChild as HTMLElement;
    thumb.style[isVertical ? "height" : "width"] = `${geometry.intThumbSize}px`;
    thumb.style.transform = `translate${axis.toUpperCase()}(${thumbOffset(geometry)}px)`;
    return geometry;
  }

  private scrolled(): void {
    this.requestRender();
    if (!this.options.onScroll(this.drag !== undefined)) return;
    const { classes, flagged } = this.options;
    flagged.classList.add(classes.scrolling);
    clearTimeout(this.scrollingTimer);
    this.scrollingTimer = setTimeout(() => flagged.classList.remove(classes.scrolling), SHOWN_TIME);
  }

  private hover({ clientX, clientY }: MouseEvent): void {
    const { hoverArea, tracks } = this.options;
    const { bottom, right } = hoverArea?.getBoundingClientRect() ?? { bottom: innerHeight, right: innerWidth };
    const isShown = (track?: HTMLElement) => track !== undefined && !track.classList.contains("is-hidden");
    this.setNear(
      (isShown(tracks.y) && clientX >= right - NEAR_ZONE) || (isShown(tracks.x) && clientY >= bottom - NEAR_ZONE),
    );
  }

  private setNear(isNear: boolean): void {
    const { classes, flagged } = this.options;
    this.isNear = isNear;
    clearTimeout(this.nearTimer);
    if (isNear) this.nearTimer = setTimeout(() => flagged.classList.add(classes.near), NEAR_DELAY);
    else if (!this.drag) flagged.classList.remove(classes.near);
  }

  private startDrag(strAxis: ScrollAxis, event: MouseEvent): void {
    // Prevents selecting text and pressing the element below.
    event.preventDefault();
    event.stopPropagation();
    const geometry = this.place(strAxis);
    if (!geometry.boolScrollable) return;
    const { classes, flagged, tracks } = this.options;
    const track = tracks[strAxis]!;
    const [trackStart, trackEnd] = extentOf(track, strAxis);
    const [thumbStart, thumbEnd] = extentOf(track.firstElementChild!, strAxis);
    const pointer = strAxis === "y" ? event.clientY : event.clientX;
    const isOnThumb = pointer >= thumbStart && pointer <= thumbEnd;
    this.drag = {
      strAxis,
      intTrackStart: trackStart,
      intPointerOffset: isOnThumb ? pointer - thumbStart : (thumbEnd - thumbStart) / 2,
      scale: (trackEnd - trackStart) / geometry.intTrackSize,
    };
    flagged.classList.add(classes.dragging, classes.near);
    this.scrollToPointer(pointer, geometry);
  }

  private moveDrag(event: MouseEvent): void {
    if (!this.drag) return;
    // The button was released outside the page.
    if (event.buttons === 0) {
      this.endDrag();
      return;
    }
    event.preventDefault();
    const { strAxis } = this.drag;
    this.scrollToPointer(strAxis === "y" ? event.clientY : event.clientX, this.place(strAxis));
  }

  private scrollToPointer(pointer: number, geometry: ScrollbarGeometry): void {
    const { intPointerOffset, intTrackStart, scale, strAxis } = this.drag!;
    const offset = (pointer - intTrackStart - intPointerOffset) / scale;
    const position = scrollPositionOfThumb(offset, geometry);
    this.options.scroller[strAxis === "y" ? "scrollTop" : "scrollLeft"] = position;
  }

  private endDrag(): void {
    if (!this.drag) return;
    this.drag = undefined;
    const { classes, flagged } = this.options;
    flagged.classList.remove(classes.dragging);
    if (!this.isNear) flagged.classList.remove(classes.near);
    ignoreNextClick();
  }
}

/**
 * If a drag ends outside its track, the browser sends a click to the common ancestor. Menus would take it for a click
 * outside.
 */
function ignoreNextClick(): void {
  const stop = (event: Event) => event.stopImmediatePropagation();
  window.addEventListener("click", stop, { capture: true, once: true });
  setTimeout(() => window.removeEventListener("click", stop, true));
}
