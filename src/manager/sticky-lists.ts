/** The switch in the header that keeps lists in view while the page scrolls. The strip gives them their places. */

import { stickyStacks } from "../lists/index.ts";
import { AppState, type BookmarksState, saveSetting } from "../server/state/index.ts";

const state = AppState.bookmarks as BookmarksState;

/** Shows on the page whether lists are sticky. */
export function applyStickyStacks(): void {
  const isOn = stickyStacks.enabled(state);
  document.body.classList.toggle("sticky", isOn);
  const button = document.querySelector<HTMLElement>("#stickyStacksCall");
  button?.classList.toggle("toggled", isOn);
  button?.setAttribute("aria-pressed", String(isOn));
  const strip = document.querySelector("dovenix-panel-strip")!;
  strip.places.settle();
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
