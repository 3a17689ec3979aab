/**
 * A visit of the manager page lasts from the router's call until its account is closed. Everything that the page binds
 * outside of its own markup ends with the visit's signal, so that nothing remains for the next visit.
 */
import { canceledRequestError } from "../core/errors/index.ts";
import { installDesktopShell } from "../desktop/index.ts";
import { startPath } from "../lists/index.ts";
import { AppState, type BookmarksState } from "../server/state/index.ts";

/** State that is reset at the start of each visit */
const FRESH = {
  unloading: false,
  loaded: false,
  boolMouseDown: false,
  settingsOpen: false,
  topMenuOpen: false,
  boolSearchOpen: false,
} satisfies Partial<BookmarksState>;

let visit: AbortController | undefined;

function endVisit(): void {
  visit?.abort(canceledRequestError("The manager page was left."));
  // The body isn't replaced by the next screen.
  document.body.className = "";
  installDesktopShell();
}

/** Starts a visit. It ends when the router or the window leaves the page, or when the account is stopped. */
export function beginVisit(): AbortSignal {
  // Only the first time, because hooks for closing an account are never removed.
  if (!visit) AppState.bookmarks.setUnloading!(endVisit);
  visit?.abort(canceledRequestError("The manager page was opened again."));
  visit = new AbortController();
  const { signal } = visit;
  Object.assign(AppState.bookmarks, FRESH);
  startPath();
  const leave = () => AppState.bookmarks.setUnloading!();
  for (const target of [document.body, document, window]) target.addEventListener("unload", leave, { signal });
  return signal;
}
