/** Static members of `q` for arrays, records and paths in them, and for determining the types of values */

/** Keys through which an untrusted record could change the prototype of all objects */
const SHARED_KEYS: ReadonlySet<string> = new Set(["__proto__", "constructor", "prototype"]);

type Path = string | readonly string[];
type Intersection<Union> = (Union extends unknown ? (member: Union) => void : never) extends (member: infer All) => void
  ? All
  : never;

/** An own property of a record, not an inherited one */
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

/**
 * Copies the properties of the sources into the target. Plain records are merged, all other values are copied as they
 * are.
 */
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

/** A copy of a record, including nested records */
export function cloneObject<Value extends object>(value: Value): Value {
  return extend({}, value) as Value;
}

/** The value at a path such as "display.columns", or the fallback if there is none */
export function get(object: unknown, path: Path, fallback?: unknown): unknown {
  let value: unknown = object ?? undefined;
  for (const key of keysOf(path)) {
    if (value === undefined) return fallback;
    // null, 0 and false have no properties, but are valid results.
    if (!value) return value;
    value = (value as Record<string, unknown>)[key];
  }
  return value === undefined ? fallback : value;
}

/** Sets the value at a path, creating missing records on the way. */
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

/** The value of a record's first property */
export function first<Value>(object: Readonly<Record<string, Value>>): Value | undefined {
  return Object.values(object)[0];
}

/** The last entry of an array, or the value of a record's last property */
export function last<Value>(object: readonly Value[] | Readonly<Record<string, Value>>): Value | undefined {
  return Object.values(object).at(-1);
}

/** Calls the function with index and entry, and the entry as `this`, until it returns false. */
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

/** The same for all array-like values. For a record, calls the function with key and value. */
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

/** Like `each`, from the last entry to the first. */
export function reverseIterate<Entry>(
  list: ArrayLike<Entry>,
  run: (this: Entry, index: number, entry: Entry) => unknown,
): void {
  iterate(list, run, true);
}

/** Whether a value is a DOM node */
export function isNode(value: unknown): value is Node {
  if (typeof value !== "object" || value === null || !("nodeType" in value) || !("nodeName" in value)) return false;
  return typeof value.nodeType === "number" && typeof value.nodeName === "string";
}

/** The name of a value's type: a basic type, or the kind of object. A text node counts as a string. */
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
