/**
 * Parses the markup in which browsers and other programs exchange bookmarks, from files and from the clipboard. It is
 * untrusted: nothing of it is displayed or run, and the time needed is proportional to its length.
 */
import { Tokenizer, type TokenizerCallbacks } from "htmlparser2";
import { isScriptUrl, writeTags } from "../../../shared/bookmarks/index.ts";

/** An entry for a heading or a link */
export interface BookmarkFileEntry {
  type: "folder" | "link";
  /** The text between its tags, which may be empty */
  name: string;
  /** For a link. May be empty or have no scheme. */
  address: string;
  description: string;
  /** In the format of items */
  tags: string;
  notes: string;
  /** For a folder: the entries of the list that follows its heading */
  children: BookmarkFileEntry[];
}

/** A list that is being read */
interface List {
  entries: BookmarkFileEntry[];
  /** The entry to which a following description or list belongs */
  last: BookmarkFileEntry | undefined;
}

/** A text that is being read until its tag ends */
interface Words {
  tag: string;
  text: string;
  take(text: string): void;
}

const ATTRIBUTES: ReadonlySet<string> = new Set([
  ...["href", "tags", "shortcuturl"],
  ...["data-dovenix-description", "data-dovenix-tags", "data-dovenix-notes"],
]);
/** The contents of these elements aren't bookmarks. */
const SKIPPED: ReadonlySet<string> = new Set([
  ...["script", "style", "object", "template", "noscript", "iframe", "textarea"],
]);
/** These tags end the text before them, which many programs leave open. */
const ENDS_WORDS: ReadonlySet<string> = new Set(["dt", "dd", "dl", "h1", "h3", "hr"]);
/** The maximum depth of nested lists. Entries further below are put in the deepest one. */
const MAX_LISTS = 1000;

/** Browsers include the icon of each site, which makes up most of the file and isn't needed here. */
const ICON_DATA = /( ICON="data:image\/[a-z+.-]{1,20};base64,)[A-Za-z\d+/=]{64,}(?=")/g;

/**
 * The start of a comment that doesn't end on the same line, after text or after the tag of a link or folder. Some
 * programs don't escape titles, and a comment would swallow all bookmarks below.
 */
const COMMENT_IN_WORDS = /<(?=!(?:--|\[CDATA\[)(?![^\n]{0,500}(?:--|\]\])>))(?<=(?:[^>\s][ \t]*|<(?:a\s|h3)[^<]*>)<)/gi;

/** The maximum length of a tag, attribute or character reference */
const MAX_NAME_LENGTH = 1000;

/**
 * Line breaks written as character references belong to a name, all others only to the markup. These characters replace
 * the former during parsing.
 */
const SPELLED_OUT: Readonly<Record<string, string>> = { "\n": "\uFDD0", "\r": "\uFDD1" };
const MEANT = /[\uFDD0\uFDD1]/g;

function asWritten(text: string): string {
  return text.replace(MEANT, (mark) => (mark === "\uFDD0" ? "\n" : "\r"));
}

function oneLine(text: string): string {
  if (!/[\n\r]/.test(text)) return asWritten(text);
  const lines = text.split(/[\n\r]+/);
  const words = lines.map((line, index) => {
    if (!index) return line.trimEnd();
    return index === lines.length - 1 ? line.trimStart() : line.trim();
  });
  return asWritten(words.filter(Boolean).join(" "));
}

/** Other programs separate tags with commas, and allow spaces in them. */
function tagsOf(attributes: ReadonlyMap<string, string>): string {
  const own = attributes.get("data-dovenix-tags");
  if (own) return own;
  const tags = attributes.get("tags")?.split(",") ?? [];
  if (tags.some((tag) => tag.trim())) return writeTags(tags);
  const keywords = attributes.get("shortcuturl")?.split(",") ?? [];
  return writeTags(keywords.map((keyword) => keyword.trim().replace(/\s+/g, "-")));
}

function addressOf(attributes: ReadonlyMap<string, string>): string {
  const address = attributes.get("href")?.trim() ?? "";
  return isScriptUrl(address) ? address : address.replace(/[\t\n\r]/g, "");
}

class BookmarkFileReader implements TokenizerCallbacks {
  readonly entries: BookmarkFileEntry[] = [];
  /**
   * Whether this is a bookmark file: it says so, or it contains a typical list, whose items start with their link or
   * heading, or a link with tags, which ordinary web pages don't have.
   */
  hasList = false;
  /** Whether a list or one of its items has just started */
  #isAtStart = false;
  readonly #tokenizer = new Tokenizer({ decodeEntities: true }, this);
  readonly #lists: List[] = [{ entries: this.entries, last: undefined }];
  #words: Words | undefined;
  /** The attributes of the current tag, if it is a heading or a link */
  #attributes: Map<string, string> | undefined;
  #tag = "";
  #attribute = "";
  #value = "";
  /** The element whose content is being skipped, and the depth of nested elements of the same kind */
  #skipped = { tag: "", depth: 0 };
  /** The current part, and the end of the previous one, in which a name may begin */
  #part = "";
  #before = "";
  /** The offset of the current part, because the tokenizer counts from the start of the markup */
  #start = 0;

  read(markup: string): void {
    const part = markup.replace(ICON_DATA, "$1").replace(COMMENT_IN_WORDS, "&lt;");
    this.#start += this.#part.length;
    this.#before = (this.#before + this.#part).slice(-MAX_NAME_LENGTH);
    this.#part = part;
    this.#tokenizer.write(part);
  }

  /**
   * Whether a tag belongs to a title or description. Some programs don't escape them, and a title about the `<script>`
   * tag must not swallow everything below it.
   */
  isInForeignContext(): boolean {
    return this.#words !== undefined && this.#lists.length > 1;
  }

  end(): void {
    this.#tokenizer.end();
    this.#endWords();
  }

  #textAt(start: number, end: number): string {
    const from = start - this.#start;
    const to = end - this.#start;
    if (from >= 0) return this.#part.slice(from, to);
    return this.#before.slice(from, Math.min(to, 0) || undefined) + this.#part.slice(0, Math.max(to, 0));
  }

  get #list(): List {
    return this.#lists.at(-1)!;
  }

  #nameAt(start: number, end: number): string {
    return this.#textAt(start, end).toLowerCase();
  }

  onopentagname(start: number, end: number): void {
    this.#tag = this.#nameAt(start, end);
    this.#attributes = this.#tag === "a" || this.#tag === "h3" ? new Map() : undefined;
  }

  onattribname(start: number, end: number): void {
    const name = this.#attributes ? this.#nameAt(start, end) : "";
    this.#attribute = ATTRIBUTES.has(name) ? name : "";
    this.#value = "";
  }

  onattribdata(start: number, end: number): void {
    if (this.#attribute) this.#value += this.#textAt(start, end);
  }

  onattribentity(codePoint: number): void {
    if (this.#attribute) this.#value += String.fromCodePoint(codePoint);
  }

  onattribend(): void {
    if (this.#attribute && !this.#attributes?.has(this.#attribute)) {
      this.#attributes?.set(this.#attribute, this.#value);
    }
  }

  onopentagend(): void {
    const tag = this.#tag;
    if (this.#skipped.depth) {
      if (tag === this.#skipped.tag) this.#skipped.depth++;
      return;
    }
    if (SKIPPED.has(tag) && this.isInForeignContext()) {
      this.#words!.text += `<${tag}>`;
      return;
    }
    if (SKIPPED.has(tag)) {
      this.#skipped = { tag, depth: 1 };
      return;
    }
    if (ENDS_WORDS.has(tag)) this.#endWords();
    const isAtStart = this.#isAtStart;
    this.#isAtStart = tag === "dl" || tag === "dt" || (tag === "p" && isAtStart);
    // A link in a description is a part of it.
    if (this.#words) return;
    if (tag === "dl") this.#openList();
    else if (tag === "dd") this.#beginDescription();
    else if (this.#attributes) {
      if (this.#attributes.has("tags") || (isAtStart && this.#lists.length > 1)) this.hasList = true;
      this.#beginEntry(tag, this.#attributes);
    }
  }

  onselfclosingtag(): void {
    this.onopentagend();
  }

  onclosetag(start: number, end: number): void {
    const tag = this.#nameAt(start, end);
    if (this.#skipped.depth) {
      if (tag === this.#skipped.tag) this.#skipped.depth--;
      return;
    }
    if (tag === this.#words?.tag || ENDS_WORDS.has(tag)) this.#endWords();
    if (tag === "dl" && this.#lists.length > 1) this.#lists.pop();
  }

  ontext(start: number, end: number): void {
    if (this.#words && !this.#skipped.depth) this.#words.text += this.#textAt(start, end);
  }

  ontextentity(codePoint: number): void {
    if (!this.#words || this.#skipped.depth) return;
    const character = String.fromCodePoint(codePoint);
    this.#words.text += SPELLED_OUT[character] ?? character;
  }

  oncdata(): void {}
  oncomment(): void {}

  ondeclaration(start: number, end: number): void {
    if (/^doctype\s+netscape-bookmark/i.test(this.#textAt(start, end))) this.hasList = true;
  }

  onend(): void {}
  onprocessinginstruction(): void {}

  #endWords(): void {
    const words = this.#words;
    this.#words = undefined;
    words?.take(words.text);
  }

  /** A list belongs to the heading before it. Without one, it isn't a folder. */
  #openList(): void {
    const list = this.#list;
    const folder = list.last?.type === "folder" && this.#lists.length < MAX_LISTS ? list.last : undefined;
    list.last = undefined;
    this.#lists.push({ entries: folder?.children ?? list.entries, last: undefined });
  }

  #beginDescription(): void {
    const entry = this.#list.last;
    if (!entry) return;
    const take = (text: string) => {
      entry.description ||= asWritten(text.trim());
    };
    this.#words = { tag: "dd", text: "", take };
  }

  #beginEntry(tag: string, attributes: ReadonlyMap<string, string>): void {
    const entry: BookmarkFileEntry = {
      type: tag === "a" ? "link" : "folder",
      name: "",
      address: tag === "a" ? addressOf(attributes) : "",
      description: attributes.get("data-dovenix-description") ?? "",
      tags: tagsOf(attributes),
      notes: attributes.get("data-dovenix-notes") ?? "",
      children: [],
    };
    const list = this.#list;
    list.entries.push(entry);
    list.last = entry;
    const take = (text: string) => {
      entry.name = oneLine(text);
    };
    this.#words = { tag, text: "", take };
  }
}

/** The entries in some markup; none if it has no headings and no links */
export function parseBookmarkFile(markup: string): BookmarkFileEntry[] {
  const reader = new BookmarkFileReader();
  reader.read(markup);
  reader.end();
  return reader.entries;
}

/**
 * The same for a long text, in parts split at any position. Resolves with no entries if it is an ordinary web page, and
 * with undefined if it isn't markup at all. `nextTurn` is called after each part, to keep the page responsive
 * (`startLongTask`).
 */
export async function readBookmarkFile(
  parts: readonly string[],
  nextTurn: () => Promise<void> | undefined,
): Promise<BookmarkFileEntry[] | undefined> {
  if (
    !parts
      .find((part) => part.trim())
      ?.trimStart()
      .startsWith("<")
  )
    return undefined;
  const reader = new BookmarkFileReader();
  for (const part of parts) {
    reader.read(part);
    await nextTurn();
  }
  reader.end();
  return reader.hasList ? reader.entries : [];
}
