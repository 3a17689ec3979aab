/**
 * The words in which a procedure's line names its fields. What pages may post and what the server's handler gets both
 * follow from them. The table is part of every page, so it only names: `local-server/call/fields.ts` does the reading,
 * and refuses what isn't as it is said here.
 */
import type { Flag } from "./answer.ts";
import type { ConvertedItem } from "./converted-item.ts";
import type { ImportedBookmarkItem } from "./imported-item.ts";

/** Numbers may come back from a form as text. */
export type Num = number | string;

/**
 * The number of the last event that the page has applied. The engine's `get` may be posted as it is: it is asked when the
 * request is sent.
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
  /** The longest text, the most entries, or the highest number. */
  readonly most?: number;
  /** The only texts that are taken. */
  readonly words?: readonly string[];
  /** Never set; it exists for the compiler. */
  readonly types?: { readonly posted: Posted; readonly read: Read };
}

/** The fields of one procedure by their names. */
export type Fields = { readonly [name: string]: Field };

/** A field that may be missing. */
export function optional<Declared extends Field>(field: Declared): Declared & { readonly optional: true } {
  return { ...field, optional: true };
}

/** The id of an item that there is. */
export const item: Field<Num, number> = { kind: "item" };
/** The id of an item, or 0 for none. */
export const itemOrNone: Field<Num, number> = { kind: "itemOrNone" };
/** Ids of items, with "," between them. Some may have gone. */
export const items: Field<Num, number[]> = { kind: "items" };
/** The id of a folder that takes something in; 0 is the root, -1 the quick bar. */
export const folder: Field<Num, number> = { kind: "folder" };
/** A place among siblings, counted from 1; beyond the end is the end. */
export const place: Field<Num, number> = { kind: "place" };
/** New places of items: "1:512,2:77" puts 512 first and 77 second. */
export const orders: Field<string, { id: number; order: number }[]> = { kind: "orders" };

/** A link whose page is asked about. Site data belong to one of the addresses that it has had; 0 is any. */
export interface LinkToRead {
  stack_id: number;
  web_data_id: number;
}
/** JSON: links to read, at most 50, as records with these ids or as the items' ids alone. */
export const links: Field<string, LinkToRead[]> = { kind: "links", most: 50 };

type YesOrNo = Flag | boolean | "1" | "0" | 1 | 0;
/** Yes or no. */
export const flag: Field<YesOrNo, boolean> = { kind: "flag" };
/** A switch that is stored as 1 or 0. */
export const onOff: Field<Num, 0 | 1> = { kind: "onOff" };
/** A whole number from 0 on. */
export const whole: Field<Num, number> = { kind: "whole" };
/** A whole number from 0 to this one. */
export function wholeUpTo(most: number): Field<Num, number> {
  return { kind: "whole", most };
}
/** A time, posted as ISO 8601 text in UTC and read in milliseconds since 1970. */
export const moment: Field<string, number> = { kind: "moment" };
/** "#" and six hexadecimal digits. */
export const color: Field<string, string> = { kind: "color" };
/** The code of a language that Dovenix speaks. */
export const language: Field<Num, string> = { kind: "language" };
/** Whoever posts none gets no events. */
export const cursor: Field<Cursor, number | undefined> = { kind: "cursor" };
export const json: Field<string, unknown> = { kind: "json" };
/** JSON: a list of `ConvertedItem`. */
export const converted: Field<string, ConvertedItem[]> = { kind: "converted" };
/** JSON: a list of `ImportedBookmarkItem`, at most 100. */
export const imported: Field<string, ImportedBookmarkItem[]> = { kind: "imported", most: 100 };
/** JSON: a list of whole numbers from 0 on, at most 1,000. */
export const wholes: Field<string, number[]> = { kind: "wholes", most: 1000 };
/** A text that is URI-encoded twice, on top of the form's own encoding. */
export const encoded: Field<string, string> = { kind: "encoded" };
/** JSON: texts of which none is empty, at most 100. */
export const names: Field<string, string[]> = { kind: "names", most: 100 };
/** The file of a multipart form, which travels beside the posted fields. */
export const file: Field<never, Uint8Array<ArrayBuffer>> = { kind: "file" };

/** A text of at most so many characters. One that is missing counts as empty. */
export function text(most = 65_535): Field<string, string> {
  return { kind: "text", most };
}

/** One of these words. */
export function oneOf<const Word extends string>(words: readonly Word[]): Field<Word, Word> {
  return { kind: "word", words };
}

/** Some of these words, with "," between them. */
export function someOf<const Word extends string>(words: readonly Word[]): Field<string, Word[]> {
  return { kind: "words", words };
}

type PostedOf<Declared> = Declared extends Field<infer Posted> ? Posted : never;
type ReadOf<Declared> = Declared extends Field<unknown, infer Read> ? Read : never;
type IsFile<Declared> = [PostedOf<Declared>] extends [never] ? true : false;
type Members<Declared> = { [Name in keyof Declared]: Declared[Name] };

/** What pages post for declared fields. */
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

/** What a handler gets of declared fields. */
export type ReadFields<Declared extends Fields> = {
  readonly [Name in keyof Declared]:
    | ReadOf<Declared[Name]>
    | (Declared[Name] extends { optional: true } ? undefined : never);
};
/** The value of a single field. */
export type ValueOf<Declared extends Field> = ReadOf<Declared>;
