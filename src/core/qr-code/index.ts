/** QR codes, for public collections and for signing in on another device */

export interface QrOptions {
  /** Both are "#" and six hexadecimal digits. */
  codeColor?: string;
  backgroundColor?: string;
  /** From 0 to 1. */
  backgroundOpacity?: number | string;
}

const CODE_COLOR = "#000000";
const BACKGROUND_COLOR = "#ffffff";

/** The size of a module in the picture's own units, and the quiet zone that scanners need around the code */
const MODULE = 4;
const EDGE = 4;

function colorOr(value: string | undefined, fallback: string): string {
  const color = value?.trim() ?? "";
  return /^#[0-9a-f]{6}$/i.test(color) ? color : fallback;
}

function opacityFrom(value: number | string | undefined): number {
  const opacity = Number.parseFloat(String(value));
  return Number.isNaN(opacity) ? 1 : Math.min(Math.max(opacity, 0), 1);
}

/** The QR code of a text as the data URL of an SVG picture; "" for an empty text */
export async function createQrSvgDataUri(text: string, options: QrOptions = {}): Promise<string> {
  if (!text) return "";
  const { qrMatrix } = await import("./qr-matrix.ts");
  const matrix = qrMatrix(text);
  const side = matrix.length * MODULE + 2 * EDGE;
  const squares = matrix.flatMap((modules, row) =>
    modules.flatMap((isDark, column) =>
      isDark ? `M${column * MODULE + EDGE},${row * MODULE + EDGE}l4,0 0,4 -4,0 0,-4z ` : [],
    ),
  );
  const document = [
    `<svg xmlns="http://www.w3.org/2000/svg" version="1.1" viewBox="0 0 ${side} ${side}" shape-rendering="crispEdges">`,
    `<rect width="100%" height="100%" fill="${colorOr(options.backgroundColor, BACKGROUND_COLOR)}" fill-opacity="${opacityFrom(options.backgroundOpacity)}"/>`,
    `<path d="${squares.join("")}" fill="${colorOr(options.codeColor, CODE_COLOR)}"/></svg>`,
  ];
  return `data:image/svg+xml;charset=UTF-8,${encodeURIComponent(document.join(""))}`;
}
