/** Members for the text and the markup of elements */
import { entriesOf, fill } from "./chain.ts";
import type { QChain } from "./index.ts";
import type { Markup, TrustedText } from "./markup.ts";
import { alwaysQueued, defineMembers, queuedWithArgument } from "./plugin.ts";

type ContentProperty = "innerHTML" | "outerHTML" | "textContent";

declare module "./index.ts" {
  interface QChain<Entry> {
    /** Writes any text, even from a user. It is shown as it is. */
    plainText(text: string | number | null | undefined): this;
    /**
     * Writes one of our own texts, in which <br> and <b>, <i>, <u>, <s>, <span> and <div> without attributes are tags.
     */
    text<Text extends string>(text: TrustedText<Text> | number): this;
    /** The text of all entries */
    text(): string;
    /** Writes our own markup, or the markup that a function returns. */
    html<Given extends string | ((this: QChain<Entry>) => Markup)>(
      markup: TrustedText<Given>,
      property?: ContentProperty,
    ): this;
    /** The markup inside all entries */
    html(): string;
    /** Replaces every entry with our own markup. */
    outerHtml<Text extends string>(markup: TrustedText<Text>): this;
    /** The markup of all entries, including their own tags */
    outerHtml(): string;
    /** Replaces the first entry with an element of another tag that has the same attributes and content. */
    tagName<Tag extends keyof HTMLElementTagNameMap>(name: Tag): QChain<HTMLElementTagNameMap[Tag]>;
    /** The first entry's tag name, in capitals */
    tagName(): string | undefined;
  }
}

const ESCAPED_BREAK = /&lt;br\s*\/?&gt;/g;
/** One pattern for each tag, so that they can be nested */
const ESCAPED_PAIRS = ["b", "i", "u", "s", "span", "div"].map(
  (tag) => new RegExp(`&lt;(${tag})&gt;(.*?)&lt;/${tag}&gt;`, "g"),
);

function readOrWrite(chain: QChain, property: ContentProperty, value: unknown): QChain | string {
  const entries = entriesOf(chain);
  if (value === undefined || value === null) return entries.map((entry) => entry[property]).join("");
  const written = String(typeof value === "function" ? value.call(chain) : value);
  for (const entry of entries) entry[property] = written;
  return chain;
}

function restoreTags(entry: HTMLElement): void {
  if (!entry.textContent?.includes("<")) return;
  const escaped = entry.innerHTML;
  let restored = escaped.replace(ESCAPED_BREAK, "<br>");
  for (const pair of ESCAPED_PAIRS) restored = restored.replace(pair, "<$1>$2</$1>");
  if (restored !== escaped) entry.innerHTML = restored;
}

defineMembers(
  {
    html(value?: unknown, property: ContentProperty = "innerHTML") {
      return readOrWrite(this, property, value);
    },
    outerHtml(value?: unknown) {
      return readOrWrite(this, "outerHTML", value);
    },
    text(value?: unknown) {
      const result = readOrWrite(this, "textContent", value);
      if (result === this) for (const entry of entriesOf(this)) restoreTags(entry);
      return result;
    },
  },
  queuedWithArgument(0),
);

defineMembers(
  {
    plainText(text) {
      for (const entry of entriesOf(this)) entry.textContent = String(text ?? "");
      return this;
    },
  },
  alwaysQueued,
);

defineMembers({
  tagName(name?: string) {
    const [old] = entriesOf(this);
    if (!old || name === undefined) return old?.tagName;
    const element = document.createElement(name);
    for (const { name, value } of old.attributes) element.setAttribute(name, value);
    element.append(...old.childNodes);
    old.replaceWith(element);
    return fill(this, [element]);
  },
});
