/**
 * Where the panels stand while lists stay in view. Each has a place of its own: how far it is scrolled up, from 0 to what shows
 * its end. Whoever scrolls the row moves all of them, each as far as it goes. Whatever else happens, people find them where they
 * were: when one opens, closes or changes its length, and when something in another one comes into view.
 *
 * The page's styles hold every panel within these bounds, also while the browser scrolls ahead of any script. Here each gets the
 * place in its frame from which it goes along with the row.
 */
import type { PanelRecord } from "./panel-record.ts";
import type { PanelStrip } from "./panel-strip.ts";
import { scrolledTo } from "./scrolled-to.ts";
import { setStyle } from "./set-style.ts";

export class PanelPlaces {
  private readonly strip: PanelStrip;
  /** How far each panel is scrolled up. One that has just been opened isn't. */
  private tops = new Map<PanelRecord, number>();
  /** The row's position that belongs to them; none while panels scroll one by one. */
  private rowTop: number | undefined;

  constructor(strip: PanelStrip) {
    this.strip = strip;
  }

  /** Otherwise nothing is left behind: the row scrolls as a whole, or each panel by itself. */
  get isOn(): boolean {
    return document.body.classList.contains("sticky") && !this.strip.columns.isOn;
  }

  /** How far the panel of an element is scrolled up. */
  topOf(element: Element): number {
    const record = this.strip.recordOf(element);
    return (record && this.tops.get(record)) ?? 0;
  }

  /** Scrolls to something in a panel, and leaves the others where they are. `measure` says how far, once all have their places. */
  scroll(element: Element, measure: () => number): void {
    const record = this.strip.recordOf(element);
    if (!record || !this.isOn) {
      const scroller = this.strip.verticalScrollElementFor(element);
      if (scroller) scroller.scrollTop += measure();
      return;
    }
    this.settle();
    const way = measure();
    if (!way) return;
    this.settle(record, way);
    this.strip.dispatchEvent(new Event("scroll"));
  }

  /**
   * Gives all panels their places, after the row was scrolled or anything else has changed. `only`: the one that it was scrolled
   * for, or that goes a `way` of its own.
   */
  settle(only?: PanelRecord, way = 0): void {
    const { columns, track, viewport } = this.strip;
    const { clientHeight, scrollHeight, scrollTop } = viewport;
    // Hidden, panels keep their places.
    if (!clientHeight) return;
    const records = [...this.strip.records.values()];
    if (!this.isOn) {
      this.tops = new Map(records.map((record) => [record, columns.scrollerOf(record.element)!.scrollTop]));
      this.rowTop = columns.isOn ? undefined : scrollTop;
      return;
    }
    const { rowTop: before = scrollTop } = this;
    // Where the row has become shorter, the browser has scrolled, not people.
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
    // The row is as far down as its furthest panel, in whole pixels. While people scroll it, its position is theirs.
    const furthest = Math.ceil(Math.max(0, ...tops));
    const rowTop = scrolledBy && !only ? Math.max(furthest, scrollTop) : furthest;
    for (const [index, { frame, slot }] of records.entries()) {
      const height = heights[index]!;
      // One that fits stays anyway.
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
