/**
 * The text form of a card: a link that any program can read, and an encrypted reference that its own document
 * recognizes
 */

/** Every "&" that would start a character reference */
const ENTITY = /&(?=#?\w+;)/g;

const LABEL = "dovenix-bookmark-v1-";
const MARK_START = "<!--dovenix-bookmark:v1:";
const MARK_END = "-->";
const REFERENCE_LENGTH = 48;
const DEFINITION = /^\[dovenix-bookmark-v1-([\w-]{48})\]: <((?:[^\\<>]|\\.)*)>$/;
const REFERENCE = /^\[((?:[^\\[\]]|\\.)*)\]\[dovenix-bookmark-v1-([\w-]{48})\]$/;

function labelOf(title: string, url: string): string {
  return (title || url).replace(/[\r\n\t]+/g, " ").replace(/[\\[\]*_~`<>]|&(?=#?\w+;)/g, "\\$&");
}

function destinationOf(url: string): string {
  return (
    url
      // biome-ignore lint/suspicious/noControlCharactersInRegex: an address may contain them, but a line must not
      .replace(/[\0-\x1F\x7F]/g, encodeURIComponent)
      .replace(/[\\<>]/g, "\\$&")
      .replace(ENTITY, "&amp;")
  );
}

const withoutEscapes = (text: string) => text.replace(/\\(.)/g, "$1");

/** The link alone */
export function bookmarkLink(title: string, url: string): string {
  const destination = destinationOf(url);
  return `[${labelOf(title, url)}](${/[\s()<>\\]/.test(destination) ? `<${destination}>` : destination})`;
}

/** The link, followed by a line that defines its address */
export function bookmarkReference(title: string, url: string, reference: string): string {
  const name = `[${LABEL}${reference}]`;
  return `[${labelOf(title, url)}]${name}\n${name}: <${destinationOf(url)}>`;
}

export function readReference(line: string): { title: string; reference: string } | undefined {
  const match = REFERENCE.exec(line);
  return match ? { title: withoutEscapes(match[1]!), reference: match[2]! } : undefined;
}

export function readDefinition(line: string): { reference: string; url: string } | undefined {
  const match = DEFINITION.exec(line);
  if (!match) return;
  return { reference: match[1]!, url: withoutEscapes(match[2]!).replace(/&amp;(?=#?\w+;)/g, "&") };
}

/** Parses a line that ends with a card's mark. `text` is the part before it. */
export function readMarkedLine(line: string): { text: string; reference: string } | undefined {
  if (!line.endsWith(MARK_END)) return;
  const start = line.length - MARK_START.length - REFERENCE_LENGTH - MARK_END.length;
  const reference = line.slice(start + MARK_START.length, -MARK_END.length);
  if (start < 0 || !line.startsWith(MARK_START, start) || !/^[\w-]+$/.test(reference)) return;
  return { text: line.slice(0, start).trimEnd(), reference };
}

/** Whether any line of a text contains a card's reference */
export function hasReferences(text: string): boolean {
  return text
    .split(/\r\n|\r|\n/)
    .some((line) => /^\[dovenix-bookmark-v1-[\w-]{48}\]: </.test(line) || readMarkedLine(line));
}
