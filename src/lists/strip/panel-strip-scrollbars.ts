/**
 * The panel strip's own scroll bars, in a layer above its viewport. They use the strip's `scrollPort`, because no
 * single element has both scroll positions if the row is moved by transforms or each panel scrolls separately.
 */
import {
  createScrollActivityMarker,
  extentOf,
  makeDecoration,
  makeScrollbarTrack,
  NEAR_ZONE,
  type ScrollActivityMarker,
  type ScrollbarGeometry,
  SHOWN_TIME,
  scrollbarGeometry,
  scrollPositionOfThumb,
  thumbOffset,
} from "../../core/scroll/index.ts";
import { clamp } from "./easing.ts";
import { holdPicture } from "./hold-picture.ts";
import { setStyle } from "./set-style.ts";

type Axis = "x" | "y";

/** The element that a scrollbar reads and scrolls */
export interface ScrolledSurface {
  scrollLeft: number;
  scrollTop: number;
  readonly clientWidth: number;
  readonly clientHeight: number;
  readonly scrollWidth: number;
  readonly scrollHeight: number;
  /** The element that currently scrolls vertically, if it isn't the surface itself */
  readonly verticalViewport?: Element;
}

export interface ScrollbarsOptions {
  parent: ParentNode;
  /** The bars appear when the pointer is close to an edge of this element. */
  viewport: HTMLElement;
  /** The element where pointer movements are observed */
  host: HTMLElement;
  scrollPort: ScrolledSurface;
  onDragStart(axis: Axis): void;
  onDragEnd(axis: Axis): void;
}

interface Bar {
  axis: Axis;
  track: HTMLElement;
  thumb: HTMLElement;
}

interface Measurement extends ScrollbarGeometry {
  /** The beginning of the thumb on its track */
  position: number;
}

export class PanelStripScrollbars {
  private readonly options: ScrollbarsOptions;
  private readonly layer = makeDecoration("scrollbars");
  private readonly marker: ScrollActivityMarker;
  private readonly bars: Bar[];
  /** `offset` is the distance from the beginning of the thumb to the pointer. */
  private drag: (Bar & { offset: number }) | null = null;
  /** The thumbs are outdated, but invisible. */
  private deferred = false;
  private feedbackTimer: ReturnType<typeof setTimeout> | undefined;
  private listening: AbortController | undefined;

  constructor(options: ScrollbarsOptions) {
    this.options = options;
    this.marker = createScrollActivityMarker(this.layer, "growing");
    this.bars = (["x", "y"] as const).map((axis) => {
      const track = makeScrollbarTrack(`bar-${axis} bookmark-manager-scrollbar-${axis}`);
      return { axis, track, thumb: track.firstElementChild as HTMLElement };
    });
    this.layer.append(...this.bars.map(({ track }) => track));
    this.layer.addEventListener("click", (event) => event.stopPropagation());
    // The scrollbars are beside the viewport, so the wheel doesn't scroll it by itself.
    const turn = ({ deltaX, deltaY }: WheelEvent) => {
      if (deltaX) options.scrollPort.scrollLeft += deltaX;
      if (deltaY) options.scrollPort.scrollTop += deltaY;
    };
    this.layer.addEventListener("wheel", turn, { passive: true });
    options.parent.append(this.layer);
  }

  get isDragging(): boolean {
    return this.drag !== null;
  }

  /** Whether an event started on the bars */
  contains(target: EventTarget | undefined): boolean {
    return target instanceof Node && this.layer.contains(target);
  }

  connect(): void {
    this.listening?.abort();
    this.listening = new AbortController();
    const { signal } = this.listening;
    const { host } = this.options;
    for (const bar of this.bars) {
      // The thumb moves with every scrolled pixel. Otherwise the browser would paint it, and the whole strip, each
      // time.
      const picture = holdPicture(bar.thumb);
      signal.addEventListener("abort", () => picture.cancel());
      bar.track.addEventListener("pointerdown", (event) => this.startDrag(event, bar), { signal });
      bar.track.addEventListener("pointermove", (event) => this.move(event), { signal });
      bar.track.addEventListener("pointerup", () => this.stop(), { signal });
      bar.track.addEventListener("lostpointercapture", () => this.stop(), { signal });
    }
    host.addEventListener("pointermove", (event) => this.hover(event), { signal, passive: true });
    host.addEventListener("pointerleave", () => this.layer.classList.remove("near"), { signal });
    this.sync();
  }

  disconnect(): void {
    this.listening?.abort();
    this.marker.destroy();
    this.clearFeedback();
    this.stop();
    this.layer.classList.remove("near");
  }

  /** Updates the thumbs; while the strip is busy, only if they are visible. */
  sync(force = false): void {
    const { scrollPort } = this.options;
    const { clientHeight, scrollHeight } = scrollPort;
    this.marker.update(
      scrollPort.verticalViewport ?? this.options.viewport,
      "y",
      scrollHeight,
      scrollHeight > clientHeight + 1,
    );
    const { classList } = this.layer;
    const isSeen = ["near", "feedback", "growing"].some((name) => classList.contains(name)) || this.isDragging;
    if (!force && !isSeen && classList.contains("busy")) {
      this.deferred = true;
      return;
    }
    this.deferred = false;
    // Measure everything before changing anything, to avoid extra layouts.
    const measured = this.bars.map((bar) => ({ ...bar, ...this.measure(bar.axis, bar.track) }));
    for (const { axis, boolScrollable, intThumbSize, position, thumb, track } of measured) {
      if (track.hidden === boolScrollable) track.hidden = !boolScrollable;
      setStyle(thumb, axis === "x" ? "width" : "height", `${intThumbSize}px`);
      setStyle(thumb, "transform", `translate${axis.toUpperCase()}(${position}px)`);
    }
  }

  /** While the strip moves by itself, the bars only react to the pointer if they are visible. */
  setBusy(busy: boolean): void {
    this.layer.classList.toggle("busy", busy);
  }

  /** Shows the bars for a moment. */
  flash(): void {
    if (this.isDragging || this.layer.classList.contains("near")) return;
    if (this.deferred) this.sync(true);
    this.layer.classList.add("feedback");
    clearTimeout(this.feedbackTimer);
    this.feedbackTimer = setTimeout(() => this.clearFeedback(), SHOWN_TIME);
  }

  /** Ends a drag of a thumb. */
  stop(): void {
    const { drag } = this;
    this.drag = null;
    this.layer.classList.remove("dragging");
    if (drag) this.options.onDragEnd(drag.axis);
  }

  private clearFeedback(): void {
    clearTimeout(this.feedbackTimer);
    this.layer.classList.remove("feedback");
  }

  private measure(axis: Axis, track: HTMLElement): Measurement {
    const { scrollPort } = this.options;
    const isVertical = axis === "y";
    const trackSize = isVertical ? track.clientHeight : track.clientWidth;
    const geometry = scrollbarGeometry(
      isVertical,
      isVertical ? scrollPort.clientHeight : scrollPort.clientWidth,
      isVertical ? scrollPort.scrollHeight : scrollPort.scrollWidth,
      isVertical ? scrollPort.scrollTop : scrollPort.scrollLeft,
      trackSize,
    );
    const { intMaxScrollPosition, intScrollPosition, intThumbSize } = geometry;
    return {
      ...geometry,
      intThumbSize: Math.min(trackSize, intThumbSize),
      position: thumbOffset({ ...geometry, intScrollPosition: clamp(intScrollPosition, 0, intMaxScrollPosition) }),
    };
  }

  private hover({ clientX, clientY, pointerType }: PointerEvent): void {
    if (pointerType === "touch") return;
    const { bottom, right } = this.options.viewport.getBoundingClientRect();
    const isNear = clientX >= right - NEAR_ZONE || clientY >= bottom - NEAR_ZONE;
    if (isNear && this.deferred) this.sync(true);
    this.layer.classList.toggle("near", isNear);
    if (isNear) this.clearFeedback();
  }

  private startDrag(event: PointerEvent, bar: Bar): void {
    if (event.button !== 0) return;
    event.preventDefault();
    event.stopPropagation();
    this.options.onDragStart(bar.axis);
    if (this.deferred) this.sync(true);
    const [start, end] = extentOf(bar.thumb, bar.axis);
    const pointer = pointerOn(event, bar.axis);
    const isOnThumb = pointer >= start && pointer <= end;
    this.drag = { ...bar, offset: isOnThumb ? pointer - start : (end - start) / 2 };
    this.layer.classList.add("dragging");
    this.clearFeedback();
    bar.track.setPointerCapture(event.pointerId);
    this.move(event);
  }

  private move(event: PointerEvent): void {
    if (!this.drag) return;
    event.preventDefault();
    const { axis, offset, track } = this.drag;
    const place = pointerOn(event, axis) - extentOf(track, axis)[0] - offset;
    const position = scrollPositionOfThumb(place, this.measure(axis, track));
    this.options.scrollPort[axis === "x" ? "scrollLeft" : "scrollTop"] = position;
    this.sync();
  }
}

function pointerOn({ clientX, clientY }: PointerEvent, axis: Axis): number {
  return axis === "x" ? clientX : clientY;
}
