/** Brings an unpinned header into view while the pointer is near the window's top or the keyboard is in the header. */

import { AppState, type BookmarksState } from "../server/state/index.ts";

/** So near to the window's top the pointer calls the header, in pixels. */
const NEAR = 60;
/** So near it keeps a header that the keyboard leaves. */
const HELD = 40;

/** A control in it shows something that would go with it. */
const OPEN_CONTROL = '[aria-expanded="true"]';

/** Follows pointer and focus until the signal is aborted. */
export function revealHeader(header: HTMLElement, signal: AbortSignal): void {
  const state = AppState.bookmarks as BookmarksState;
  let lastPointerY = 100;

  const show = (isShown: boolean) => {
    header.classList.toggle("over", isShown);
    state.topMenuOpen = isShown;
  };
  const follow = ({ clientY, target }: MouseEvent) => {
    lastPointerY = clientY;
    if (state.settingsOpen) show(false);
    else if (state.boolSearchOpen || clientY < NEAR || header.contains(target as Node | null)) show(true);
    else if (!header.querySelector(OPEN_CONTROL)) show(false);
  };

  window.addEventListener("mousemove", follow, { signal });
  document.documentElement.addEventListener("mouseleave", follow, { signal });
  header.addEventListener("focusin", () => header.classList.add("over"));
  header.addEventListener("focusout", () => {
    if (lastPointerY >= HELD && !state.boolSearchOpen) header.classList.remove("over");
  });
}
