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

/** Keeps the threads of a strip's panels right, until the returned function is called. */
export function tieThreads(strip: PanelStrip): () => void {
  const sizes = new ResizeObserver(() => tie(strip));
  // Panels that are observed anew are reported just ahead of the next picture, when measuring them costs nothing.
  const retie = () => {
    sizes.disconnect();
    for (const panel of strip.panels) sizes.observe(panel);
  };
  const rows = new MutationObserver((records) => {
    if (records.some(concernsThreads)) retie();
  });
  const onScroll = () => {
    if (areApart(strip)) retie();
  };

  rows.observe(strip, { attributeFilter: ["class"], attributeOldValue: true, childList: true, subtree: true });
  // The strip also says so when its panels begin or cease to scroll one by one.
  strip.addEventListener("scroll", onScroll);
  retie();
  return () => {
    rows.disconnect();
    sizes.disconnect();
    strip.removeEventListener("scroll", onScroll);
  };
}

function tie(strip: PanelStrip): void {
  const { panels } = strip;
  // All is measured before anything is written.
  const heights = panels.map((panel, index) => threadHeight(strip, panels[index - 1], panel));
  for (const [index, panel] of panels.entries()) setStyle(panel, "--thread-from", heights[index]!);
}

/** Where a panel's thread begins, from the panel's top; nothing when its row is out of view or not built. */
function threadHeight(strip: PanelStrip, from: HTMLElement | undefined, panel: HTMLElement): string {
  const row = from?.querySelector<HTMLElement>(OPEN_ROW);
  if (!from || !row) return "";
  const scrollerOf = (element: HTMLElement) => strip.verticalScrollElementFor(element)!;
  const scroller = scrollerOf(from);
  let height = middleOf(row, from);
  if (areApart(strip)) {
    const inView = height + from.offsetTop - scroller.scrollTop;
    if (inView < 0 || inView > scroller.clientHeight) return "";
    height += from.offsetTop - panel.offsetTop + scrollerOf(panel).scrollTop - scroller.scrollTop;
  }
  return height < HIGHEST ? "" : `${height}px`;
}

/** Whether scrolling leaves a panel's neighbours behind: panels scroll one by one, or stay in view where they can. */
function areApart(strip: PanelStrip): boolean {
  return strip.columns.isOn || document.body.classList.contains("sticky");
}

/** Where the row lies, whatever moves it at the moment. */
function middleOf(row: HTMLElement, panel: HTMLElement): number {
  const rowHeight = Number.parseFloat(getComputedStyle(row).height);
  // Offsets are whole pixels, but rows aren't: the thread would miss its row by half a pixel.
  const exact = Math.round(row.offsetTop / rowHeight) * rowHeight;
  let top = Math.abs(exact - row.offsetTop) <= 0.5 ? exact : row.offsetTop;
  for (
    let parent = row.offsetParent as HTMLElement | null;
    parent && parent !== panel;
    parent = parent.offsetParent as HTMLElement | null
  ) {
    top += parent.offsetTop;
  }
  return top + rowHeight / 2;
}

/** Whether a row has moved, or another one is open. */
function concernsThreads({ oldValue, target, type }: MutationRecord): boolean {
  if (type === "childList") return true;
  const wasOpen = / selected /.test(` ${oldValue} `);
  return wasOpen !== (target as Element).classList.contains("selected");
}
