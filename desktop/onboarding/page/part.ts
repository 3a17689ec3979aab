/** The element of the onboarding page with an id. Every one of them is in the page's markup. */
export function part<Kind extends HTMLElement = HTMLElement>(id: string): Kind {
  return document.getElementById(id) as Kind;
}
