/** Extracts what a web page says about itself from its markup. The markup is untrusted and can be anything. */
import { Tokenizer, type TokenizerCallbacks } from "htmlparser2";

export interface PageHead {
  title: string;
  description: string;
  /** Separated by commas */
  keywords: string;
  /** The addresses of the page's icons, starting with the one that fits a list best */
  icons: string[];
}

const READ: ReadonlySet<string> = new Set(["title", "meta", "link"]);
const ATTRIBUTES: ReadonlySet<string> = new Set(["name", "property", "content", "rel", "href", "sizes"]);
/** The metadata that is read */
const METAS: ReadonlySet<string> = new Set(["description", "keywords", "og:title", "og:description"]);
/** The maximum length of a text in characters, and the maximum number of icons */
const MAX_TEXT_LENGTH = 10_000;
const MAX_ICONS = 50;

function plainText(text: string): string {
  return text.replace(/\s+/g, " ").trim();
}

interface HeadElement {
  name: string;
  attributes: Map<string, string>;
  /** The maximum length of a title */
  text: string;
}

/** Collects the titles, metadata and links of a head, in time proportional to the length of the markup. */
class HeadReader implements TokenizerCallbacks {
  readonly #html: string;
  readonly #take: (element: HeadElement) => void;
  readonly #tokenizer: Tokenizer;
  /** The current element, if it is one of those that are read */
  #element: HeadElement | undefined;
  #attribute = "";
  #value = "";

  constructor(html: string, take: (element: HeadElement) => void) {
    this.#html = html;
    this.#take = take;
    this.#tokenizer = new Tokenizer({ decodeEntities: true }, this);
  }

  read(): void {
    this.#tokenizer.write(this.#html);
  }

  onopentagname(start: number, end: number): void {
    const name = this.#nameAt(start, end);
    if (name === "body") this.#tokenizer.pause();
    this.#element = READ.has(name) ? { name, attributes: new Map(), text: "" } : undefined;
  }

  onattribname(start: number, end: number): void {
    this.#attribute = this.#element ? this.#nameAt(start, end) : "";
    this.#value = "";
  }

  onattribdata(start: number, end: number): void {
    if (this.#element) this.#value = this.#longer(this.#value, start, end);
  }

  onattribentity(codePoint: number): void {
    if (this.#element && this.#value.length < MAX_TEXT_LENGTH) this.#value += String.fromCodePoint(codePoint);
  }

  onattribend(): void {
    const attributes = this.#element?.attributes;
    if (attributes && ATTRIBUTES.has(this.#attribute) && !attributes.has(this.#attribute)) {
      attributes.set(this.#attribute, plainText(this.#value));
    }
  }

  onopentagend(): void {
    if (this.#element?.name !== "title") this.#end();
  }

  onselfclosingtag(): void {
    this.onopentagend();
  }

  ontext(start: number, end: number): void {
    if (this.#element) this.#element.text = this.#longer(this.#element.text, start, end);
  }

  ontextentity(codePoint: number): void {
    if (this.#element && this.#element.text.length < MAX_TEXT_LENGTH)
      this.#element.text += String.fromCodePoint(codePoint);
  }

  onclosetag(start: number, end: number): void {
    this.#end();
    if (this.#nameAt(start, end) === "head") this.#tokenizer.pause();
  }

  oncdata(): void {}
  oncomment(): void {}
  ondeclaration(): void {}
  onend(): void {}
  onprocessinginstruction(): void {}

  #end(): void {
    if (this.#element) this.#take(this.#element);
    this.#element = undefined;
  }

  #longer(text: string, start: number, end: number): string {
    return text + this.#html.slice(start, Math.min(end, start + MAX_TEXT_LENGTH - text.length));
  }

  #nameAt(start: number, end: number): string {
    // Longer than any name that is searched for
    return this.#html.slice(start, Math.min(end, start + 30)).toLowerCase();
  }
}

/**
 * How well an icon fits a list, which displays it at 32 to 64 pixels: the smallest sufficient size first, then the
 * largest
 */
function iconRank(rel: string, sizes: string, address: string): number {
  const size = Number.parseInt(sizes, 10) || (/apple-touch/.test(rel) ? 180 : /\.svg\b/i.test(address) ? 100 : 32);
  return size >= 64 ? size : 10_000 - size;
}

function completeAddress(reference: string | undefined, base: string): string {
  return reference && URL.canParse(reference, base) ? new URL(reference, base).href : "";
}

/** Reads the head of the web page at an address. */
export function readPageHead(html: string, address: string): PageHead {
  let title = "";
  const metas = new Map<string, string>();
  const icons: { address: string; rank: number }[] = [];
  new HeadReader(html, ({ attributes, name, text }) => {
    if (name === "title") {
      title ||= plainText(text);
    } else if (name === "meta") {
      const key = (attributes.get("name") ?? attributes.get("property") ?? "").toLowerCase();
      const content = attributes.get("content");
      if (content && METAS.has(key) && !metas.has(key)) metas.set(key, content);
    } else if (icons.length < MAX_ICONS) {
      const rel = (attributes.get("rel") ?? "").toLowerCase();
      const isIcon = /(?:^| )(?:icon|apple-touch-icon(?:-precomposed)?)(?:$| )/.test(rel);
      const icon = isIcon ? completeAddress(attributes.get("href"), address) : "";
      if (icon) icons.push({ address: icon, rank: iconRank(rel, attributes.get("sizes") ?? "", icon) });
    }
  }).read();
  icons.sort((one, other) => one.rank - other.rank);
  return {
    title: title || (metas.get("og:title") ?? ""),
    description: metas.get("description") || (metas.get("og:description") ?? ""),
    keywords: metas.get("keywords") ?? "",
    icons: [...new Set([...icons.map((icon) => icon.address), completeAddress("/favicon.ico", address)])].filter(
      Boolean,
    ),
  };
}
