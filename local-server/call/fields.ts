/**
 * Reads the fields of a request as declared in the protocol's tables. Invalid requests are refused before a handler
 * sees them.
 */
import { QUICK_BAR_ID, type StackKind } from "../../shared/bookmarks/index.ts";
import { normalizeLanguageCode } from "../../shared/language/index.ts";
import {
  type ConvertedItem,
  EDITABLE_FIELDS,
  type EditableField,
  type Field,
  type FieldKind,
  type Fields,
  type ImportedBookmarkItem,
  type LinkToRead,
} from "../../shared/protocol/index.ts";
import { malformed, tooLong } from "./refusal.ts";

/** The data of a request as it arrived */
export interface Post {
  /** The texts by field name */
  readonly fields: Readonly<Record<string, string>>;
  /** The file of a multipart form */
  readonly file: File | undefined;
}

/** The items that the fields of a request refer to */
export interface ReferencedItems {
  /** Ids of items that must exist */
  readonly single: number[];
  /** Ids of items, some of which may have been deleted */
  readonly several: number[];
  /** Ids of folders to which something is added */
  readonly folders: number[];
}

/** An integer field, 0 or more */
function wholeNumber(text: string | undefined): number {
  if (!/^\d{1,15}$/.test(text ?? "")) throw malformed();
  return Number(text);
}

/**
 * The maximum number of values in a JSON field. 30 MB of brackets would take ten seconds to parse, during which no
 * other request is served.
 */
const MAX_PARTS = 500_000;

/** Counts the commas and brackets outside texts. Inside texts they cost nothing, and a pasted table contains many. */
function hasTooManyParts(json: string): boolean {
  let parts = 0;
  let isText = false;
  for (let at = 0; at < json.length; at++) {
    const sign = json[at]!;
    if (sign === '"') isText = !isText;
    else if (isText && sign === "\\") at++;
    else if (!isText && ",[{".includes(sign) && ++parts === MAX_PARTS) return true;
  }
  return false;
}

function jsonValue(text: string): unknown {
  if (hasTooManyParts(text)) throw malformed();
  try {
    return JSON.parse(text);
  } catch {
    throw malformed();
  }
}

function list(text: string, most: number): unknown[] {
  const value = jsonValue(text);
  if (!Array.isArray(value) || value.length > most) throw malformed();
  return value;
}

/** How many items a request may refer to */
const MAX_ITEMS = 100_000;

function parts(text: string): string[] {
  const found = text.split(",", MAX_ITEMS + 1);
  if (found.length > MAX_ITEMS) throw malformed();
  return found;
}

function decodeTwice(value: string): string {
  try {
    return decodeURIComponent(decodeURIComponent(value));
  } catch {
    throw malformed();
  }
}

/** No event can follow this one. */
const UNREADABLE_CURSOR = -1;

/** The number of the last event that the page has seen; undefined if it doesn't want events. */
export function readCursor(text: string): number | undefined {
  if (!text) return undefined;
  return /^\d{1,15}$/.test(text) ? Number(text) : UNREADABLE_CURSOR;
}

/** A JSON array of links to read */
export function readLinks(text: string, { most = 50 }: Pick<Field, "most"> = {}): LinkToRead[] {
  return list(text, most).map((entry) => {
    const { stack_id = entry, web_data_id = 0 } = (entry ?? {}) as Partial<Record<keyof LinkToRead, unknown>>;
    return { stack_id: wholeNumber(String(stack_id)), web_data_id: wholeNumber(String(web_data_id)) };
  });
}

/** Its texts are checked when they are stored. */
function convertedItem(entry: unknown): ConvertedItem {
  const { ete_index, icon, is_url, stack_id, ...more } = (entry ?? {}) as Record<keyof ConvertedItem, unknown>;
  const texts = EDITABLE_FIELDS.map((field) => [field, more[field] ?? ""] as const);
  if (!texts.every(([, text]) => typeof text === "string") || typeof (icon ?? "") !== "string") throw malformed();
  return {
    ...(Object.fromEntries(texts) as Record<EditableField, string>),
    stack_id: wholeNumber(String(stack_id)),
    is_url: wholeNumber(String(is_url)) as StackKind,
    ete_index: wholeNumber(String(ete_index)),
    icon: (icon ?? "") as string,
    text_content: more.text_content,
    ...(more.reminder_note !== undefined && { reminder_note: String(more.reminder_note) }),
  };
}

/** Its texts are checked when they are stored. */
function importedItem(entry: unknown): ImportedBookmarkItem {
  const { level, type, ...more } = (entry ?? {}) as Record<keyof ImportedBookmarkItem, unknown>;
  const { description = "", link = "", name = "", notes = "", tags = "" } = more;
  const texts = { name, link, description, tags, notes } as Record<"name" | "link" | "description", string>;
  if (!Object.values(texts).every((text) => typeof text === "string")) throw malformed();
  if (type !== "folder" && type !== "link") throw malformed();
  return { type, level: Math.max(wholeNumber(String(level)), 1), ...texts };
}

const FLAGS = new Map([
  ["true", true],
  ["1", true],
  ["false", false],
  ["0", false],
]);

function known<Value>(value: Value | undefined | ""): Value {
  if (value === undefined || value === "") throw malformed();
  return value;
}

/** Fields of these kinds are texts, and may be empty. */
const TEXTS: ReadonlySet<FieldKind> = new Set(["encoded", "text"]);
/** Fields of these kinds are empty if they are missing. */
const EMPTY: ReadonlySet<FieldKind> = new Set(["cursor", "text"]);

const readers: { readonly [Kind in Exclude<FieldKind, "file">]: (text: string, field: Field) => unknown } = {
  color(text) {
    if (!/^#[\da-f]{6}$/i.test(text)) throw malformed();
    return text.toLowerCase();
  },
  converted: (text) => list(text, Number.POSITIVE_INFINITY).map(convertedItem),
  cursor: readCursor,
  encoded: decodeTwice,
  flag: (text) => known(FLAGS.get(text)),
  imported: (text, { most = 0 }) => list(text, most).map(importedItem),
  folder: (text) => (text === String(QUICK_BAR_ID) ? QUICK_BAR_ID : wholeNumber(text)),
  item: wholeNumber,
  itemOrNone: wholeNumber,
  items: (text) => [...new Set(parts(text).map(wholeNumber))],
  json: jsonValue,
  language: (text) => known(normalizeLanguageCode(text)),
  links: readLinks,
  moment(text) {
    // Also accept the format in which the server writes it.
    const utc = text.replace(/^(\d{4}-\d\d-\d\d) (\d\d:\d\d:\d\d)$/, "$1T$2Z");
    const time = /^\d{4}-\d\d-\d\dT[\d:.]+Z$/.test(utc) ? Date.parse(utc) : Number.NaN;
    if (Number.isNaN(time)) throw malformed();
    return time;
  },
  names(text, { most = 0 }) {
    const names = list(text, most);
    if (!names.length || !names.every((name) => name && typeof name === "string")) throw malformed();
    return names;
  },
  onOff: (text) => (known(FLAGS.get(text)) ? 1 : 0),
  orders(text) {
    const orders = parts(text).map((pair) => {
      const [order, id] = pair.split(":");
      return { id: wholeNumber(id), order: wholeNumber(order) };
    });
    if (new Set(orders.map(({ id }) => id)).size < orders.length) throw malformed();
    return orders;
  },
  place: (text) => Math.max(wholeNumber(text), 1),
  text(text, { most = 0 }) {
    if (text.length > most) throw tooLong();
    return text;
  },
  whole(text, { most = Number.POSITIVE_INFINITY }) {
    const number = wholeNumber(text);
    if (number > most) throw malformed();
    return number;
  },
  wholes: (text, { most = 0 }) => list(text, most).map((entry) => wholeNumber(String(entry))),
  word(text, { words }) {
    if (!words?.includes(text)) throw malformed();
    return text;
  },
  words: (text, { words }) => parts(text).map((part) => known(words?.find((word) => word === part))),
};

/** The content of an uploaded file. Refuses the request if there is none. */
async function contentOf(file: File | undefined): Promise<Uint8Array> {
  if (!file?.size) throw malformed();
  return new Uint8Array(await file.arrayBuffer());
}

/** Parses a value according to the declaration of its field. */
export function readField(text: string | undefined, field: Field): unknown {
  const { kind, optional, words } = field;
  if (kind === "file") return undefined;
  if (text === undefined || (text === "" && !TEXTS.has(kind) && !words?.includes(text))) {
    if (optional) return undefined;
    if (!EMPTY.has(kind)) throw malformed();
  }
  return readers[kind](text ?? "", field);
}

/** The fields that a procedure declares, in the form that its handler expects. All others are ignored. */
export async function readFields(declared: Fields, { fields, file }: Post): Promise<Record<string, unknown>> {
  const entries = Object.entries(declared);
  // Read the file first, because this may take a while. After that, nothing may happen between reading the fields and
  // calling the handler.
  const content = entries.some(([, { kind }]) => kind === "file") ? await contentOf(file) : undefined;
  return Object.fromEntries(
    entries.map(([name, field]) => [name, field.kind === "file" ? content : readField(fields[name], field)]),
  );
}

/** The items that the parsed fields refer to */
export function referencedItems(declared: Fields, fields: Readonly<Record<string, unknown>>): ReferencedItems {
  const valuesOf = (...kinds: FieldKind[]) =>
    Object.entries(declared).flatMap(([name, { kind }]) => (kinds.includes(kind) ? (fields[name] ?? []) : []));
  return {
    single: (valuesOf("item", "itemOrNone") as number[]).filter(Boolean),
    several: [
      ...(valuesOf("items") as number[]),
      ...(valuesOf("links") as LinkToRead[]).map(({ stack_id }) => stack_id),
      ...(valuesOf("orders") as { id: number }[]).map(({ id }) => id),
    ],
    folders: valuesOf("folder") as number[],
  };
}
