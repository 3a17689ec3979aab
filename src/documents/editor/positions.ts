/** Converts between positions in the page's selection and in the document's text. */
import { TITLE } from "./editor-fields.ts";
import type { EditorPoint } from "./editor-types.ts";

/** A position of a selection in the page */
export interface Position {
  readonly node: Node;
  readonly offset: number;
}

export const CARD = "[data-bookmark-card]";
const FIELD = "[data-field]";

const asElement = (node: Node | null | undefined) => (node instanceof Element ? node : null);
const isCard = (node: Node | null | undefined) => asElement(node)?.matches(CARD) ?? false;
const keyOf = (field: Element) => field.getAttribute("data-field");

/** The element with a field's text. In checklists, it is beside the box. */
export function textHolder(field: Element): Element {
  return field.querySelector(":scope > input ~ span") ?? field;
}

/** A line break element only counts if text follows. The last one only keeps the line open. */
function lengthOf(node: Node): number {
  if (node instanceof Text) return node.length;
  if (node.nodeName === "BR") return node.nextSibling ? 1 : 0;
  let length = 0;
  for (const child of node.childNodes) length += lengthOf(child);
  return length;
}

function lengthBefore(holder: Node, { node, offset }: Position): number {
  let length = 0;
  if (node instanceof Text) length = offset;
  else for (const child of Array.from(node.childNodes).slice(0, offset)) length += lengthOf(child);
  for (let current = node; current !== holder; current = current.parentNode!) {
    for (let before = current.previousSibling; before; before = before.previousSibling) length += lengthOf(before);
  }
  return length;
}

/**
 * Placed after a card if no text follows. Without it, browsers can't place the caret there, and move it to the start of
 * the document at the next key press.
 */
export const CARET_HOLDER = "\u200B";

/**
 * Converts to a position in the text. `isEnd` is for the end of a selection, which includes the card before it rather
 * than the one after it.
 */
export function pointAt(surface: Element, position: Position, isEnd: boolean): EditorPoint {
  const { node, offset } = position;
  const isBetween = node === surface || (node instanceof Text && node.parentNode === surface);
  if (isBetween) {
    let [before, after] = [surface.childNodes[offset - 1], surface.childNodes[offset]];
    if (node !== surface) [before, after] = [node.previousSibling!, node.nextSibling!];
    if (before instanceof Text) before = before.previousSibling!;
    if (after instanceof Text) after = after.nextSibling!;
    if (isCard(before) && (!isCard(after) || isEnd)) return { key: keyOf(before as Element), offset: 1 };
    if (isCard(after)) return { key: keyOf(after as Element), offset: 0 };
    if (node === surface && offset === 0) return { key: TITLE, offset: 0 };
  }
  const field = (asElement(node) ?? node.parentElement)?.closest(FIELD);
  if (field && surface.contains(field)) {
    const key = keyOf(field);
    return { key, offset: isCard(field) ? Math.min(offset, 1) : lengthBefore(field, position) };
  }
  const fields = surface.querySelectorAll(FIELD);
  const range = surface.ownerDocument.createRange();
  range.setStart(node, offset);
  const next = Array.from(fields).find((candidate) => range.comparePoint(candidate, 0) >= 0);
  if (next) return { key: keyOf(next), offset: 0 };
  const last = fields[fields.length - 1];
  return last ? { key: keyOf(last), offset: isCard(last) ? 1 : lengthOf(last) } : { key: null, offset: 0 };
}

/** Converts to a position in the page. A caret beside a card needs a node that can contain it. */
export function positionOf(surface: Element, { key, offset }: EditorPoint, isCaret: boolean): Position {
  const field = key === null ? null : surface.querySelector(`[data-field="${CSS.escape(key)}"]`);
  if (field && isCard(field)) {
    const holder = offset ? field.nextSibling : field.previousSibling;
    if (isCaret && holder instanceof Text) return { node: holder, offset: 0 };
    return { node: surface, offset: Array.prototype.indexOf.call(surface.childNodes, field) + (offset ? 1 : 0) };
  }
  const holder = field ? textHolder(field) : surface;
  const texts = surface.ownerDocument.createTreeWalker(holder, NodeFilter.SHOW_TEXT);
  let left = offset;
  let last: Text | undefined;
  for (let text = texts.nextNode() as Text | null; text; text = texts.nextNode() as Text | null) {
    if (left <= text.length) return { node: text, offset: left };
    left -= text.length;
    last = text;
  }
  return last ? { node: last, offset: last.length } : { node: holder, offset: 0 };
}

/** Whether both positions are in the same text node. A selection can look the same but be beside the text. */
export function isInSameText({ node }: Position, other: Node | null | undefined): boolean {
  if (!other || node === other) return node === other;
  const holder = node instanceof Text ? node.parentNode : node;
  return holder !== null && !(holder as Element).matches(".continuous-editor") && holder.contains(other);
}
