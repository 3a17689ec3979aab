/** Data of nodes, kept for as long as the node exists: its id, and any values */
import { entriesOf, isObject } from "./chain.ts";
import { defineMembers } from "./plugin.ts";

declare module "./index.ts" {
  interface QChain<Entry> {
    /** Stores a value with every node. */
    data(key: string, value: unknown): this;
    /** The value stored with the node, or null. For several nodes, an array. */
    data(key: string): unknown;
    /** The id of the first node. Ids are assigned on first use, starting with 1. */
    uniqueId(): number | undefined;
    /** The node with that id */
    uniqueId(id: number): object | undefined;
  }
}

const values = new WeakMap<object, Map<string, unknown>>();

const ids = new WeakMap<object, number>();
const nodes = new Map<number, WeakRef<object>>();
const forgotten = new FinalizationRegistry<number>((id) => nodes.delete(id));
let lastId = 0;

function idOf(node: object): number {
  const known = ids.get(node);
  if (known) return known;
  const id = ++lastId;
  ids.set(node, id);
  nodes.set(id, new WeakRef(node));
  forgotten.register(node, id);
  return id;
}

/** The node to which `uniqueId` has assigned this number */
export function uniqueId(id: number): object | undefined {
  return nodes.get(id)?.deref();
}

defineMembers({
  data(key: string, value?: unknown) {
    const entries = entriesOf(this).filter(isObject);
    if (value === undefined) {
      const found = entries.map((node) => values.get(node)?.get(key) ?? null);
      return found.length === 1 ? found[0] : found;
    }
    for (const node of entries) {
      const kept = values.get(node) ?? new Map<string, unknown>();
      values.set(node, kept.set(key, value));
    }
    return this;
  },
  uniqueId(id?: number) {
    if (id !== undefined) return uniqueId(id);
    if (this[0]) return idOf(this[0]);
    console.error("An empty chain has no id.");
    return undefined;
  },
});
