/** Members that iterate over a chain's entries or select some of them */
import { hasClasses } from "./attributes.ts";
import { entriesOf, fill, makeChain } from "./chain.ts";
import type { QChain } from "./index.ts";
import { alwaysQueued, defineMembers } from "./plugin.ts";
import { iterate } from "./records.ts";

declare module "./index.ts" {
  interface QChain<Entry> {
    /** Calls the function with index and entry, and the entry as `this`, until it returns false. */
    each(run: (this: Entry, index: number, entry: Entry) => unknown): void;
    /** Like `each`, from the last entry to the first. */
    reach(run: (this: Entry, index: number, entry: Entry) => unknown): void;
    /** The entry at an index. Negative indices count from the end. */
    get(index: number): Entry | undefined;
    /** All entries as an array */
    get(): Entry[];
    /** A new chain with the entry at an index, or with all entries */
    become(index?: number): QChain<Entry>;
    /** Takes the entry at an index out of the chain and returns it. */
    extract(index: number): Entry | undefined;
    /** Keeps only the first `count` entries. */
    limit(count?: number): this;
    /** Whether every entry matches a selector. */
    is(selector: string): boolean;
    /** Keeps the entries that match a selector. */
    filter(selector: string): this;
    /** Keeps the entries that don't match a selector. */
    not(selector: string): this;
    /** Keeps the entries for which `hasClass` holds. */
    withClass(classes: string): this;
    /** Keeps the entries for which `hasClass` doesn't hold. */
    withoutClass(classes: string): this;
  }
}

/** Whether an entry is an element that matches the selector */
export function matches(entry: unknown, selector: string): entry is Element {
  return entry instanceof Element && entry.matches(selector);
}

function keep(chain: QChain, test: (entry: unknown) => boolean): QChain {
  return fill(chain, entriesOf(chain).filter(test));
}

defineMembers({
  get(index?: number) {
    return index === undefined ? entriesOf(this) : entriesOf(this).at(index);
  },
  become(index) {
    const entry = index === undefined ? undefined : this.get(index);
    return makeChain(index === undefined ? entriesOf(this) : entry === undefined ? [] : [entry]);
  },
  extract(index) {
    const entries = entriesOf(this);
    const [entry] = index < entries.length ? entries.splice(index, 1) : [];
    fill(this, entries);
    return entry;
  },
  is(selector) {
    return entriesOf(this).every((entry) => matches(entry, selector));
  },
  filter(selector) {
    return keep(this, (entry) => matches(entry, selector));
  },
  not(selector) {
    return keep(this, (entry) => !matches(entry, selector));
  },
  withClass(classes) {
    return keep(this, (entry) => hasClasses([entry], classes));
  },
  withoutClass(classes) {
    return keep(this, (entry) => !hasClasses([entry], classes));
  },
});

defineMembers(
  {
    each(run) {
      iterate(this, run);
    },
    reach(run) {
      iterate(this, run, true);
    },
    limit(count = 0) {
      return fill(this, entriesOf(this).slice(0, count));
    },
  },
  alwaysQueued,
);
