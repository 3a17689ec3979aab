/**
 * Keeps lists in view while the page scrolls: short ones stay where they are, longer ones move until their end shows. The
 * strip's frames do the sticking; here is by how much.
 */

import { type PanelStrip, stickyStacks } from "../lists/index.ts";
import { AppState, type BookmarksState, followSetting, saveSetting } from "../server/state/index.ts";
import { stickyTop } from "./sticky-top.ts";

/** By how far a frame sticks above its place; the page's styles add it. */
const SHIFT = "--sticky-shift";

const state = AppState.bookmarks as BookmarksState;

function stickyFrames(strip: PanelStrip): HTMLElement[] {
  return strip.panels.flatMap(({ assignedSlot }) => assignedSlot?.parentElement ?? []);
}

/** Shows on the page whether lists are sticky. */
export function applyStickyStacks(): void {
  const isOn = stickyStacks.enabled(state);
  document.body.classList.toggle("sticky", isOn);
  const button = document.querySelector<HTMLElement>("#stickyStacksCall");
  button?.classList.toggle("toggled", isOn);
  button?.setAttribute("aria-pressed", String(isOn));
  const strip = document.querySelector("dovenix-panel-strip")!;
  if (!isOn) for (const frame of stickyFrames(strip)) frame.style.removeProperty(SHIFT);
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
  const follow = () => {
    // Panels that scroll by themselves can't be left behind.
    if (!stickyStacks.enabled(state) || strip.hasAttribute("data-column-scroll")) {
      lastTop = undefined;
      return;
    }
    const { clientHeight, scrollTop } = strip.scrollPort;
    const scrolledBy = scrollTop - (lastTop ?? scrollTop);
    lastTop = scrollTop;
    const frames = stickyFrames(strip).map((frame) => ({ frame, height: frame.offsetHeight }));
    for (const { frame, height } of frames) {
      const top = Number.parseFloat(frame.style.getPropertyValue(SHIFT)) || 0;
      const next = stickyTop(top, scrolledBy, clientHeight, height);
      if (next !== top) frame.style.setProperty(SHIFT, `${next}px`);
    }
  };
  window.addEventListener("dovenix-viewport-scroll", follow, { signal });
  followSetting("sticky_toggle", applyStickyStacks, signal);
}
