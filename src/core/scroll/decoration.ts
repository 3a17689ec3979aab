/** Elements drawn over a page that don't belong to its content: scrollbars and edge shadows. */

/** These elements change with every scroll, so code that watches the page's layout ignores them. */
export const DECORATION = "[data-decoration]";

/** Creates a decorative element that screen readers and layout observers ignore. */
export function makeDecoration(className: string): HTMLDivElement {
  const element = document.createElement("div");
  element.className = className;
  element.ariaHidden = "true";
  element.dataset["decoration"] = "";
  return element;
}
