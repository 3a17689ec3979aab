/** Returns an element's border-box width in pixels, without any zoom. */
export function borderBoxWidth(element: HTMLElement): number {
  const style = getComputedStyle(element);
  const width = Number.parseFloat(style.width);
  if (!Number.isFinite(width)) return element.offsetWidth;
  if (style.boxSizing === "border-box") return width;
  const around = [style.paddingLeft, style.paddingRight, style.borderLeftWidth, style.borderRightWidth];
  return around.reduce((sum, length) => sum + (Number.parseFloat(length) || 0), width);
}
