/** Style texts that come with a screen or a module, in the page's body. */

/**
 * Puts a style text into the page body, as the element "injected-css". Whoever wants to keep the element gives it an id
 * of its own, which tells it apart from the next one.
 */
export function insertStyles(text: string): HTMLStyleElement {
  const style = document.createElement("style");
  style.id = "injected-css";
  style.textContent = text;
  document.body.append(style);
  return style;
}
