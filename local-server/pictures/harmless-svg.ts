/**
 * Keeps drawings out that freeze every page that shows them: some hundred bytes are enough when effects lie in each other. An
 * icon needs none of that, so only what is known to end soon gets in.
 */

const MOST_BYTES = 64 * 1024;

/** Shapes, texts, groups and gradients. No style sheets: rules within rules multiply the work. */
const ELEMENTS =
  "svg|g|defs|title|desc|path|rect|circle|ellipse|line|polyline|polygon|text|tspan|linearGradient|radialGradient|stop";
/** Any other markup, wherever it stands: a "<" can't be part of a text or a value. */
const OTHER_MARKUP = new RegExp(
  `<(?!/?(?:${ELEMENTS})[\\s/>]|!--|!\\[CDATA\\[|\\?xml\\s|!DOCTYPE svg[^[>]*>)|encoding\\s*=\\s*["'](?!utf-8["'])`,
  "i",
);
/** What multiplies the work: effects, endless dashes, movement, and pictures within the picture. */
const COSTLY = /filter|mask|dasharray|text-shadow|keyframes|data:|[~\\]/i;
/** A text takes seconds where thousands of marks stand above a letter, whatever is between them, or parts lie in each other. */
const MARKS_AND_PARTS = /[\p{Grapheme_Extend}\u200d]|<tspan/giu;
const MOST_MARKS_AND_PARTS = 300;
/** Any function but those that are known to end: some put in what other attributes say, and that may do so again. */
const OTHER_FUNCTION = /(?<=[\w-])(?<!\b(?:url|rgba?|hsla?|matrix|translate|scale|rotate|skew[xy]))\(/i;

/** The text as a browser reads it: characters may be written as their numbers, and addresses hold tabs and line breaks. */
function readable(text: string): string {
  return text
    .replace(/&#(?:x([0-9a-f]+)|(\d+));/gi, (_, hex, decimal) => {
      const code = hex ? Number.parseInt(hex, 16) : Number(decimal);
      return code <= 0x10ffff ? String.fromCodePoint(code) : "";
    })
    .replace(/[\t\n\r]/g, "");
}

/** Whether a drawing can be shown anywhere without a thought. */
export function isHarmlessSvg(content: Uint8Array): boolean {
  if (content.length > MOST_BYTES) return false;
  const text = Buffer.from(content).toString();
  const attributes = readable(text);
  if (OTHER_MARKUP.test(text) || COSTLY.test(attributes) || OTHER_FUNCTION.test(attributes)) return false;
  return (attributes.match(MARKS_AND_PARTS)?.length ?? 0) <= MOST_MARKS_AND_PARTS;
}
