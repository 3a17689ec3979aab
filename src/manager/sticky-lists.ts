/**
 * Keeps lists in view while the page scrolls: short ones stay where they are, longer ones move until their end shows. The
 * strip's frames do the sticking; here is by how much.
 */

import { listHooks, type PanelStrip, stickyStacks } from "../lists/index.ts";
import { AppState, type BookmarksState, followSetting, saveSetting } from "../server/state/index.ts";
import { stickyTop } from "./sticky-top.ts";

/** By how far a list sticks above its place; the page's styles add it. */
const SHIFT = "--sticky-shift";
/** How far down the page was when a list was opened. Its frame has as much room more, so that the list can begin in view. */
const START = "--sticky-start";

const state = AppState.bookmarks as BookmarksState;

/** What sticks in the strip's frames. */
function stickyLists(strip: PanelStrip): HTMLElement[] {
  return strip.panels.flatMap(({ assignedSlot }) => assignedSlot ?? []);
}

function lengthOf(element: HTMLElement, name: string): number {
  return Number.parseFloat(element.style.getPropertyValue(name)) || 0;
}

/** Shows on the page whether lists are sticky. */
export function applyStickyStacks(): void {
  const isOn = stickyStacks.enabled(state);
  document.body.classList.toggle("sticky", isOn);
  const button = document.querySelector<HTMLElement>("#stickyStacksCall");
  button?.classList.toggle("toggled", isOn);
  button?.setAttribute("aria-pressed", String(isOn));
  const strip = document.querySelector("dovenix-panel-strip")!;
  if (!isOn) {
    for (const list of stickyLists(strip)) {
      list.style.removeProperty(SHIFT);
      list.parentElement!.style.removeProperty(START);
    }
  }
  // Whatever follows the places of the lists, like the threads between them.
  strip.dispatchEvent(new Event("scroll"));
}

/** Makes lists sticky or not, and saves that: for an account on the server, for a public collection on this device. */
export function toggleStickyStacks(): void {
  const value = stickyStacks.enabled(state) ? 0 : 1;
  if (state.layout === "public") {
    stickyStacks.setPublic(value);
    applyStickyStacks();
    return;
  }
  void saveSetting("sticky_toggle", value);
}

/** Moves long lists as the strip scrolls, until the signal is aborted. */
export function followScrolling(strip: PanelStrip, signal: AbortSignal): void {
  let lastTop: number | undefined;
  let known: HTMLElement[] = [];
  // Panels that scroll by themselves can't be left behind.
  const isSticky = () => stickyStacks.enabled(state) && !strip.hasAttribute("data-column-scroll");
  const follow = (followers = stickyLists(strip)) => {
    if (!isSticky()) {
      lastTop = undefined;
      return;
    }
    const { clientHeight, scrollTop } = strip.scrollPort;
    const scrolledBy = scrollTop - (lastTop ?? scrollTop);
    lastTop = scrollTop;
    const room = clientHeight - strip.columns.topPadding;
    const lists = followers.map((list) => ({ list, height: list.offsetHeight }));
    for (const { list, height } of lists) {
      const top = lengthOf(list, SHIFT);
      const next = stickyTop(top, scrolledBy, room, height);
      if (next !== top) list.style.setProperty(SHIFT, `${next}px`);
      const frame = list.parentElement!;
      if (lengthOf(frame, START) > scrollTop) frame.style.setProperty(START, `${scrollTop}px`);
    }
  };
  const followPanels = () => {
    const lists = stickyLists(strip);
    if (lists.length === known.length && lists.every((list, place) => list === known[place])) return;
    const staying = known.filter((list) => lists.includes(list));
    known = lists;
    if (!isSticky()) return;
    const { clientHeight, scrollHeight, scrollTop } = strip.scrollPort;
    // Where the row has become shorter, the browser has scrolled, not people.
    if (scrollTop < (lastTop ?? 0) && scrollTop + clientHeight >= scrollHeight - 1) lastTop = scrollTop;
    follow(staying);
    // All lists stay where people see them, and the page is as far down as that takes.
    const shifts = lists.map((list) => lengthOf(list, SHIFT));
    const top = -Math.min(0, ...shifts);
    for (const [place, { parentElement }] of lists.entries()) {
      parentElement!.style.setProperty(START, `${top + shifts[place]!}px`);
    }
    strip.scrollPort.scrollTop = top;
    lastTop = strip.scrollPort.scrollTop;
  };
  listHooks.scrollAlone = (panel, scroll) => {
    follow();
    const { scrollPort } = strip;
    const before = scrollPort.scrollTop;
    const others = stickyLists(strip).filter((list) => list !== panel.assignedSlot);
    const places = others.map((list) => list.offsetTop - list.parentElement!.offsetTop - before);
    scroll();
    if (scrollPort.scrollTop === before || !isSticky()) return;
    follow();
    for (const [index, list] of others.entries()) {
      list.style.setProperty(SHIFT, `${places[index]}px`);
      list.parentElement!.style.setProperty(START, `${Math.max(0, scrollPort.scrollTop + places[index]!)}px`);
    }
  };
  window.addEventListener("dovenix-viewport-scroll", () => follow(), { signal });
  // There may be room for more of a list.
  window.addEventListener("resize", () => strip.dispatchEvent(new Event("scroll")), { signal });
  strip.addEventListener("panel-strip-change", followPanels, { signal });
  followSetting("sticky_toggle", applyStickyStacks, signal);
}
