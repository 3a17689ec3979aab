/**
 * Decides which element of the strip scrolls vertically. Usually, all panels scroll together with the viewport. With
 * columns, at full size and while the row snaps to panels, each panel scrolls separately. The row's position is then
 * that of the centered panel.
 */
import type { PanelRecord } from "./panel-record.ts";
import type { PanelStrip } from "./panel-strip.ts";

export class StripColumns {
  private readonly strip: PanelStrip;
  /** Whether each panel scrolls separately */
  isOn = false;
  /**
   * The element that a pan or a drag of the scroll bar continues to scroll, even if another panel is centered by now
   */
  heldByPan: HTMLElement | null = null;
  heldByScrollbar: HTMLElement | null = null;
  /** The viewport's last known vertical position */
  lastTop = 0;
  /** The panel that was centered in the last frame */
  private previous: PanelRecord | null = null;

  constructor(strip: PanelStrip) {
    this.strip = strip;
  }

  get verticalElement(): HTMLElement {
    return (this.isOn && this.strip.activeRecord?.frame) || this.strip.viewport;
  }

  /** The element that `scrollPort` scrolls vertically */
  get target(): HTMLElement {
    return this.heldByPan ?? this.heldByScrollbar ?? this.verticalElement;
  }

  /** The space above the content, which keeps its size while the row is zoomed */
  get topPadding(): number {
    const { track } = this.strip;
    return Number.parseFloat(getComputedStyle(this.isOn ? this.verticalElement : track).paddingTop) || 0;
  }

  scrollerOf(node: Node): HTMLElement | null {
    return this.isOn ? (this.strip.recordOf(node)?.frame ?? null) : this.strip.viewport;
  }

  /** Notes the centered panel, whose position the row gets when the columns end. */
  remember(): void {
    this.previous = this.isOn ? this.strip.activeRecord : null;
  }

  /**
   * Turns columns on or off, for example when a phone is turned, without moving the centered panel. Sticky lists each
   * keep their scroll position. Returns whether anything has changed.
   */
  update(isOn: boolean): boolean {
    if (isOn === this.isOn) return false;
    const { places, records, viewport } = this.strip;
    // `places` doesn't notice when columns are scrolled.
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
    // With this attribute, the frames scroll instead of the viewport.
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
