/** Creates the elements of controls, here and in other subsystems. */

/** Creates an element with a class and a text, which is shown as it is. */
export function makeElement<Kind extends keyof HTMLElementTagNameMap>(
  kind: Kind,
  className = "",
  text = "",
): HTMLElementTagNameMap[Kind] {
  const element = document.createElement(kind);
  if (className) element.className = className;
  if (text) element.textContent = text;
  return element;
}
