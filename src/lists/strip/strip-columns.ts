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

  /**
   * Switches columns on or off, as when a telephone is turned, without moving what is in the middle. Lists that stay in view
   * keep their places, each its own. Answers whether anything changed.
   */
  update(isOn: boolean): boolean {
    if (isOn === this.isOn) return false;
    const { places, records, viewport } = this.strip;
    // Columns are scrolled without telling it.
    places.settle();
    const keepsPlaces = places.isOn;
    const top = this.isOn ? (this.previous?.frame ?? this.verticalElement).scrollTop : viewport.scrollTop;
    for (const record of records.values()) {
      if (this.isOn) record.scrollTop = record.frame.scrollTop;
      else if (keepsPlaces) record.scrollTop = places.topOf(record.element);
    }

    this.isOn = isOn;
    this.heldByPan = null;
    this.heldByScrollbar = null;
    // The stylesheet gives the scrolling to the frames.
    this.strip.toggleAttribute("data-column-scroll", isOn);
    this.strip.clearHeight();
    for (const record of records.values()) record.frame.scrollTop = isOn ? record.scrollTop : 0;
    if (isOn) {
      viewport.scrollTop = 0;
      if (!keepsPlaces) this.verticalElement.scrollTop = top;
      const active = this.strip.activeRecord;
      if (active) active.scrollTop = active.frame.scrollTop;
    } else viewport.scrollTop = top;
    places.settle();
    this.lastTop = viewport.scrollTop;
    return true;
  }
}
