/** Members that insert, move, copy and remove nodes */
import { copyChain, entriesOf, fill, isChain } from "./chain.ts";
import type { QChain } from "./index.ts";
import type { TrustedQuery, TrustedText } from "./markup.ts";
import { alwaysQueued, defineMembers } from "./plugin.ts";
import { childrenOf, isMarkup, parse, q } from "./q.ts";

type Nodes = Node | QChain<Node> | readonly Node[];

declare module "./index.ts" {
  interface QChain<Entry> {
    /**
     * Adds nodes, our own markup, or another text of ours as a text node, at the end of every entry. Nodes are moved,
     * so they end up in the last entry. `first` is used by `prepend`.
     */
    append<Given extends string | Nodes>(content: TrustedText<Given>, first?: boolean): this;
    /** Inserts each node before the first child, so several nodes end up in reverse order. */
    prepend<Given extends string | Nodes>(content: TrustedText<Given>): this;
    /** Adds the entries at the end of a node, a chain or what a selector finds. */
    appendTo<Given extends string | Nodes>(place: TrustedQuery<Given>): this;
    /** Inserts the entries before the target's first child, in reverse order. */
    prependTo<Given extends string | Nodes>(place: TrustedQuery<Given>): this;
    /** Inserts the entries directly after a node, or directly before it. */
    appendAfter<Given extends string | Nodes>(place: TrustedQuery<Given>, before?: boolean): this;
    /** Inserts the entries directly before a node. */
    appendBefore<Given extends string | Nodes>(place: TrustedQuery<Given>): this;
    /**
     * Inserts the entries at an index among the children that match a selector. Negative indices count from the end.
     */
    insertAt(parent: QChain | HTMLElement, selector: string | undefined, index: number): this;
    insertAt(parent: QChain | HTMLElement, index: number): this;
    /**
     * Replaces the first entry with a node, or with the first one of a chain or of markup. Returns null if there is
     * none.
     */
    replace<Given extends string | Nodes>(content: TrustedText<Given>): this | null;
    /** Removes the entries from the page. */
    remove(): this;
    /** Removes the content of all entries. */
    empty(): this;
    /** A new chain with copies, including their content unless `deep` is false */
    clone(deep?: boolean): QChain<Entry>;
  }
}

function nodesOf(content: unknown): Node[] {
  if (typeof content === "string") return isMarkup(content) ? parse(content) : [new Text(content)];
  if (isChain(content)) return entriesOf(content as QChain<Node>);
  return Array.isArray(content) ? content : [content as Node];
}

function put(entries: readonly Node[], content: unknown, first = false): void {
  const nodes = nodesOf(content);
  for (const entry of entries) {
    for (const node of nodes) entry.insertBefore(node, first ? entry.firstChild : null);
  }
}

function putBeside(chain: QChain, place: unknown, before = false): QChain {
  const reference = q(place as ChildNode)[0];
  let previous = reference;
  for (const node of entriesOf(chain)) {
    if (before) reference?.before(node);
    else previous?.after(node);
    previous = node;
  }
  return chain;
}

defineMembers(
  {
    append(content: unknown, first?: boolean) {
      put(entriesOf(this), content, first);
      return this;
    },
    prepend(content: unknown) {
      put(entriesOf(this), content, true);
      return this;
    },
    appendTo(place: unknown) {
      put(entriesOf(q(place as Node)), this);
      return this;
    },
    prependTo(place: unknown) {
      put(entriesOf(q(place as Node)), this, true);
      return this;
    },
    appendAfter(place: unknown, before?: boolean) {
      return putBeside(this, place, before);
    },
    remove() {
      for (const entry of entriesOf(this)) entry.remove();
      return this;
    },
    empty() {
      for (const entry of entriesOf(this)) entry.replaceChildren();
      return this;
    },
  },
  alwaysQueued,
);

defineMembers({
  appendBefore(place: unknown) {
    return this.appendAfter(place as Node, true);
  },
  insertAt(parent: QChain | HTMLElement, ...where: (string | number | undefined)[]) {
    const index = where.pop() as number;
    const others = childrenOf(q(parent), where[0] as string | undefined).filter((child) => child !== this[0]);
    const follower = others.at(index);
    if (follower) return this.appendBefore(follower);
    const last = others.at(-1);
    return last ? this.appendAfter(last) : this.appendTo(parent);
  },
  replace(content: unknown) {
    const [old] = entriesOf(this);
    const [node] = nodesOf(content);
    if (!old?.parentNode || !node) return null;
    old.replaceWith(node);
    return fill(this, [node as HTMLElement]);
  },
  clone(deep = true) {
    return copyChain(
      this,
      entriesOf(this).map((entry) => entry.cloneNode(deep) as HTMLElement),
    );
  },
});
