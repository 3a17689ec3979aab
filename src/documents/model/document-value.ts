/**
 * The content of a text document: a title and a list of sections. Store, editor, cards and clipboard all use these
 * types. Sections are immutable: an edit only replaces those it changes, so comparing two values is cheap.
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
  /** Stored for every style, but only shown in checklists */
  readonly checked: boolean;
}

export interface DocumentListSection {
  readonly id: string;
  readonly type: "list";
  readonly style: DocumentListStyle;
  readonly items: readonly DocumentListItem[];
}

/** A card, with the title and address of the bookmark when the card was created */
export interface DocumentBookmarkSection {
  readonly id: string;
  readonly type: "bookmark";
  readonly bookmarkId: number;
  readonly title: string;
  readonly url: string;
}

/** Fields must be in the order of their type, because sections are compared by their JSON. */
export type DocumentSection = DocumentTextSection | DocumentListSection | DocumentBookmarkSection;
export type DocumentSectionType = DocumentSection["type"];

export interface DocumentValue {
  title: string;
  sections: readonly DocumentSection[];
}

const ID_LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";

/** A new id for a section, item or row. Short, because a stored row repeats it for each item. */
export function newDocumentId(): string {
  return Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => ID_LETTERS[byte % 64]).join("");
}

/** A copy of the value. The sections are shared, because they are immutable. */
export function cloneDocumentValue(value: DocumentValue): DocumentValue {
  return { title: value.title, sections: [...value.sections] };
}

/** Whether two sections or items have the same content */
export function sameEntry(a: { readonly id: string } | undefined, b: { readonly id: string } | undefined): boolean {
  return a === b || (a !== undefined && b !== undefined && JSON.stringify(a) === JSON.stringify(b));
}

/** Whether two documents have the same content */
export function sameDocumentValue(a: DocumentValue, b: DocumentValue): boolean {
  return (
    a.title === b.title &&
    a.sections.length === b.sections.length &&
    a.sections.every((section, index) => sameEntry(section, b.sections[index]))
  );
}
