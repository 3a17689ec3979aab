/** The page for every path that leads nowhere. */

/** Gives the "Go back" link its step back; the router keeps such a link from navigating. */
export function error404(): void {
  document.querySelector("#goBack")?.addEventListener("click", () => history.back());
}
