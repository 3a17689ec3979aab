/** Sets an inline style only if its value changes, so that frames with few changes are fast. */
export function setStyle(element: HTMLElement, property: string, value: string): void {
  const { style } = element;
  if (style.getPropertyValue(property) !== value) style.setProperty(property, value);
}
