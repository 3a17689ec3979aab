/**
 * Transfers values and calls between the page's world and that of the bridge script. Both sides run this function from
 * its source text, so it only uses its arguments.
 */
export interface Worlds {
  /** Passes a copy of a value to the other side, where functions in it can be called. */
  offer(name: string, value: unknown): void;
  onOffer: (name: string, value: unknown) => void;
}

/** `here` and `there` name the two sides. `secret` hides their messages from scripts of the page. */
export function connectWorlds(secret: string, here: string, there: string): Worlds {
  // Keep the original functions, before a script of the page can replace them.
  const { dispatchEvent, addEventListener, CustomEvent } = globalThis;
  const Reference = WeakRef;
  /** The functions that the other side can call, as long as it holds their proxies */
  const functions = new Map<number, (...args: unknown[]) => unknown>();
  const numbers = new WeakMap<object, number>();
  const proxies = new Map<number, WeakRef<(...args: unknown[]) => unknown>>();
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: unknown): void }>();
  let last = 0;
  let answer: [succeeded: boolean, value: unknown] = [true, undefined];

  const tell = (...message: unknown[]) => {
    dispatchEvent.call(globalThis, new CustomEvent(secret + there, { detail: message }));
  };
  const dropped = new FinalizationRegistry<number>((id) => {
    // The same function may have been passed again since.
    if (proxies.get(id)?.deref()) return;
    proxies.delete(id);
    tell("drop", id);
  });

  // Functions and promises are replaced by numbers under the secret key; the event itself copies everything else.
  const pack = (value: unknown, seen = new Map<unknown, unknown>()): unknown => {
    if (typeof value === "function") {
      let id = numbers.get(value);
      if (!id) {
        id = ++last;
        numbers.set(value, id);
      }
      functions.set(id, value as (...args: unknown[]) => unknown);
      return { [secret]: "function", id };
    }
    if (typeof value === "symbol") throw new TypeError("An object could not be cloned: a symbol.");
    if (typeof value !== "object" || value === null) return value;
    if (value instanceof Promise) {
      const id = ++last;
      value.then(
        (result) => tell("settle", id, true, pack(result)),
        (error) => tell("settle", id, false, pack(error)),
      );
      return { [secret]: "promise", id };
    }
    const known = seen.get(value);
    if (known) return known;
    if (Array.isArray(value)) {
      const copy: unknown[] = [];
      seen.set(value, copy);
      for (const entry of value) copy.push(pack(entry, seen));
      return copy;
    }
    if (Object.prototype.toString.call(value) !== "[object Object]") return value;
    const copy: Record<string, unknown> = {};
    seen.set(value, copy);
    for (const [key, entry] of Object.entries(value)) copy[key] = pack(entry, seen);
    return copy;
  };

  const unpack = (value: unknown, seen = new Set<unknown>()): unknown => {
    if (typeof value !== "object" || value === null || seen.has(value)) return value;
    seen.add(value);
    const record = value as Record<string, unknown>;
    const id = Number(record["id"]);
    if (record[secret] === "promise") {
      return new Promise((resolve, reject) => {
        waiting.set(id, { resolve, reject });
      });
    }
    if (record[secret] === "function") {
      let proxy = proxies.get(id)?.deref();
      if (!proxy) {
        proxy = (...args: unknown[]) => {
          answer = [false, new Error("An object could not be cloned.")];
          tell("call", id, pack(args));
          const [succeeded, result] = answer;
          if (succeeded) return result;
          throw result;
        };
        proxies.set(id, new Reference(proxy));
        dropped.register(proxy, id);
      }
      return proxy;
    }
    if (Array.isArray(value)) {
      value.forEach((entry, index) => {
        value[index] = unpack(entry, seen);
      });
    } else if (Object.prototype.toString.call(value) === "[object Object]") {
      for (const key of Object.keys(record)) record[key] = unpack(record[key], seen);
    }
    return value;
  };

  const worlds: Worlds = { offer: (name, value) => tell("offer", name, pack(value)), onOffer: () => {} };
  addEventListener.call(globalThis, secret + here, (event) => {
    // Every access would copy the value again.
    const message = (event as CustomEvent).detail as unknown[] | null;
    if (!message) return;
    const [kind, id, first, second] = message as [string, number, unknown, unknown];
    if (kind === "offer") worlds.onOffer(String(id), unpack(first));
    else if (kind === "return") answer = [Boolean(id), unpack(first)];
    else if (kind === "drop") functions.delete(id);
    else if (kind === "settle") {
      const promise = waiting.get(id);
      waiting.delete(id);
      if (first) promise?.resolve(unpack(second));
      else promise?.reject(unpack(second));
    } else if (kind === "call") {
      try {
        tell("return", true, pack(functions.get(id)?.(...(unpack(first) as unknown[]))));
      } catch (error) {
        tell("return", false, pack(error));
      }
    }
  });
  return worlds;
}
