/** What is drawn over a page and isn't part of it: scrollbars and edge shadows. */

/** Such elements change with every scroll, so whoever watches the page's layout passes over them. */
export const DECORATION = "[data-decoration]";

/** A decorative element, which neither screen readers nor layout observers take notice of. */
export function makeDecoration(className: string): HTMLDivElement {
  const element = document.createElement("div");
  element.className = className;
  element.ariaHidden = "true";
  element.dataset["decoration"] = "";
  return element;
}
