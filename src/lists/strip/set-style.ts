/** Writes an inline style only when it says something new: a frame in which little moves then costs little. */
export function setStyle(element: HTMLElement, property: string, value: string): void {
  const { style } = element;
  if (style.getPropertyValue(property) !== value) style.setProperty(property, value);
}
