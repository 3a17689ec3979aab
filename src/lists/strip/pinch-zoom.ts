/**
 * Pinching zooms out to an overview of all panels, and a click on the overview zooms in again. The point under the
 * fingers or the click stays in view: horizontally by the model, vertically by this file.
 */
import type { PanelStrip } from "./panel-strip.ts";

/** A point of the row that keeps its height in the viewport */
interface VerticalAnchor {
  /** From the top of the content, without the zoom */
  content: number;
  /** In the viewport */
  y: number;
  /** The space above the content */
  top: number;
  /** Set while zooming back to full size: the point moves to the center of the viewport. */
  travel?: { fromY: number; fromScale: number };
}

interface Pinch {
  /** The identifiers of its two touches */
  ids: number[];
  /** The viewport's corner when the pinch started */
  corner: { left: number; top: number };
}

export class PinchZoom {
  private readonly strip: PanelStrip;
  private anchor: VerticalAnchor | null = null;
  private pinch: Pinch | null = null;
  /** Ignores the click at the end of a pinch. */
  suppressClick = false;

  constructor(strip: PanelStrip) {
    this.strip = strip;
  }

  /** Whether the touches belong to a pinch. This ends when the last finger is lifted. */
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

  /** Returns whether the event belonged to a pinch. */
  end(event: TouchEvent, isCancelled: boolean): boolean {
    if (!this.pinch) return false;
    take(event);
    const { motion } = this.strip;
    if (isCancelled || event.touches.length < 2) motion.endPinch(isCancelled);
    if (isCancelled || !event.touches.length) {
      this.pinch = null;
      // This waits until the zoom has come to rest.
      motion.snapToNearest();
    }
    return true;
  }

  /** Returns from the overview to full size when the user clicks it, and centers the clicked point. */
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
    // Read this first: beginning a pinch draws the row, and may end the mode in which each panel scrolls separately.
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
