/**
 * Converts values to text for messages between the main process and its pages. Supports the same values as a structured
 * clone and rejects others. Pages run this function from its source text, so it doesn't use anything outside of it.
 */
export interface Wire {
  encode(value: unknown): string;
  decode(text: string): unknown;
}

/** Creates an encoder and decoder for any number of messages. */
export function createWire(): Wire {
  const TYPED_ARRAYS = [
    Uint8Array,
    Int8Array,
    Uint8ClampedArray,
    Uint16Array,
    Int16Array,
    Uint32Array,
    Int32Array,
    Float32Array,
    Float64Array,
    BigUint64Array,
    BigInt64Array,
  ];

  const ERRORS = [EvalError, RangeError, ReferenceError, SyntaxError, TypeError, URIError];

  function toBase64(bytes: Uint8Array): string {
    let text = "";
    for (let start = 0; start < bytes.length; start += 0x8000) {
      text += String.fromCharCode(...bytes.subarray(start, start + 0x8000));
    }
    return btoa(text);
  }

  function fromBase64(text: string): ArrayBuffer {
    return Uint8Array.from(atob(text), (character) => character.charCodeAt(0)).buffer;
  }

  // Strings, booleans, null, ordinary numbers and plain objects are written as they are. Everything else becomes an
  // array that starts with its type. If an object occurs again, its number is written, so cycles are possible.
  function encode(value: unknown): string {
    const seen = new Map<object, number>();
    const refuse = (what: string): never => {
      throw new TypeError(`An object could not be cloned: ${what}.`);
    };
    const walk = (item: unknown): unknown => {
      if (item === null || typeof item === "string" || typeof item === "boolean") return item;
      if (item === undefined) return ["undefined"];
      if (typeof item === "number")
        return Number.isFinite(item) && !Object.is(item, -0) ? item : ["number", item === 0 ? "-0" : `${item}`];
      if (typeof item === "bigint") return ["bigint", `${item}`];
      if (typeof item !== "object") return refuse(`a ${typeof item}`);
      const known = seen.get(item);
      if (known !== undefined) return ["again", known];
      seen.set(item, seen.size);
      if (Array.isArray(item)) return ["list", ...Array.from(item, walk)];
      if (item instanceof Date) return ["date", item.getTime()];
      if (item instanceof RegExp) return ["pattern", item.source, item.flags];
      if (item instanceof Map) return ["map", ...Array.from(item, ([key, entry]) => [walk(key), walk(entry)])];
      if (item instanceof Set) return ["set", ...Array.from(item, walk)];
      if (item instanceof Error) return ["error", item.name, item.message, item.stack ?? ""];
      if (item instanceof ArrayBuffer) return ["buffer", toBase64(new Uint8Array(item))];
      if (ArrayBuffer.isView(item)) {
        const kind = TYPED_ARRAYS.findIndex((type) => item instanceof type);
        return ["typed", kind, toBase64(new Uint8Array(item.buffer, item.byteOffset, item.byteLength))];
      }
      const tag = Object.prototype.toString.call(item);
      if (tag !== "[object Object]") return refuse(tag.slice(8, -1));
      return Object.fromEntries(Object.entries(item).map(([key, entry]) => [key, walk(entry)]));
    };
    return JSON.stringify(walk(value));
  }

  function decode(text: string): unknown {
    const seen: unknown[] = [];
    const keep = <Item>(item: Item): Item => {
      seen.push(item);
      return item;
    };
    const read = (item: unknown): unknown => {
      if (item === null || typeof item !== "object") return item;
      if (!Array.isArray(item)) {
        const record: Record<string, unknown> = keep({});
        for (const [key, entry] of Object.entries(item)) {
          // Assigning "__proto__" directly would change the object's prototype.
          Object.defineProperty(record, key, {
            value: read(entry),
            writable: true,
            enumerable: true,
            configurable: true,
          });
        }
        return record;
      }
      const [kind, ...rest] = item;
      const [first, second, third] = rest;
      switch (kind) {
        case "number":
          return first === "-0" ? -0 : Number(first);
        case "bigint":
          return BigInt(first);
        case "again":
          return seen[first];
        case "list": {
          const list: unknown[] = keep([]);
          for (const entry of rest) list.push(read(entry));
          return list;
        }
        case "date":
          return keep(new Date(first));
        case "pattern":
          return keep(new RegExp(first, second));
        case "map": {
          const map = keep(new Map());
          for (const [key, entry] of rest) map.set(read(key), read(entry));
          return map;
        }
        case "set": {
          const set = keep(new Set());
          for (const entry of rest) set.add(read(entry));
          return set;
        }
        case "error": {
          const Type = ERRORS.find(({ name }) => name === first) ?? Error;
          const error = keep(new Type(second));
          error.stack = third;
          return error;
        }
        case "buffer":
          return keep(fromBase64(first));
        case "typed": {
          const buffer = fromBase64(second);
          const Type = TYPED_ARRAYS[first];
          return keep(Type ? new Type(buffer) : new DataView(buffer));
        }
        default:
          return undefined;
      }
    };
    return read(JSON.parse(text));
  }

  return { encode, decode };
}
