/**
 * The types of procedure fields. They determine both what pages may post and what the server's handler receives. This
 * file is part of every page, so it only declares the types; `local-server/call/fields.ts` reads the values and rejects
 * invalid ones.
 */
import type { Flag } from "./answer.ts";
import type { ConvertedItem } from "./converted-item.ts";
import type { ImportedBookmarkItem } from "./imported-item.ts";

/** Forms may contain numbers as text. */
export type Num = number | string;

/**
 * The number of the last event that the page has applied. It can also be a function, such as the sync engine's `get`,
 * which is called when the request is sent.
 */
export type Cursor = Num | (() => Num | undefined);

export type FieldKind =
  | "color"
  | "cursor"
  | "converted"
  | "encoded"
  | "file"
  | "flag"
  | "folder"
  | "imported"
  | "item"
  | "itemOrNone"
  | "items"
  | "json"
  | "language"
  | "links"
  | "moment"
  | "names"
  | "onOff"
  | "orders"
  | "place"
  | "text"
  | "whole"
  | "wholes"
  | "word"
  | "words";

export interface Field<Posted = unknown, Read = unknown> {
  readonly kind: FieldKind;
  readonly optional?: boolean;
  /** The maximum length of a text, number of entries, or value of a number */
  readonly most?: number;
  /** The allowed texts */
  readonly words?: readonly string[];
  /** Never set; only for type checking */
  readonly types?: { readonly posted: Posted; readonly read: Read };
}

/** The fields of a procedure by name */
export type Fields = { readonly [name: string]: Field };

/** Makes a field optional. */
export function optional<Declared extends Field>(field: Declared): Declared & { readonly optional: true } {
  return { ...field, optional: true };
}

/** The id of an existing item */
export const item: Field<Num, number> = { kind: "item" };
/** The id of an item, or 0 for none */
export const itemOrNone: Field<Num, number> = { kind: "itemOrNone" };
/** Ids of items, separated by commas. Some may have been deleted. */
export const items: Field<Num, number[]> = { kind: "items" };
/** The id of a destination folder; 0 is the root, -1 the quick bar */
export const folder: Field<Num, number> = { kind: "folder" };
/** A 1-based place among siblings. Greater values mean the end. */
export const place: Field<Num, number> = { kind: "place" };
/** New places of items: "1:512,2:77" puts 512 first and 77 second */
export const orders: Field<string, { id: number; order: number }[]> = { kind: "orders" };

/**
 * A link whose web page should be read. Site data belongs to one of the addresses that the link has had; 0 stands for
 * any.
 */
export interface LinkToRead {
  stack_id: number;
  web_data_id: number;
}
/** A JSON list of at most 50 links to read, as objects with these ids or as item ids */
export const links: Field<string, LinkToRead[]> = { kind: "links", most: 50 };

type YesOrNo = Flag | boolean | "1" | "0" | 1 | 0;
/** Yes or no */
export const flag: Field<YesOrNo, boolean> = { kind: "flag" };
/** A switch that is stored as 1 or 0 */
export const onOff: Field<Num, 0 | 1> = { kind: "onOff" };
/** A non-negative integer */
export const whole: Field<Num, number> = { kind: "whole" };
/** A non-negative integer up to this value */
export function integerUpTo(most: number): Field<Num, number> {
  return { kind: "whole", most };
}
/** A time, posted as ISO 8601 text in UTC and read as Unix time in milliseconds */
export const moment: Field<string, number> = { kind: "moment" };
/** "#" and six hexadecimal digits */
export const color: Field<string, string> = { kind: "color" };
/** The code of a supported language */
export const language: Field<Num, string> = { kind: "language" };
/** Requests without a cursor receive no events. */
export const cursor: Field<Cursor, number | undefined> = { kind: "cursor" };
export const json: Field<string, unknown> = { kind: "json" };
/** A JSON list of `ConvertedItem` */
export const converted: Field<string, ConvertedItem[]> = { kind: "converted" };
/** A JSON list of at most 100 `ImportedBookmarkItem` */
export const imported: Field<string, ImportedBookmarkItem[]> = { kind: "imported", most: 100 };
/** A JSON list of at most 1,000 non-negative integers */
export const integers: Field<string, number[]> = { kind: "wholes", most: 1000 };
/** A text that is URI-encoded twice, in addition to the form encoding */
export const encoded: Field<string, string> = { kind: "encoded" };
/** A JSON list of at most 100 non-empty texts */
export const names: Field<string, string[]> = { kind: "names", most: 100 };
/** The file of a multipart form, which is sent next to the other fields */
export const file: Field<never, Uint8Array<ArrayBuffer>> = { kind: "file" };

/** A text with a maximum length. If it is missing, it is "". */
export function text(most = 65_535): Field<string, string> {
  return { kind: "text", most };
}

/** One of these words */
export function oneOf<const Word extends string>(words: readonly Word[]): Field<Word, Word> {
  return { kind: "word", words };
}

/** Several of these words, separated by commas */
export function someOf<const Word extends string>(words: readonly Word[]): Field<string, Word[]> {
  return { kind: "words", words };
}

type PostedOf<Declared> = Declared extends Field<infer Posted> ? Posted : never;
type ReadOf<Declared> = Declared extends Field<unknown, infer Read> ? Read : never;
type IsFile<Declared> = [PostedOf<Declared>] extends [never] ? true : false;
type Members<Declared> = { [Name in keyof Declared]: Declared[Name] };

/** The type of what pages post for these fields */
export type PostedFields<Declared extends Fields> = Members<
  {
    [Name in keyof Declared as Declared[Name] extends { optional: true }
      ? never
      : IsFile<Declared[Name]> extends true
        ? never
        : Name]: PostedOf<Declared[Name]>;
  } & {
    [Name in keyof Declared as Declared[Name] extends { optional: true } ? Name : never]?: PostedOf<Declared[Name]>;
  }
>;

/** The type of what a handler receives for these fields */
export type ReadFields<Declared extends Fields> = {
  readonly [Name in keyof Declared]:
    | ReadOf<Declared[Name]>
    | (Declared[Name] extends { optional: true } ? undefined : never);
};
/** The type of a single field's value */
export type ValueOf<Declared extends Field> = ReadOf<Declared>;
