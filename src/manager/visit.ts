/**
 * One visit of the manager page, from the router's call until its account is left. What the page binds outside of its own
 * markup ends with the visit's signal, so nothing of one visit is there in the next.
 */
import { canceledRequestError } from "../core/errors/index.ts";
import { installDesktopShell } from "../desktop/index.ts";
import { startPath } from "../lists/index.ts";
import { AppState, type BookmarksState } from "../server/state/index.ts";

/** What one visit knows of itself; the next one begins anew. */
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
  // The body stays for the next screen.
  document.body.className = "";
  installDesktopShell();
}

/** Begins a visit. It ends when the router or the window leaves the page, or when the account is stopped. */
export function beginVisit(): AbortSignal {
  // Once: the list of what runs when an account is left only grows.
  if (!visit) AppState.bookmarks.setUnloading!(endVisit);
  visit?.abort(canceledRequestError("The manager page has begun anew."));
  visit = new AbortController();
  const { signal } = visit;
  Object.assign(AppState.bookmarks, FRESH);
  startPath();
  const leave = () => AppState.bookmarks.setUnloading!();
  for (const target of [document.body, document, window]) target.addEventListener("unload", leave, { signal });
  return signal;
}
