/** Members that find relatives of a chain's entries. Unless stated otherwise, they return only elements. */
import { entriesOf, makeChain } from "./chain.ts";
import type { Selected } from "./element-types.ts";
import { matches } from "./entries.ts";
import type { QChain } from "./index.ts";
import { defineMembers } from "./plugin.ts";
import { childrenOf } from "./q.ts";

declare module "./index.ts" {
  interface QChain<Entry> {
    /** The children of every entry, entry by entry; with a selector, only those that match */
    children<Selector extends string>(selector?: Selector): QChain<Selected<Selector>>;
    /** The first child, or the first one that matches, of the first entry that has one */
    first<Selector extends string>(selector?: Selector): QChain<Selected<Selector>>;
    /** The last child, or the last one that matches, of the last entry that has one */
    last<Selector extends string>(selector?: Selector): QChain<Selected<Selector>>;
    /** The parent of every entry. A shared parent is included once for each child. */
    parent(): QChain;
    /** The next sibling of every entry; with a selector, moves on until all siblings match. */
    next<Selector extends string>(selector?: Selector): QChain<Selected<Selector>>;
    /** The previous sibling of every entry; with a selector, moves on until all siblings match. */
    prev<Selector extends string>(selector?: Selector): QChain<Selected<Selector>>;
    /** All later siblings of every entry; with a selector, only those that match */
    nextAll<Selector extends string>(selector?: Selector): QChain<Selected<Selector>>;
    /** The first entry itself or its nearest ancestor that matches, up to the body */
    closest<Selector extends string>(selector: Selector): QChain<Selected<Selector>>;
    /** This property of every entry, without empty values */
    pluck<Key extends keyof Entry>(property: Key): QChain<NonNullable<Entry[Key]>>;
    /** The first match after the start of the first entry, in document order */
    searchDown<Selector extends string>(selector: Selector): QChain<Selected<Selector>>;
    /** The nearest match before the first entry, in document order, except its ancestors */
    searchUp<Selector extends string>(selector: Selector): QChain<Selected<Selector>>;
    /**
     * The element relative to which the first entry is positioned: the nearest positioned ancestor, or the root element
     */
    offsetParent(): QChain;
    /** The nearest ancestor with a fixed position */
    fixedParent(): QChain;
    /** The index of the first entry among its siblings, or among those that match; -1 if it isn't one of them */
    index(selector?: string): number;
  }
}

type Step = "nextElementSibling" | "previousElementSibling";

function chainOf(element: unknown): QChain {
  return makeChain(element ? [element as HTMLElement] : []);
}

function pluck(chain: QChain, property: string): QChain {
  const found = entriesOf(chain).map((entry) => (entry as unknown as Record<string, HTMLElement>)[property]);
  return makeChain(found.filter((value) => value !== undefined && value !== null) as HTMLElement[]);
}

/** The element itself or the nearest sibling that matches */
function nearest(start: Element | null, step: Step, selector = "*"): Element | null {
  let element = start;
  while (element && !element.matches(selector)) element = element[step];
  return element;
}

function walk(chain: QChain, step: Step, selector?: string): QChain {
  let found = pluck(chain, step);
  if (selector === undefined) return found;
  while (!entriesOf(found).every((entry) => matches(entry, selector))) found = pluck(found, step);
  return found;
}

/** The nearest match beside a node or beside its ancestors, up to the body */
function search(start: Element | undefined, step: Step, selector: string): Element | undefined {
  for (let node = start; node && node !== document.body; ) {
    const sibling: Element | null = node[step];
    if (sibling?.matches(selector)) return sibling;
    const inside = sibling?.querySelectorAll(selector);
    if (inside?.length) return inside[step === "nextElementSibling" ? 0 : inside.length - 1];
    node = sibling ?? node.parentElement ?? undefined;
  }
  return undefined;
}

/** The nearest ancestor with one of these positions; the root element or undefined if there is none */
function positionedParent(node: HTMLElement | undefined, positions: readonly string[]): Element | undefined {
  let parent = node?.parentElement;
  while (parent && parent !== document.documentElement && !positions.includes(getComputedStyle(parent).position)) {
    parent = parent.parentElement;
  }
  return parent ?? undefined;
}

defineMembers({
  children(selector?: string) {
    return makeChain(childrenOf(this, selector));
  },
  first(selector?: string) {
    for (const entry of entriesOf(this)) {
      const child = nearest(entry.firstElementChild, "nextElementSibling", selector);
      if (child) return chainOf(child);
    }
    return makeChain();
  },
  last(selector?: string) {
    for (const entry of entriesOf(this).reverse()) {
      const child = nearest(entry.lastElementChild, "previousElementSibling", selector);
      if (child) return chainOf(child);
    }
    return makeChain();
  },
  parent() {
    return pluck(this, "parentNode");
  },
  next(selector?: string) {
    return walk(this, "nextElementSibling", selector);
  },
  prev(selector?: string) {
    return walk(this, "previousElementSibling", selector);
  },
  nextAll(selector = "*") {
    const found: Element[] = [];
    for (const entry of entriesOf(this)) {
      let sibling = nearest(entry.nextElementSibling, "nextElementSibling", selector);
      while (sibling) {
        found.push(sibling);
        sibling = nearest(sibling.nextElementSibling, "nextElementSibling", selector);
      }
    }
    return makeChain(found);
  },
  closest(selector: string) {
    const start: unknown = this[0];
    const found = start instanceof Element ? start.closest(selector) : null;
    const isBeyondBody = found === document.documentElement && found !== start && document.body.contains(start as Node);
    return chainOf(isBeyondBody ? null : found);
  },
  pluck(property: string) {
    return pluck(this, property);
  },
  searchDown(selector: string) {
    return chainOf(this[0]?.querySelector(selector) ?? search(this[0], "nextElementSibling", selector));
  },
  searchUp(selector: string) {
    return chainOf(search(this[0], "previousElementSibling", selector));
  },
  offsetParent() {
    return chainOf(positionedParent(this[0], ["relative", "absolute", "fixed"]));
  },
  fixedParent() {
    const parent = positionedParent(this[0], ["fixed"]);
    return chainOf(parent === document.documentElement ? undefined : parent);
  },
  index(selector?: string) {
    const [node] = entriesOf(this);
    // For an empty chain, most members return the chain itself.
    return node ? childrenOf(chainOf(node.parentNode), selector).indexOf(node) : (this as never);
  },
});
