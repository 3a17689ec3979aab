/**
 * Converts HTML from the clipboard, written by other programs or by our own editor, into blocks, and reads the text of
 * edited elements. Untrusted HTML is parsed in a template, where no script runs and nothing is loaded.
 */
import type { DocumentBlock, DocumentBlockItem } from "../model/index.ts";
import { bookmarkLink } from "./bookmark-reference.ts";
import type { ClipboardBookmark } from "./editor-types.ts";

export type ClipboardBlock = DocumentBlock | ClipboardBookmark;

export const MAX_HTML = 4_194_304;
const MAX_DEPTH = 100;

/** These contain no text of the document. */
const SKIPPED = new Set([
  ...["svg", "meta", "link", "script", "style", "title", "template", "noscript", "iframe", "object", "audio", "video"],
]);
const HEADINGS = ["h1", "h2", "h3", "h4", "h5", "h6"];
/** The text of these elements starts on a new line. */
const CONTAINERS = new Set([
  ...["p", "section", "main", "pre", "tr", "td", "th", "div", "article", "header", "footer", "aside", "nav", "address"],
  ...["figure", "figcaption", "caption", "dt", "dd", "form", "fieldset", "details", "summary"],
]);
const BLOCKS = new Set([...CONTAINERS, ...HEADINGS, "blockquote", "ul", "ol", "li", "hr"]);

const isElement = (node: Node | null): node is Element => node?.nodeType === Node.ELEMENT_NODE;
const isText = (node: Node | null): node is Text => node?.nodeType === Node.TEXT_NODE;
/** A checkbox, either as an element or as a list item that is drawn as one */
const CHECKBOX = "input[type=checkbox], li[role=checkbox]";
const CHECKED = "input[type=checkbox][checked], li[role=checkbox][aria-checked=true]";
/** The picture of a checkbox */
const isDrawnCheckbox = (element: Element) => element.getAttribute("aria-roledescription") === "checkbox";
const isSkipped = (element: Element) =>
  SKIPPED.has(element.localName) || element.hasAttribute("hidden") || isDrawnCheckbox(element);
const isBlock = (node: Node | null) => isElement(node) && BLOCKS.has(node.localName);

const collapse = (text: string) => text.replace(/[\t\n\f\r ]+/g, " ");

/** The text as its page shows it. Some pages keep typed line breaks, for example in chats. */
function shownText({ data, nextSibling, parentElement, previousSibling }: Text): string {
  // Line breaks between paragraphs come from the page's source.
  const isTyped = data.includes("\n") && (/\S/.test(data) || !(isBlock(previousSibling) || isBlock(nextSibling)));
  const styled = isTyped ? parentElement?.closest<HTMLElement>("[style*='white-space']") : null;
  const keepsLines = /^(preserve|break)/.test(styled?.style.getPropertyValue("white-space-collapse") ?? "");
  return keepsLines ? data.split("\n").map(collapse).join("\n") : collapse(data);
}

/** Some code editors copy code with this style instead of an element for code. */
const isCode = (element: Element) => (element as HTMLElement).style.whiteSpace === "pre";

/** Trims in linear time, however long the whitespace is. */
function trimBlanks(text: string): string {
  let [start, end] = [0, text.length];
  while (text[start] === " ") start++;
  while (end > start && text[end - 1] === " ") end--;
  return text.slice(start, end);
}

/** Text as a page shows it, without extra whitespace */
function tidy(text: string): string {
  const lines = text.replace(/ +/g, " ").split("\n").map(trimBlanks);
  return lines.join("\n").replace(/\n{3,}/g, "\n\n");
}

function assertDepth(depth: number): void {
  if (depth > MAX_DEPTH) throw new Error("The HTML is nested too deeply.");
}

/** The text with its whitespace unchanged */
function inlineText(node: Node): string {
  if (isText(node)) return node.data;
  if (!isElement(node)) return "";
  if (node.localName === "br") return "\n";
  if (node.localName === "img") return node.getAttribute("alt") ?? "";
  if (node.localName === "input" || isSkipped(node)) return "";
  return childrenText(node);
}

function childrenText(element: Element): string {
  return Array.from(element.childNodes, (child) => inlineText(child) + (isBlock(child) ? "\n" : "")).join("");
}

/** The text of an element, with line breaks where it shows them. A final line break only keeps the last line open. */
export function elementPlainText(element: Element): string {
  const text = childrenText(element);
  const last = element.lastChild;
  const isClosed = isBlock(last) || (isElement(last) && last.localName === "br");
  return isClosed && text.endsWith("\n") ? text.slice(0, -1) : text;
}

/** The text of an element, with each of its blocks on a line of its own */
function blockText(element: Element): string {
  const lines = [""];
  let isBreakDue = false;
  const add = (text: string) => {
    if (isBreakDue && !text.trim()) return;
    if (isBreakDue && trimBlanks(lines.at(-1)!)) lines.push("");
    isBreakDue = false;
    lines[lines.length - 1] += text;
  };
  const walk = (parent: Element, depth: number) => {
    assertDepth(depth);
    for (const child of parent.childNodes) {
      if (isText(child)) add(shownText(child));
      if (!isElement(child) || isSkipped(child) || child.localName === "input") continue;
      if (child.localName === "br") {
        lines.push("");
        isBreakDue = false;
      } else if (child.localName === "img") add(collapse(child.getAttribute("alt") ?? ""));
      else {
        isBreakDue ||= isBlock(child);
        walk(child, depth + 1);
        isBreakDue ||= isBlock(child);
      }
    }
  };
  walk(element, 0);
  return tidy(lines.join("\n"));
}

const MARK = /^dovenix-bookmark:v1:([\w-]{48})$/;

function referenceIn(element: Element): string | undefined {
  const last = element.lastChild;
  return last?.nodeType === Node.COMMENT_NODE ? MARK.exec((last as Comment).data)?.[1] : undefined;
}

/** Reads a paragraph that is a bookmark card, or was one when it was copied without the account's key. */
function readCard(element: Element, inFragment: boolean): ClipboardBlock | undefined {
  const reference = referenceIn(element);
  const { firstElementChild: first, lastElementChild: last } = element;
  const isLink = first !== null && first === last && first.localName === "a" && first.hasAttribute("href");
  if (isLink && (reference || inFragment)) {
    const title = elementPlainText(first);
    const url = first.getAttribute("href")!;
    const text = bookmarkLink(title, url);
    return reference ? { type: "clipboard-bookmark", reference, title, url, text } : { type: "paragraph", text };
  }
  if (!reference) return;
  const title = elementPlainText(first ?? element);
  const text = blockText(element);
  return { type: "clipboard-bookmark", reference, title, ...(last && { url: elementPlainText(last) }), text };
}

/** Word processors put a nested list after the item that it belongs to, not into it. */
function listItems(list: Element): Element[] {
  return Array.from(list.children).flatMap((child) => (child.localName === "li" ? [child] : listItems(child)));
}

function readList(list: Element, inFragment: boolean): DocumentBlock | undefined {
  const items = listItems(list).map((item): DocumentBlockItem => {
    const checked = item.matches(CHECKED) || item.querySelector(CHECKED) !== null;
    return { text: inFragment ? childrenText(item) : blockText(item), checked };
  });
  if (!items.length) return;
  const isChecklist = list.querySelector(CHECKBOX) !== null;
  return { type: "list", style: isChecklist ? "checklist" : list.localName === "ol" ? "numbered" : "bullet", items };
}

/**
 * One word processor writes lists as paragraphs that start with a bullet or a number. This converts them into lists,
 * still within the template.
 */
function makeLists(content: DocumentFragment): void {
  for (const sign of content.querySelectorAll("p [style*='mso-list:Ignore' i]")) {
    const paragraph = sign.closest("p");
    if (!paragraph) continue;
    const name = /\w[.)]/.test(sign.textContent ?? "") ? "ol" : "ul";
    const before = paragraph.previousElementSibling;
    const list = before?.localName === name ? before : content.ownerDocument.createElement(name);
    const item = content.ownerDocument.createElement("li");
    sign.remove();
    item.append(...paragraph.childNodes);
    list.append(item);
    if (list === before) paragraph.remove();
    else paragraph.replaceWith(list);
  }
}

/** The blocks of a piece of HTML. `clipboard` also reads the marks of our own editor. */
export function htmlToDocumentBlocks(html: string, document: Document, clipboard = false): ClipboardBlock[] {
  if (html.length > MAX_HTML) throw new Error("Clipboard HTML exceeds the experimental 4 MiB limit.");
  const template = document.createElement("template");
  template.innerHTML = html;
  // Safari copies spaces beside links and bold text as non-breaking ones.
  for (const space of template.content.querySelectorAll(".Apple-converted-space")) {
    space.replaceWith(space.textContent.replaceAll("\u00A0", " "));
  }
  makeLists(template.content);
  const blocks: ClipboardBlock[] = [];
  let line = "";

  const append = (block: ClipboardBlock) => {
    if (block.type === "paragraph" && !block.text.trim()) {
      const last = blocks.at(-1);
      if (last?.type !== "paragraph" || last.text) blocks.push({ type: "paragraph", text: "" });
    } else blocks.push(block);
  };
  const flush = () => {
    const text = tidy(line);
    line = "";
    if (text) append({ type: "paragraph", text });
  };

  const read = (element: Element, depth: number, inFragment: boolean) => {
    const name = element.localName;
    if (clipboard && name === "section" && element.getAttribute("data-dovenix-fragment") === "1") {
      flush();
      walk(element, depth + 1, true);
      flush();
      return;
    }
    // Part of a heading, copied from our own editor, isn't a heading.
    if (clipboard && element.hasAttribute("data-field")) {
      walk(element, depth + 1, false);
      return;
    }
    const card = clipboard && name === "p" ? readCard(element, inFragment) : undefined;
    const textOf = () => (inFragment ? childrenText(element) : blockText(element));
    if (card) {
      flush();
      append(card);
    } else if (name === "ul" || name === "ol") {
      flush();
      const list = readList(element, inFragment);
      if (list) blocks.push(list);
      else walk(element, depth + 1, false);
      flush();
    } else if (name === "blockquote" || HEADINGS.includes(name)) {
      flush();
      const type = name === "blockquote" ? "quote" : name < "h3" ? "heading" : "subheading";
      blocks.push({ type, text: textOf() });
    } else if (inFragment && name === "p") {
      flush();
      blocks.push({ type: "paragraph", text: childrenText(element) });
    } else if (name === "pre" || (name === "div" && isCode(element))) {
      flush();
      append({ type: "paragraph", text: elementPlainText(element) });
    } else if (CONTAINERS.has(name)) {
      flush();
      const count = blocks.length;
      walk(element, depth + 1, false);
      flush();
      if (name === "p" && blocks.length === count) append({ type: "paragraph", text: "" });
    } else if (name === "br") line += "\n";
    else if (name === "img") line += collapse(element.getAttribute("alt") ?? "");
    else if (name !== "input") walk(element, depth + 1, false);
  };
  const walk = (parent: ParentNode, depth: number, inFragment: boolean) => {
    assertDepth(depth);
    for (const child of parent.childNodes) {
      if (isText(child)) line += shownText(child);
      else if (isElement(child) && !isSkipped(child)) read(child, depth, inFragment);
    }
  };
  walk(template.content, 0, false);
  flush();
  return blocks;
}
