/** Converts documents to plain text for other programs, and pasted text to documents. */
import type { DocumentBlock, DocumentBlockItem, DocumentListStyle } from "../model/index.ts";
import {
  bookmarkLink,
  bookmarkReference,
  readDefinition,
  readMarkedLine,
  readReference,
} from "./bookmark-reference.ts";
import type { BookmarkClipboardBlock } from "./editor-types.ts";
import type { ClipboardBlock } from "./html-blocks.ts";

/** What can be converted to text: blocks, the document's title, and cards with their reference */
export type WritableBlock = DocumentBlock | BookmarkClipboardBlock | { readonly type: "title"; readonly text: string };

function itemMark(style: DocumentListStyle, checked: boolean, index: number): string {
  if (style === "numbered") return `${index + 1}. `;
  return style === "checklist" ? `- [${checked ? "x" : " "}] ` : "- ";
}

function blockToText(block: WritableBlock, references: boolean): string {
  switch (block.type) {
    case "title":
      return `# ${block.text}`;
    case "heading":
      return `## ${block.text}`;
    case "subheading":
      return `### ${block.text}`;
    case "quote":
      return `> ${block.text.replaceAll("\n", "\n> ")}`;
    case "list":
      return block.items
        .map(({ checked, text }, index) => itemMark(block.style, checked, index) + text.replaceAll("\n", "\n    "))
        .join("\n");
    case "bookmark": {
      const reference = "reference" in block ? block.reference : undefined;
      const isKnown = references && typeof reference === "string" && reference;
      return isKnown ? bookmarkReference(block.title, block.url, reference) : bookmarkLink(block.title, block.url);
    }
    default:
      return block.text;
  }
}

/** Converts blocks to text. With `references`, their own document can restore the cards. */
export function documentBlocksToText(blocks: readonly WritableBlock[], { references = false } = {}): string {
  return blocks.map((block) => blockToText(block, references)).join("\n\n");
}

const ITEM = /^(?:([-+*])|\d+[.)])[ \t]+(.*)$/s;
const RULE = /^(?:-{3,}|\*{3,}|_{3,})$/;
const FENCE = /^ {0,3}(`{3,}|~{3,})/;

interface ReadItem {
  readonly style: DocumentListStyle;
  readonly item: DocumentBlockItem;
}

function readItem(line: string): ReadItem | undefined {
  const match = ITEM.exec(line);
  if (!match || RULE.test(line.replace(/\s+/g, ""))) return;
  const [, bullet, rest = ""] = match;
  const check = /^\[([ xX])\][ \t]+(.*)$/s.exec(rest);
  if (check) return { style: "checklist", item: { text: check[2]!, checked: check[1] !== " " } };
  return { style: bullet ? "bullet" : "numbered", item: { text: rest, checked: false } };
}

function readHeading(line: string): DocumentBlock | undefined {
  const match = /^(#{1,3})[ \t]+(.*)$/s.exec(line);
  if (!match) return;
  let text = match[2]!.trimEnd();
  let end = text.length;
  while (text[end - 1] === "#") end--;
  // Remove closing marks of the heading, unless they belong to its last word.
  if (end < text.length && (!end || /[ \t]/.test(text[end - 1]!))) text = text.slice(0, end).trimEnd();
  return { type: match[1]!.length < 3 ? "heading" : "subheading", text };
}

/** The index of the line after the fenced block that starts here */
function endOfFence(lines: readonly string[], start: number, fence: string): number {
  const closing = new RegExp(`^ {0,3}${fence[0]}{${fence.length},}\\s*$`);
  let end = start + 1;
  while (end < lines.length && !closing.test(lines[end]!)) end++;
  return Math.min(end + 1, lines.length);
}

/** Converts text to blocks. With `references`, lines that contain one become cards. */
export function textToDocumentBlocks(text: string, references: boolean): ClipboardBlock[] {
  const lines = text.replace(/\r\n?/g, "\n").split("\n");
  const blocks: ClipboardBlock[] = [];
  const pending: { index: number; title: string; reference: string }[] = [];
  const definitions = new Map<string, string>();
  let buffer: string[] = [];
  /** The items of the last block, if it is a list */
  let items: DocumentBlockItem[] = [];
  let lastItemLine = -1;

  const flush = () => {
    if (buffer.length) blocks.push({ type: "paragraph", text: buffer.join("\n") });
    buffer = [];
  };
  const push = (block: ClipboardBlock) => {
    flush();
    blocks.push(block);
  };
  const readCard = (line: string): boolean => {
    const definition = line.startsWith("[") ? readDefinition(line) : undefined;
    const named = line.startsWith("[") ? readReference(line) : undefined;
    const marked = readMarkedLine(line);
    if (definition) {
      flush();
      if (!definitions.has(definition.reference)) definitions.set(definition.reference, definition.url);
    } else if (named) {
      push({ type: "paragraph", text: line });
      pending.push({ index: blocks.length - 1, ...named });
    } else if (marked) {
      const tab = marked.text.indexOf("\t");
      const [title, url] = [marked.text.slice(0, Math.max(tab, 0)), marked.text.slice(tab + 1)];
      push({ type: "clipboard-bookmark", reference: marked.reference, title, url, text: marked.text });
    }
    return Boolean(definition || named || marked);
  };

  for (let index = 0; index < lines.length; index++) {
    const line = lines[index]!;
    if (references && readCard(line)) continue;
    const fence = FENCE.exec(line)?.[1];
    const heading = readHeading(line);
    const read = readItem(line);
    const last = blocks.at(-1);
    if (!line.trim()) flush();
    else if (fence) {
      const end = endOfFence(lines, index, fence);
      push({ type: "paragraph", text: lines.slice(index, end).join("\n") });
      index = end - 1;
    } else if (heading) push(heading);
    else if (line.startsWith(">")) {
      let end = index + 1;
      while (lines[end]?.startsWith(">")) end++;
      const quoted = lines.slice(index, end).map((part) => part.replace(/^>[ \t]?/, ""));
      push({ type: "quote", text: quoted.join("\n") });
      index = end - 1;
    } else if (read) {
      const isNext = lastItemLine >= 0 && lastItemLine === index - 1;
      if (isNext && !buffer.length && last?.type === "list" && last.style === read.style) items.push(read.item);
      else {
        items = [read.item];
        push({ type: "list", style: read.style, items });
      }
      lastItemLine = index;
    } else if (/^ {4}\S/.test(line) && !buffer.length && last?.type === "list") {
      const item = items.at(-1)!;
      items[items.length - 1] = { ...item, text: `${item.text}\n${line.slice(4)}` };
    } else buffer.push(line);
  }
  flush();

  for (const { index, reference, title } of pending) {
    const url = definitions.get(reference);
    if (url !== undefined) {
      blocks[index] = { type: "clipboard-bookmark", reference, title, url, text: bookmarkLink(title, url) };
    }
  }
  return blocks.length ? blocks : [{ type: "paragraph", text: "" }];
}
