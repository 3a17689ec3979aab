/** `q` itself: what it makes of its argument, and the members that search, parse and refill. */
import { entriesOf, fill, isChain, isObject, makeChain } from "./chain.ts";
import type { Made, Selected } from "./element-types.ts";
import type { QChain, QStatic } from "./index.ts";
import type { Markup, OwnQuery, OwnText } from "./markup.ts";
import { defineMembers, inTurn } from "./plugin.ts";
import { isNode } from "./records.ts";

/** What the chain of a value holds: the entries of a chain or of a list, or the value alone. */
export type EntryOf<Value> =
  Value extends QChain<infer Entry> ? Entry : Value extends readonly (infer Entry)[] ? Entry : NonNullable<Value>;

export interface Q extends QStatic {
  /** An empty chain, whose `find` searches the whole document. */
  (): QChain;
  /** Runs the function when the document is ready: at once and with true if it is. */
  (run: () => unknown): boolean | undefined;
  /** A chain of one value (a node, the window, a record), of the entries of a list, or the given chain itself. */
  <Value extends object | null | undefined>(value: Value): QChain<EntryOf<Value>>;
  /** A chain of the elements that a selector finds, or that markup, which begins with "<", makes. */
  <Text extends string>(text: OwnQuery<Text>): QChain<Made<Text>>;
}

/** How to read a value that `put` is given, where that isn't to be seen. */
export type ValueKind = "markup" | "selector" | "list" | "entry";

declare module "./index.ts" {
  interface QChain<Entry> {
    /** Gives the chain other entries, by the rules of `q`. A selector makes a new chain instead. */
    put<Text extends string>(text: OwnQuery<Text>, kind?: ValueKind): QChain<Made<Text>>;
    put<Value extends object | null | undefined>(value: OwnText<Value>, kind?: ValueKind): QChain<EntryOf<Value>>;
    /** Gives the chain the elements that markup makes. They lie in a new element until they are placed. */
    make<Text extends string>(markup: OwnText<Text>): this;
    /** What a selector finds below every entry, or in the document for the chain of `q()`. "> li" finds children. */
    find<Selector extends string>(selector: Selector): QChain<Selected<Selector>>;
    /** Runs the function when the document is ready: at once and with true if it is. */
    ready(run?: () => void): boolean | undefined;
  }
}

/** Markup begins with its first tag, so that a selector may hold somebody's text with a tag in it. */
const MARKUP = /^\s*</;
const CHILDREN = /^\s*>\s*/;

export const q = function q(value?: unknown): unknown {
  if (isChain(value)) return value;
  return put(makeChain<unknown>(), value);
} as Q;

function put(chain: QChain<unknown>, value: unknown, kind = kindOf(value)): unknown {
  if (typeof value === "function") return ready(value as () => void);
  if (kind === "selector") return find(makeChain(), String(value));
  if (kind === "markup") return fill(chain, parse(String(value)));
  if (value === undefined || value === null) return fill(chain, []);
  return fill(chain, kind === "list" ? (value as ArrayLike<unknown>) : [value]);
}

function kindOf(value: unknown): ValueKind {
  if (typeof value === "string") return isMarkup(value) ? "markup" : "selector";
  return Array.isArray(value) || isChain(value) ? "list" : "entry";
}

/** Whether a text of ours is read as markup. */
export function isMarkup(text: string): boolean {
  return text.length >= 3 && text.includes(">") && MARKUP.test(text);
}

/** Lists are built of the same few pieces, and copying a parsed one takes a sixth of the time. The latest stand last. */
const pieces = new Map<string, HTMLElement>();
const MOST_PIECES = 200;
const LONGEST_PIECE = 1000;

/** Here markup is parsed: nothing of it loads or runs before it is copied into the page. */
let workshop: Document | undefined;

/** The elements that markup of ours makes, in a new element that holds them until they are placed. */
export function parse(markup: string): HTMLElement[] {
  let piece = pieces.get(markup);
  if (!piece) {
    workshop ??= document.implementation.createHTMLDocument();
    piece = workshop.createElement("div");
    piece.innerHTML = markup;
    if (markup.length <= LONGEST_PIECE) pieces.set(markup, piece);
    if (pieces.size > MOST_PIECES) pieces.delete(pieces.keys().next().value!);
  }
  const elements: HTMLElement[] = [];
  let element = document.importNode(piece, true).firstElementChild;
  for (; element; element = element.nextElementSibling) elements.push(element as HTMLElement);
  return elements;
}

function find(chain: QChain<unknown>, selector: string): QChain<unknown> {
  if (chain.layers && !chain.length) return chain;
  const found = makeChain<unknown>();
  found.layers = chain.layers + 1;
  if (CHILDREN.test(selector)) return fill(found, childrenOf(chain, selector.replace(CHILDREN, "").trim()));
  if (!chain.length) return fill(found, document.querySelectorAll(selector));
  if (chain.length === 1) return fill(found, searchIn(chain[0], selector));
  return fill(
    found,
    entriesOf(chain).flatMap((entry) => [...searchIn(entry, selector)]),
  );
}

function searchIn(entry: unknown, selector: string): ArrayLike<Element> & Iterable<Element> {
  return isObject(entry) && "querySelectorAll" in entry ? (entry as ParentNode).querySelectorAll(selector) : [];
}

/** The element children of every entry, those that match a selector alone. */
export function childrenOf(chain: QChain<unknown>, selector = "*"): Element[] {
  return entriesOf(chain).flatMap((entry) =>
    isNode(entry) && "children" in entry
      ? [...(entry as unknown as ParentNode).children].filter((child) => selector === "*" || child.matches(selector))
      : [],
  );
}

let waitingForDocument: (() => void)[] = [];

function ready(run?: () => void): boolean | undefined {
  if (document.readyState === "complete") {
    run?.();
    return true;
  }
  if (!run) return false;
  waitingForDocument.push(run);
  if (waitingForDocument.length === 1) {
    const listening = new AbortController();
    const runAll = () => {
      listening.abort();
      const functions = waitingForDocument;
      waitingForDocument = [];
      for (const one of functions) {
        try {
          one();
        } catch (error) {
          // The others have waited as long.
          reportError(error);
        }
      }
    };
    document.addEventListener("DOMContentLoaded", runAll, { signal: listening.signal });
    window.addEventListener("load", runAll, { signal: listening.signal });
  }
  return undefined;
}

defineMembers({
  put(value: unknown, kind?: ValueKind) {
    return put(this, value, kind);
  },
  find(selector: string) {
    return find(this, selector);
  },
  ready,
});

defineMembers(
  {
    make(markup: Markup) {
      return fill(this, parse(markup));
    },
  },
  inTurn,
);
