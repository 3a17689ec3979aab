/** The page for every path that leads nowhere. */

/** Gives the "Go back" link its step back, if there is one; the router keeps the link from navigating. */
export function error404(): void {
  const link = document.querySelector<HTMLElement>("#goBack")!;
  link.hidden = history.length < 2;
  link.addEventListener("click", () => history.back());
}
