/**
 * The vertical scroll positions of the panels while lists are sticky. Each panel has its own, from 0 to where its end
 * shows. Scrolling the strip moves all panels, each as far as it can go. Nothing else may move a panel the user isn't
 * working in: not opening or closing another one, nor a change of its length, nor bringing something in it into view.
 *
 * The styles of the page keep every panel within these bounds, even while the browser scrolls before any script runs.
 * This class tells them where in its frame each panel starts to scroll along.
 */
import type { PanelRecord } from "./panel-record.ts";
import type { PanelStrip } from "./panel-strip.ts";
import { scrolledTo } from "./scrolled-to.ts";
import { setStyle } from "./set-style.ts";

export class PanelPlaces {
  private readonly strip: PanelStrip;
  /** How far each panel is scrolled up; 0 for a new one. */
  private tops = new Map<PanelRecord, number>();
  /** The scroll position of the strip that belongs to `tops`; undefined while each panel scrolls by itself. */
  private rowTop: number | undefined;

  constructor(strip: PanelStrip) {
    this.strip = strip;
  }

  /** Whether lists are sticky. Otherwise the strip scrolls as a whole, or each panel by itself. */
  get isOn(): boolean {
    return document.body.classList.contains("sticky") && !this.strip.columns.isOn;
  }

  /** Returns how far the panel that contains the element is scrolled. */
  topOf(element: Element): number {
    const record = this.strip.recordOf(element);
    return (record && this.tops.get(record)) ?? 0;
  }

  /**
   * Scrolls to something in a panel without moving the others. `measure` returns the distance; it is called once all
   * panels are in place.
   */
  scroll(element: Element, measure: () => number): void {
    this.settle();
    const record = this.strip.recordOf(element);
    if (!record || !this.isOn) {
      const scroller = this.strip.verticalScrollElementFor(element);
      if (scroller) scroller.scrollTop += measure();
      return;
    }
    const way = measure();
    if (!way) return;
    this.settle(record, way);
    this.strip.dispatchEvent(new Event("scroll"));
  }

  /**
   * Positions all panels after the strip was scrolled or anything else has changed. `only` limits the scrolling to one
   * panel, which moves by `way` in addition.
   */
  settle(only?: PanelRecord, way = 0): void {
    const { columns, track, viewport } = this.strip;
    const { clientHeight, scrollHeight, scrollTop } = viewport;
    // Hidden panels keep their positions.
    if (!clientHeight) return;
    const records = [...this.strip.records.values()];
    if (!this.isOn) {
      this.tops = new Map(records.map((record) => [record, columns.scrollerOf(record.element)!.scrollTop]));
      this.rowTop = columns.isOn ? undefined : scrollTop;
      return;
    }
    const { rowTop: before = scrollTop } = this;
    // If the strip has become shorter, this scrolling was the browser's, not the user's.
    const isCut = scrollTop < before && scrollTop + clientHeight >= scrollHeight - 1;
    const scrolledBy = way + (isCut ? 0 : scrollTop - before);

    const { paddingBottom, paddingTop } = getComputedStyle(track);
    const { height: wholeRoom } = viewport.getBoundingClientRect();
    const room = wholeRoom - Number.parseFloat(paddingTop) - Number.parseFloat(paddingBottom);
    const heights = records.map(({ slot }) => Number.parseFloat(getComputedStyle(slot).height) || 0);
    const tops = records.map((record, index) => {
      const by = only && record !== only ? 0 : scrolledBy;
      return scrolledTo(this.tops.get(record) ?? 0, by, heights[index]!, room);
    });
    // The strip is scrolled as far as its furthest panel, in whole pixels, or further if the user has just scrolled it
    // there.
    const furthest = Math.ceil(Math.max(0, ...tops));
    const rowTop = scrolledBy && !only ? Math.max(furthest, scrollTop) : furthest;
    for (const [index, { frame, slot }] of records.entries()) {
      const height = heights[index]!;
      // A panel that fits doesn't move anyway.
      setStyle(frame, "--panel-start", height > room ? `${rowTop - tops[index]!}px` : "");
      setStyle(slot, "--panel-height", `${height}px`);
    }
    this.tops = new Map(records.map((record, index) => [record, tops[index]!]));
    this.rowTop = rowTop;
    if (rowTop === scrollTop) return;
    viewport.scrollTop = rowTop;
    this.rowTop = viewport.scrollTop;
  }
}
