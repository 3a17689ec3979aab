/**
 * Two fingers zoom the row out to an overview, and a click on the overview brings it back. What lies under the fingers, or
 * was clicked, stays in view: sideways the model sees to that, vertically this file does.
 */
import type { PanelStrip } from "./panel-strip.ts";

/** A point of the row that keeps its height in the viewport. */
interface VerticalAnchor {
  /** Below the space above the content, unscaled. */
  content: number;
  /** In the viewport. */
  y: number;
  /** The space above the content. */
  top: number;
  /** Set on the way back to full size: the point travels to the viewport's middle. */
  travel?: { fromY: number; fromScale: number };
}

interface Pinch {
  /** The identifiers of its two touches. */
  ids: number[];
  /** The viewport's corner when it began. */
  corner: { left: number; top: number };
}

export class PinchZoom {
  private readonly strip: PanelStrip;
  private anchor: VerticalAnchor | null = null;
  private pinch: Pinch | null = null;
  /** The click that ends a pinch isn't meant for what lies below. */
  suppressClick = false;

  constructor(strip: PanelStrip) {
    this.strip = strip;
  }

  /** A pinch owns the touches, until the last of them has left. */
  get ownsTouches(): boolean {
    return this.pinch !== null;
  }

  clear(): void {
    this.pinch = null;
    this.anchor = null;
  }

  start(event: TouchEvent): void {
    const { touches } = event;
    if (touches.length === 1 && !this.pinch) this.suppressClick = false;
    if (touches.length < 2 || (!this.pinch && !this.begin(touches[0]!, touches[1]!))) return;
    if (touches.length !== 2) this.strip.motion.endPinch(true);
    take(event);
  }

  move(event: TouchEvent): void {
    if (!this.pinch) return;
    take(event);
    const { ids } = this.pinch;
    const touches = [...event.touches];
    const [a, b] = ids.map((id) => touches.find(({ identifier }) => identifier === id));
    if (touches.length === 2 && a && b) {
      const { distance, x, y } = this.between(a, b, this.pinch);
      if (this.anchor) this.anchor.y = y;
      this.strip.motion.movePinch(distance, x);
    } else this.strip.motion.endPinch(true);
  }

  /** Answers whether the event belonged to a pinch. */
  end(event: TouchEvent, isCancelled: boolean): boolean {
    if (!this.pinch) return false;
    take(event);
    const { motion } = this.strip;
    if (isCancelled || event.touches.length < 2) motion.endPinch(isCancelled);
    if (isCancelled || !event.touches.length) {
      this.pinch = null;
      // Waits until the zoom has come to rest.
      motion.snapToNearest();
    }
    return true;
  }

  /** A click on the overview brings the clicked point back to full size, into the middle. */
  zoomIn(event: MouseEvent): void {
    const { columns, motion, state, track, viewport } = this.strip;
    const scale = state?.scale ?? 1;
    take(event);
    if (!event.detail) return;
    this.strip.interrupt({ away: true });
    this.strip.dispatchEvent(new Event("panel-strip-zoom-start"));
    const { left, top: viewportTop } = viewport.getBoundingClientRect();
    const y = event.clientY - viewportTop;
    const top = Number.parseFloat(getComputedStyle(track).paddingTop) || 0;
    this.anchor = {
      content: (columns.verticalElement.scrollTop + y - top) / scale,
      y,
      top,
      travel: { fromY: y, fromScale: scale },
    };
    motion.zoomInAt(event.clientX - left);
  }

  /** Scrolls so that the anchored point stays in place at a new scale. */
  keepAnchor(scale: number): void {
    const { anchor } = this;
    if (!anchor) return;
    const { columns, viewport } = this.strip;
    if (anchor.travel) {
      const { fromScale, fromY } = anchor.travel;
      const share = (scale - fromScale) / (1 - fromScale);
      anchor.y = fromY + (viewport.clientHeight / 2 - fromY) * share;
    }
    const { verticalElement } = columns;
    const lowest = verticalElement.scrollHeight - verticalElement.clientHeight;
    verticalElement.scrollTop = Math.max(0, Math.min(anchor.content * scale + anchor.top - anchor.y, lowest));
    const active = columns.isOn && this.strip.activeRecord;
    if (active) active.scrollTop = verticalElement.scrollTop;
    columns.lastTop = viewport.scrollTop;
  }

  private begin(a: Touch, b: Touch): boolean {
    const { columns, motion, state, viewport } = this.strip;
    const pinch = { ids: [a.identifier, b.identifier], corner: viewport.getBoundingClientRect() };
    const { distance, x, y } = this.between(a, b, pinch);
    // Asked first: taking hold of the row draws it, and may end its columns.
    const top = columns.topPadding;
    const content = (columns.verticalElement.scrollTop + y - top) / (state?.scale ?? 1);
    if (!motion.beginPinch(distance, x)) return false;
    this.pinch = pinch;
    this.anchor = { content, y, top };
    this.suppressClick = true;
    this.strip.cancelColumnSnap();
    this.strip.inputRevision++;
    this.strip.dispatchEvent(new Event("panel-strip-pinch-start"));
    return true;
  }

  private between(a: Touch, b: Touch, { corner }: Pinch): { distance: number; x: number; y: number } {
    return {
      distance: Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY),
      x: (a.clientX + b.clientX) / 2 - corner.left,
      y: (a.clientY + b.clientY) / 2 - corner.top,
    };
  }
}

function take(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}
