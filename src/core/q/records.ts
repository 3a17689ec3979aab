/** Static members of `q` for lists, records and the paths in them, and for telling values apart. */

/** Keys through which a record from outside would reach what all records have in common. */
const SHARED_KEYS: ReadonlySet<string> = new Set(["__proto__", "constructor", "prototype"]);

type Path = string | readonly string[];
type Intersection<Union> = (Union extends unknown ? (member: Union) => void : never) extends (member: infer All) => void
  ? All
  : never;

/** The member of a record, but nothing that every record inherits. */
function memberOf(record: object, key: string): unknown {
  return Object.hasOwn(record, key) || !(key in Object.prototype)
    ? (record as Record<string, unknown>)[key]
    : undefined;
}

function isPlainRecord(value: unknown): value is Record<string, unknown> {
  if (typeof value !== "object" || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

/** Copies the members of the sources into the target. Plain records are merged, any other value is taken as it is. */
export function extend<Target extends object, Sources extends readonly object[]>(
  target: Target,
  ...sources: Sources
): Target & Intersection<Sources[number]> {
  const record = target as Record<string, unknown>;
  for (const source of sources) {
    for (const [key, value] of Object.entries(source)) {
      if (SHARED_KEYS.has(key)) continue;
      const member = memberOf(record, key);
      if (!isPlainRecord(value)) record[key] = value;
      else if (typeof member === "object" && member) extend(member, value);
      else record[key] = extend({}, value);
    }
  }
  return target as Target & Intersection<Sources[number]>;
}

/** A copy of a record and of the records in it. */
export function cloneObject<Value extends object>(value: Value): Value {
  return extend({}, value) as Value;
}

/** The value at the end of a path like "display.columns", or the fallback where there is none. */
export function get(object: unknown, path: Path, fallback?: unknown): unknown {
  let value: unknown = object ?? undefined;
  for (const key of keysOf(path)) {
    if (value === undefined) return fallback;
    // A null, a 0 or a false has no members, but it is an answer.
    if (!value) return value;
    value = (value as Record<string, unknown>)[key];
  }
  return value === undefined ? fallback : value;
}

/** Writes the value at the end of a path, and makes the records on the way there that are missing. */
export function set(object: object, path: Path, value: unknown): void {
  const keys = keysOf(path);
  const last = keys.pop();
  if (last === undefined || [...keys, last].some((key) => SHARED_KEYS.has(key))) return;
  let record = object as Record<string, unknown>;
  for (const key of keys) {
    if (!memberOf(record, key)) record[key] = {};
    record = record[key] as Record<string, unknown>;
  }
  record[last] = value;
}

function keysOf(path: Path): string[] {
  return typeof path === "string" ? path.split(".") : [...path];
}

/** The value of a record's first member. */
export function first<Value>(object: Readonly<Record<string, Value>>): Value | undefined {
  return Object.values(object)[0];
}

/** The last entry of a list, or the value of a record's last member. */
export function last<Value>(object: readonly Value[] | Readonly<Record<string, Value>>): Value | undefined {
  return Object.values(object).at(-1);
}

/** Calls a function with index and entry, and with the entry as `this`, for each entry of a list until it gives false. */
export function iterate<Entry>(
  list: ArrayLike<Entry>,
  run: (this: Entry, index: number, entry: Entry) => unknown,
  reverse = false,
): void {
  const { length } = list;
  for (let step = 0; step < length; step++) {
    const index = reverse ? length - 1 - step : step;
    const entry = list[index]!;
    if (run.call(entry, index, entry) === false) return;
  }
}

/** The same for any list; for a record, calls the function with key and value. */
export function each<Entry>(list: ArrayLike<Entry>, run: (this: Entry, index: number, entry: Entry) => unknown): void;
export function each<Value>(
  record: Readonly<Record<string, Value>>,
  run: (this: Value, key: string, value: Value) => unknown,
): void;
export function each(subject: object, run: (this: unknown, key: never, value: unknown) => unknown): void {
  if ("length" in subject && typeof subject.length === "number") {
    iterate(subject as ArrayLike<unknown>, run as (index: number, entry: unknown) => unknown);
    return;
  }
  for (const [key, value] of Object.entries(subject)) if (run.call(value, key as never, value) === false) return;
}

/** The same from the last entry to the first. */
export function reverseIterate<Entry>(
  list: ArrayLike<Entry>,
  run: (this: Entry, index: number, entry: Entry) => unknown,
): void {
  iterate(list, run, true);
}

/** Whether a value is a node of a document. */
export function isNode(value: unknown): value is Node {
  if (typeof value !== "object" || value === null || !("nodeType" in value) || !("nodeName" in value)) return false;
  return typeof value.nodeType === "number" && typeof value.nodeName === "string";
}

/** Names the kind of a value: its basic type, or what kind of object it is. A text node counts as a string. */
export function type(value: unknown): string {
  if (typeof value !== "object") return typeof value;
  if (value === null) return "null";
  if (value === window) return "window";
  if (value === document) return "document";
  if (value instanceof Event) return "event";
  if (Array.isArray(value)) return "list";
  if (value instanceof Boolean) return "boolean object";
  if (value instanceof Date) return "date";
  if (value instanceof RegExp) return "pattern";
  if (value instanceof Error) return "error";
  if (value.constructor === Object) return "object";
  if (isNode(value) && value.nodeType === Node.ELEMENT_NODE) return "element";
  if (isNode(value) && value.nodeType === Node.TEXT_NODE) return "string";
  return "other";
}
