/** The e-mail address typed on a sign-in page, which the next one fills in */
let typed = "";

/** Fills in the address from the previous page, and passes it on when the user follows one of the links. */
export function carryEmail(field: () => HTMLInputElement, links: Iterable<Element>): void {
  field().value = typed;
  // Nobody should find it there after a later logout.
  typed = "";
  for (const link of links) {
    link.addEventListener("click", () => {
      typed = field().value;
    });
  }
}
