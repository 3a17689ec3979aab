/** Adds the styles of a screen or module to the page's body. */

/**
 * Adds a style sheet to the page body, as the element "injected-css". To keep the element when the next one is added,
 * give it another id.
 */
export function insertStyles(text: string): HTMLStyleElement {
  const style = document.createElement("style");
  style.id = "injected-css";
  style.textContent = text;
  document.body.append(style);
  return style;
}
