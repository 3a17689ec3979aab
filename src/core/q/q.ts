/** `q` itself: how it treats its argument, and the members that search, parse and refill */
import { entriesOf, fill, isChain, isObject, makeChain } from "./chain.ts";
import type { CreatedElement, Selected } from "./element-types.ts";
import type { QChain, QStatic } from "./index.ts";
import type { Markup, TrustedQuery, TrustedText } from "./markup.ts";
import { alwaysQueued, defineMembers } from "./plugin.ts";
import { isNode } from "./records.ts";

/** The type of the entries for a value: those of a chain or an array, or the value itself */
export type EntryOf<Value> =
  Value extends QChain<infer Entry> ? Entry : Value extends readonly (infer Entry)[] ? Entry : NonNullable<Value>;

export interface Q extends QStatic {
  /** An empty chain, whose `find` searches the whole document */
  (): QChain;
  /** Runs the function when the document is ready. If it is ready now, runs it immediately and returns true. */
  (run: () => unknown): boolean | undefined;
  /** A chain of one value (a node, the window, a record), of the entries of an array, or the given chain itself */
  <Value extends object | null | undefined>(value: Value): QChain<EntryOf<Value>>;
  /** A chain of the elements that a selector finds or that markup creates. Markup starts with "<". */
  <Text extends string>(text: TrustedQuery<Text>): QChain<CreatedElement<Text>>;
}

/** How `put` should interpret a value if that isn't obvious */
export type ValueKind = "markup" | "selector" | "list" | "entry";

declare module "./index.ts" {
  interface QChain<Entry> {
    /** Replaces the entries, by the rules of `q`. A selector creates a new chain instead. */
    put<Text extends string>(text: TrustedQuery<Text>, kind?: ValueKind): QChain<CreatedElement<Text>>;
    put<Value extends object | null | undefined>(value: TrustedText<Value>, kind?: ValueKind): QChain<EntryOf<Value>>;
    /** Replaces the entries with the elements that markup creates. They are in a new element until they are placed. */
    make<Text extends string>(markup: TrustedText<Text>): this;
    /** What a selector finds below every entry, or in the document for `q()`. "> li" finds children. */
    find<Selector extends string>(selector: Selector): QChain<Selected<Selector>>;
    /** Runs the function when the document is ready. If it is ready now, runs it immediately and returns true. */
    ready(run?: () => void): boolean | undefined;
  }
}

/** Only a text that starts with a tag is markup, because a selector may contain a user's text with a tag in it. */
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

/** Whether one of our own texts is parsed as markup */
export function isMarkup(text: string): boolean {
  return text.length >= 3 && text.includes(">") && MARKUP.test(text);
}

/** Parsed markup, most recently used last. Lists use the same few pieces, and cloning one takes a sixth of the time. */
const pieces = new Map<string, HTMLElement>();
const MAX_PIECES = 200;
const MAX_PIECE_LENGTH = 1000;

/** A separate document for parsing markup: nothing in it loads or runs before it is copied into the page. */
let workshop: Document | undefined;

/** The elements that our own markup creates, in a new element that holds them until they are placed */
export function parse(markup: string): HTMLElement[] {
  let piece = pieces.get(markup);
  if (!piece) {
    workshop ??= document.implementation.createHTMLDocument();
    piece = workshop.createElement("div");
    piece.innerHTML = markup;
    if (markup.length <= MAX_PIECE_LENGTH) pieces.set(markup, piece);
    if (pieces.size > MAX_PIECES) pieces.delete(pieces.keys().next().value!);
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

/** The child elements of every entry that match the selector */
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
          // Continue with the other callbacks, which have been waiting as well.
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
  alwaysQueued,
);
