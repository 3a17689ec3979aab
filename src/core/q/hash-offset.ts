/** Scrolls to the element that the address names after "#", leaving room for a header that would cover it. */
import { q } from "./q.ts";

/** The class of links to the current element */
const CURRENT_LINK = "currentHashLink";

let headerHeight = 0;

/** Scrolls to the element now. With an offset, also whenever the address changes. */
export function hashOffset(offset?: number): void {
  q(() => {
    if (!("onhashchange" in window)) return;
    if (offset !== undefined) {
      headerHeight = offset;
      const names = "hashchange.hash_offset load.hash_offset";
      q(window).unbind(names).on(names, scrollToHash);
    }
    scrollToHash();
  });
}

function scrollToHash(): void {
  const { hash } = location;
  if (hash.length < 2) return;
  for (const link of document.querySelectorAll("a")) {
    if (link.getAttribute("href") !== hash || link.classList.contains(CURRENT_LINK)) continue;
    // The browser would scroll the element below the header again.
    q(link)
      .addClass(CURRENT_LINK)
      .on("click", (event) => {
        if (link.getAttribute("href") === location.hash) event.preventDefault();
      });
  }
  const target = document.getElementById(hash.slice(1)) ?? document.getElementById(decoded(hash.slice(1)));
  if (!target) return;
  const scroll = () => {
    q(document.body).scrollTop(q(target).top()! - headerHeight);
  };
  scroll();
  q.delay(10, scroll);
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    // The text contains an unencoded "%".
    return text;
  }
}
