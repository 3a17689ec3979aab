/**
 * Draws a line from every open panel to the row that it was opened from: keeps `--thread-from`, which the style sheet
 * uses, at the middle of that row. Works by itself once it has been started with the strip.
 */
import "./panel-threads.css";
import type { PanelStrip } from "./panel-strip.ts";
import { setStyle } from "./set-style.ts";

const OPEN_ROW = ".menuItem.selected";

/** The line can't begin above the panel's title. */
const HIGHEST = 36;

interface Thread {
  panel: HTMLElement;
  /** The panel that contains the row */
  from: HTMLElement;
  /** The middle of the row, measured from the top of its panel */
  row: number;
}

/** Keeps the threads between a strip's panels up to date until the returned function is called. */
export function trackPanelThreads(strip: PanelStrip): () => void {
  let threads: Thread[] = [];
  const draw = () => {
    // Measure everything before changing anything, to avoid extra layouts.
    const heights = threads.map((thread) => heightOf(thread, strip));
    for (const [index, { panel }] of threads.entries()) setStyle(panel, "--thread-from", heights[index]!);
  };
  const sizes = new ResizeObserver(() => {
    threads = findThreads(strip.panels);
    draw();
  });
  // Observers report new panels just before the next frame is drawn, when measuring them costs nothing.
  const retie = () => {
    sizes.disconnect();
    for (const panel of strip.panels) sizes.observe(panel);
  };
  const rows = new MutationObserver((records) => {
    if (records.some(concernsThreads)) retie();
  });
  let wereApart = false;
  const onScroll = () => {
    const isDue = areApart(strip) || wereApart;
    wereApart = areApart(strip);
    if (isDue) draw();
  };

  rows.observe(strip, { attributeFilter: ["class"], attributeOldValue: true, childList: true, subtree: true });
  // This event is also sent when the panels start or stop scrolling separately, or being sticky.
  strip.addEventListener("scroll", onScroll);
  strip.addEventListener("panel-strip-rows-move", retie);
  retie();
  return () => {
    rows.disconnect();
    sizes.disconnect();
    strip.removeEventListener("scroll", onScroll);
    strip.removeEventListener("panel-strip-rows-move", retie);
  };
}

function findThreads(panels: readonly HTMLElement[]): Thread[] {
  return panels.map((panel, index) => {
    const from = panels[index - 1] ?? panel;
    const row = from === panel ? null : from.querySelector<HTMLElement>(OPEN_ROW);
    return { panel, from, row: row ? middleOf(row, from) : Number.NaN };
  });
}

/** The start of a line, measured from the top of its panel; undefined if its row isn't visible or hasn't been built */
function heightOf({ from, panel, row }: Thread, strip: PanelStrip): string {
  if (Number.isNaN(row)) return "";
  let height = row;
  if (areApart(strip)) {
    const scroller = strip.verticalScrollElementFor(from);
    const own = strip.verticalScrollElementFor(panel);
    // One of the panels has just left the strip. The next frame takes that into account.
    if (!scroller || !own) return "";
    const { scrollTop } = scroller;
    const place = row + from.offsetTop;
    if (place < scrollTop || place > scrollTop + scroller.clientHeight) return "";
    height = place - scrollTop - panel.offsetTop + own.scrollTop;
  }
  return height < HIGHEST ? "" : `${height}px`;
}

/**
 * Whether neighboring panels can have different scroll positions: each panel scrolls separately, or panels are sticky
 */
function areApart(strip: PanelStrip): boolean {
  return strip.columns.isOn || document.body.classList.contains("sticky");
}

/** The vertical middle of a row in its panel, including current animations */
function middleOf(row: HTMLElement, panel: HTMLElement): number {
  const { height, transform } = getComputedStyle(row);
  const rowHeight = Number.parseFloat(height);
  const { offsetTop } = row;
  // Offsets are whole pixels, but rows aren't: without this, the thread would miss its row by half a pixel.
  const exact = Math.round(offsetTop / rowHeight) * rowHeight;
  let top = Math.abs(exact - offsetTop) <= 0.5 ? exact : offsetTop;
  let parent = row.offsetParent;
  while (parent instanceof HTMLElement && parent !== panel) {
    top += parent.offsetTop;
    parent = parent.offsetParent;
  }
  return top + rowHeight / 2 + new DOMMatrixReadOnly(transform).f;
}

/** Whether a row has moved, or another one has been opened */
function concernsThreads({ oldValue, target, type }: MutationRecord): boolean {
  if (type === "childList") return true;
  const wasOpen = / selected /.test(` ${oldValue} `);
  return wasOpen !== (target as Element).classList.contains("selected");
}
