/** The page for all unknown paths */

/** Makes the link "Go back" go back in the history, if that is possible. The router prevents its navigation. */
export function error404(): void {
  const link = document.querySelector<HTMLElement>("#goBack")!;
  link.hidden = history.length < 2;
  link.addEventListener("click", () => history.back());
}
