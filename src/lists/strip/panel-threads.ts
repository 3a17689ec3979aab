/**
 * Ties every open panel to the row that it was opened from: keeps `--thread-from`, from which the stylesheet draws the
 * thread, at the height of that row's middle. The page's set-up of the strip starts it; nobody has to tell it anything.
 */
import "./panel-threads.css";
import type { PanelStrip } from "./panel-strip.ts";
import { setStyle } from "./set-style.ts";

const OPEN_ROW = ".menuItem.selected";

/** A thread can't begin above the name that it leads to. */
const HIGHEST = 36;

interface Thread {
  panel: HTMLElement;
  /** The panel with the row. */
  from: HTMLElement;
  /** The row's middle, from its own panel's top. */
  row: number;
}

/** Keeps the threads of a strip's panels right, until the returned function is called. */
export function tieThreads(strip: PanelStrip): () => void {
  let threads: Thread[] = [];
  const draw = () => {
    // All is measured before anything is written.
    const heights = threads.map((thread) => heightOf(thread, strip));
    for (const [index, { panel }] of threads.entries()) setStyle(panel, "--thread-from", heights[index]!);
  };
  const sizes = new ResizeObserver(() => {
    threads = findThreads(strip.panels);
    draw();
  });
  // Panels that are observed anew are reported just ahead of the next picture, when measuring them costs nothing.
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
  // It also comes when panels begin or cease to scroll one by one, or to stay in view.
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

/** Where a thread begins, from its panel's top; nothing when its row is out of view or not built. */
function heightOf({ from, panel, row }: Thread, strip: PanelStrip): string {
  if (Number.isNaN(row)) return "";
  let height = row;
  if (areApart(strip)) {
    const scroller = strip.verticalScrollElementFor(from);
    const own = strip.verticalScrollElementFor(panel);
    // One of them has just left the strip, and the next picture knows of it.
    if (!scroller || !own) return "";
    const { scrollTop } = scroller;
    const place = row + from.offsetTop;
    if (place < scrollTop || place > scrollTop + scroller.clientHeight) return "";
    height = place - scrollTop - panel.offsetTop + own.scrollTop;
  }
  return height < HIGHEST ? "" : `${height}px`;
}

/** Whether scrolling leaves a panel's neighbours behind: panels scroll one by one, or stay in view where they can. */
function areApart(strip: PanelStrip): boolean {
  return strip.columns.isOn || document.body.classList.contains("sticky");
}

/** Where the row is seen in its panel, whatever moves that at the moment. */
function middleOf(row: HTMLElement, panel: HTMLElement): number {
  const { height, transform } = getComputedStyle(row);
  const rowHeight = Number.parseFloat(height);
  const { offsetTop } = row;
  // Offsets are whole pixels, but rows aren't: the thread would miss its row by half a pixel.
  const exact = Math.round(offsetTop / rowHeight) * rowHeight;
  let top = Math.abs(exact - offsetTop) <= 0.5 ? exact : offsetTop;
  let parent = row.offsetParent;
  while (parent instanceof HTMLElement && parent !== panel) {
    top += parent.offsetTop;
    parent = parent.offsetParent;
  }
  return top + rowHeight / 2 + new DOMMatrixReadOnly(transform).f;
}

/** Whether a row has moved, or another one is open. */
function concernsThreads({ oldValue, target, type }: MutationRecord): boolean {
  if (type === "childList") return true;
  const wasOpen = / selected /.test(` ${oldValue} `);
  return wasOpen !== (target as Element).classList.contains("selected");
}
