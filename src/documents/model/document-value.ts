/**
 * What a text document is: a title and sections in order. Its store, editor, cards and clipboard all speak of it in these types.
 * Sections are replaced, never changed: what an edit leaves alone stays the same object, and comparing two values costs something
 * only where they differ.
 */
import type { documentListStyles, documentSectionTypes } from "../../../shared/protocol/index.ts";

export type DocumentTextType = Exclude<(typeof documentSectionTypes)[number], "list">;
export type DocumentListStyle = (typeof documentListStyles)[number];

export interface DocumentTextSection {
  readonly id: string;
  readonly type: DocumentTextType;
  readonly text: string;
}

export interface DocumentListItem {
  readonly id: string;
  readonly text: string;
  /** Kept for every style, shown in checklists. */
  readonly checked: boolean;
}

export interface DocumentListSection {
  readonly id: string;
  readonly type: "list";
  readonly style: DocumentListStyle;
  readonly items: readonly DocumentListItem[];
}

/** A card; title and address are those of the bookmark when the card was made. */
export interface DocumentBookmarkSection {
  readonly id: string;
  readonly type: "bookmark";
  readonly bookmarkId: number;
  readonly title: string;
  readonly url: string;
}

/** Fields always stand in the order of their type, since sections are compared by their JSON text. */
export type DocumentSection = DocumentTextSection | DocumentListSection | DocumentBookmarkSection;
export type DocumentSectionType = DocumentSection["type"];

export interface DocumentValue {
  title: string;
  sections: readonly DocumentSection[];
}

const ID_LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";

/** A fresh id for a section, an item or a row. Short, since a stored row repeats it for each item. */
export function newDocumentId(): string {
  return Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => ID_LETTERS[byte % 64]).join("");
}

/** A value of one's own; the sections are shared, because nobody changes them. */
export function cloneDocumentValue(value: DocumentValue): DocumentValue {
  return { title: value.title, sections: [...value.sections] };
}

/** Whether two sections, or two items, say the same. */
export function sameEntry(a: { readonly id: string } | undefined, b: { readonly id: string } | undefined): boolean {
  return a === b || (a !== undefined && b !== undefined && JSON.stringify(a) === JSON.stringify(b));
}

/** Whether two documents say the same. */
export function sameDocumentValue(a: DocumentValue, b: DocumentValue): boolean {
  return (
    a.title === b.title &&
    a.sections.length === b.sections.length &&
    a.sections.every((section, index) => sameEntry(section, b.sections[index]))
  );
}
