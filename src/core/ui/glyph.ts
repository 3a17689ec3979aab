/** Line icons, whose look is the class `glyph`. */

const SVG = "http://www.w3.org/2000/svg";

/** Makes an icon from the path of its lines, in a square of 24 units. Whatever it stands for has a name of its own. */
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
