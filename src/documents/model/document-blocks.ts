/**
 * Documents without ids, as in drafts, on the clipboard and in older documents, and the validation of all external data
 */
import { documentListStyles, documentSectionTypes, MAX_DOCUMENT_ENTRIES } from "../../../shared/protocol/index.ts";
import {
  type DocumentBookmarkSection,
  type DocumentListItem,
  type DocumentListSection,
  type DocumentListStyle,
  type DocumentSection,
  type DocumentTextSection,
  type DocumentTextType,
  type DocumentValue,
  newDocumentId,
} from "./document-value.ts";

export type DocumentBlockItem = Omit<DocumentListItem, "id">;
export type DocumentTextBlock = Omit<DocumentTextSection, "id">;
export type DocumentListBlock = Omit<DocumentListSection, "id" | "items"> & {
  readonly items: readonly DocumentBlockItem[];
};
export type DocumentBookmarkBlock = Omit<DocumentBookmarkSection, "id">;
export type DocumentBlock = DocumentTextBlock | DocumentListBlock | DocumentBookmarkBlock;

export interface DocumentBlocks {
  readonly version: 1;
  readonly blocks: readonly DocumentBlock[];
}

type Fields = Readonly<Record<string, unknown>>;

/** The content of a new document: one empty paragraph */
export function defaultDocumentBlocks(): DocumentBlocks {
  return { version: 1, blocks: [{ type: "paragraph", text: "" }] };
}

function fieldsOf(input: unknown): Fields {
  return typeof input === "object" && input !== null ? (input as Fields) : {};
}

function isEntryList(input: unknown): input is readonly unknown[] {
  return Array.isArray(input) && input.length >= 1 && input.length <= MAX_DOCUMENT_ENTRIES;
}

function validateItem(input: unknown): DocumentBlockItem {
  const { checked, text } = fieldsOf(input);
  if (typeof text !== "string" || typeof checked !== "boolean") throw new Error("Invalid document list item.");
  return { text, checked };
}

function validateBlock(input: unknown): DocumentBlock {
  const { bookmarkId, items, style, text, title, type, url } = fieldsOf(input);
  if (type === "bookmark") {
    const isId = typeof bookmarkId === "number" && Number.isInteger(bookmarkId) && bookmarkId > 0;
    if (!isId || typeof title !== "string" || typeof url !== "string" || !url) {
      throw new Error("Invalid document bookmark.");
    }
    return { type, bookmarkId, title, url };
  }
  if (type === "list") {
    if (!documentListStyles.includes(style as DocumentListStyle) || !isEntryList(items)) {
      throw new Error("Invalid document list.");
    }
    return { type, style: style as DocumentListStyle, items: items.map(validateItem) };
  }
  if (!documentSectionTypes.includes(type as DocumentTextType) || typeof text !== "string") {
    throw new Error("Invalid document text.");
  }
  return { type: type as DocumentTextType, text };
}

/** Validates blocks from a record or its JSON text, and removes unknown fields. Throws if they aren't a document. */
export function validateDocumentBlocks(input: unknown): DocumentBlocks {
  const { blocks, version } = fieldsOf(typeof input === "string" ? JSON.parse(input) : input);
  if (version !== 1 || !isEntryList(blocks)) throw new Error("Invalid document.");
  return { version, blocks: blocks.map(validateBlock) };
}

function withIds(block: DocumentBlock, id: string, itemId: (index: number) => string): DocumentSection {
  if (block.type === "list") {
    const items = block.items.map(({ checked, text }, index) => ({ id: itemId(index), text, checked }));
    return { id, type: block.type, style: block.style, items };
  }
  if (block.type === "bookmark") {
    return { id, type: block.type, bookmarkId: block.bookmarkId, title: block.title, url: block.url };
  }
  return { id, type: block.type, text: block.text };
}

/** Validated sections. They are immutable, so they needn't be checked again after every change. */
const passed = new WeakSet<DocumentSection>();

function normalizeSection(section: DocumentSection): DocumentSection {
  if (passed.has(section)) return section;
  const items = section.type === "list" ? section.items : [];
  const normalized = withIds(validateBlock(section), section.id, (index) => items[index]!.id);
  passed.add(normalized);
  return normalized;
}

/** The value with all sections validated and their fields sorted. Throws if it isn't a document. */
export function normalizeDocumentValue(value: DocumentValue): DocumentValue {
  if (!isEntryList(value.sections)) throw new Error("Invalid document.");
  return { title: value.title, sections: value.sections.map(normalizeSection) };
}

/** A document without its ids */
export function documentToBlocks(value: DocumentValue): { title: string; body: DocumentBlocks } {
  return { title: value.title, body: validateDocumentBlocks({ version: 1, blocks: value.sections }) };
}

/**
 * Creates ids from positions, for documents that were stored without any. Every window assigns the same ids, so their
 * changes can be merged.
 */
export function countedDocumentIds(): () => string {
  let count = 0;
  return () => `${++count}`;
}

/** Creates sections from blocks. Existing ids are kept. */
export function withSectionIds(
  blocks: readonly (DocumentBlock | DocumentSection)[],
  newId: () => string = newDocumentId,
): DocumentSection[] {
  const idOf = (entry: object | undefined) => (entry as { id?: string } | undefined)?.id || newId();
  return blocks.map((block) =>
    withIds(block, idOf(block), (index) => idOf(block.type === "list" ? block.items[index] : undefined)),
  );
}

function cutText(text: string, length: number): string {
  if (length >= text.length) return text;
  const splitsPair = /^[\uD800-\uDBFF][\uDC00-\uDFFF]$/.test(text.slice(length - 1, length + 1));
  return text.slice(0, splitsPair ? length - 1 : length);
}

function weightOf(block: DocumentBlock): number {
  if (block.type === "bookmark") return 1;
  if (block.type === "list") return block.items.reduce((sum, { text }) => sum + 1 + text.length, 1);
  return 1 + block.text.length;
}

function truncate(blocks: readonly DocumentBlock[], budget: number): DocumentBlock[] {
  let left = budget;
  const take = (text: string): string => {
    const taken = cutText(text, left);
    left -= Math.min(text.length, left);
    return taken;
  };
  const result: DocumentBlock[] = [];
  for (const block of blocks) {
    if (left <= 0) break;
    left--;
    if (block.type === "bookmark") result.push(block);
    else if (block.type === "list") {
      const items: DocumentBlockItem[] = [];
      for (const item of block.items) {
        if (left <= 0) break;
        left--;
        items.push({ ...item, text: take(item.text) });
      }
      if (items.length) result.push({ ...block, items });
    } else result.push({ ...block, text: take(block.text) });
  }
  return result;
}

function firstText(block: DocumentBlock | undefined): string {
  if (block?.type === "list") return block.items[0]?.text ?? "";
  return block && "text" in block ? block.text : "";
}

/**
 * Calls `accept` with as many of the blocks as it accepts, and returns its result; undefined if it accepts none. Uses a
 * binary search.
 */
export function fitDocumentBlocks<T>(
  blocks: readonly DocumentBlock[],
  accept: (blocks: readonly DocumentBlock[]) => T | null | undefined,
): T | undefined {
  const whole = accept(blocks);
  if (whole) return whole;
  let best: T | undefined;
  let low = 0;
  let high = blocks.reduce((sum, block) => sum + weightOf(block), 0);
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    const candidate = truncate(blocks, middle);
    const isEmpty = !candidate.length || (firstText(blocks[0]) !== "" && firstText(candidate[0]) === "");
    const result = isEmpty ? undefined : accept(candidate);
    if (result) best = result;
    if (result || isEmpty) low = middle;
    else high = middle - 1;
  }
  return best;
}
