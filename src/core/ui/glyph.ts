/** Line icons, whose look is the class `glyph`. */

const SVG = "http://www.w3.org/2000/svg";

/**
 * Creates an icon from an SVG path in a square of 24 units. It is hidden from screen readers, so its control needs a
 * name.
 */
export function makeGlyph(lines: string, className = ""): SVGSVGElement {
  const glyph = document.createElementNS(SVG, "svg");
  glyph.setAttribute("class", `glyph ${className}`.trim());
  glyph.setAttribute("viewBox", "0 0 24 24");
  glyph.ariaHidden = "true";
  const path = document.createElementNS(SVG, "path");
  path.setAttribute("d", lines);
  glyph.append(path);
  return glyph;
}
