/** Makes the elements of controls, here and in subsystems. */

/** Makes an element with a class and a text, which is shown to the letter. */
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
