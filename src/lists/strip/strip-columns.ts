/**
 * Which element of the strip scrolls vertically. All panels scroll together with the viewport, except in columns: at full
 * size, while the row snaps to panels, each panel scrolls by itself. The panel in the middle then has the row's position.
 */
import type { PanelRecord } from "./panel-record.ts";
import type { PanelStrip } from "./panel-strip.ts";

export class StripColumns {
  private readonly strip: PanelStrip;
  /** Panels scroll one by one. */
  isOn = false;
  /** The element that a pan, or a drag of the scroll bar, keeps to although another panel comes into the middle. */
  heldByPan: HTMLElement | null = null;
  heldByScrollbar: HTMLElement | null = null;
  /** The viewport's vertical position at the last look. */
  lastTop = 0;
  /** The panel that was in the middle of the last frame. */
  private previous: PanelRecord | null = null;

  constructor(strip: PanelStrip) {
    this.strip = strip;
  }

  get verticalElement(): HTMLElement {
    return (this.isOn && this.strip.activeRecord?.frame) || this.strip.viewport;
  }

  /** What `scrollPort` scrolls vertically. */
  get target(): HTMLElement {
    return this.heldByPan ?? this.heldByScrollbar ?? this.verticalElement;
  }

  /** The space above the content, which keeps its size while the row is zoomed. */
  get topPadding(): number {
    const { track } = this.strip;
    return Number.parseFloat(getComputedStyle(this.isOn ? this.verticalElement : track).paddingTop) || 0;
  }

  scrollerOf(node: Node): HTMLElement | null {
    return this.isOn ? (this.strip.recordOf(node)?.frame ?? null) : this.strip.viewport;
  }

  /** Notes the panel in the middle, whose position the row takes when the columns end. */
  remember(): void {
    this.previous = this.isOn ? this.strip.activeRecord : null;
  }

  /** Switches columns on or off without moving what is in the middle. Answers whether anything changed. */
  update(isOn: boolean): boolean {
    if (isOn === this.isOn) return false;
    const { records, viewport } = this.strip;
    const top = this.isOn ? (this.previous?.frame ?? this.verticalElement).scrollTop : viewport.scrollTop;
    if (this.isOn) for (const record of records.values()) record.scrollTop = record.frame.scrollTop;

    this.isOn = isOn;
    this.heldByPan = null;
    this.heldByScrollbar = null;
    // The stylesheet gives the scrolling to the frames.
    this.strip.toggleAttribute("data-column-scroll", isOn);
    this.strip.clearHeight();
    for (const record of records.values()) record.frame.scrollTop = isOn ? record.scrollTop : 0;
    if (isOn) {
      viewport.scrollTop = 0;
      this.verticalElement.scrollTop = top;
      const active = this.strip.activeRecord;
      if (active) active.scrollTop = active.frame.scrollTop;
    } else viewport.scrollTop = top;
    this.strip.places.settle();
    this.lastTop = viewport.scrollTop;
    return true;
  }
}
