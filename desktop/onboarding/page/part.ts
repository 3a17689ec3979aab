/** Returns the element of the onboarding page with this id. The markup contains all of them. */
export function part<Kind extends HTMLElement = HTMLElement>(id: string): Kind {
  return document.getElementById(id) as Kind;
}
