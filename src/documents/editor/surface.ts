/**
 * The elements of the editor. `draw` updates only elements that differ from the document, because spell checking,
 * corrections and accent menus rely on the existing nodes. `read` looks only at elements that have changed since.
 */
import { commonEnds } from "../../../shared/language/index.ts";
import {
  type DocumentListItem,
  type DocumentListSection,
  type DocumentSection,
  type DocumentTextType,
  type DocumentValue,
  newDocumentId,
  withSectionIds,
} from "../model/index.ts";
import { TITLE } from "./editor-fields.ts";
import type { EditorBookmarks, EditorLabels } from "./editor-types.ts";
import { elementPlainText, htmlToDocumentBlocks } from "./html-blocks.ts";
import { CARD, CARET_HOLDER } from "./positions.ts";
import { makeParagraph, orEmptyParagraph } from "./structural-edits.ts";

const TEXT_TAGS: Readonly<Record<DocumentTextType, string>> = {
  paragraph: "p",
  heading: "h2",
  subheading: "h3",
  quote: "blockquote",
};
const TYPES = new Map(Object.entries(TEXT_TAGS).map(([type, tag]) => [tag, type as DocumentTextType]));
/** Remain sections when their text is deleted */
const STAY_EMPTY = new Set([...TYPES.keys(), "h1", "div"]);

const OBSERVED = { attributes: true, characterData: true, childList: true, subtree: true };

export interface SurfaceOptions {
  readonly document: Document;
  readonly labels: EditorLabels;
  readonly readOnly: boolean;
  readonly bookmarks: EditorBookmarks | null;
  /** Called by the remove button of a card. */
  readonly removeCard: (sectionId: string) => void;
  /** Called when anything in the surface has changed. */
  readonly onTouch: (records: readonly MutationRecord[]) => void;
}

/** Sets or removes an attribute. Returns whether it has changed. */
function setAttribute(element: Element, name: string, value: string | undefined): boolean {
  if ((element.getAttribute(name) ?? undefined) === value) return false;
  if (value === undefined) element.removeAttribute(name);
  else element.setAttribute(name, value);
  return true;
}

/** Hebrew, Arabic and similar scripts */
const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;

/**
 * Sets the field's key, and marks fields with right-to-left text. Asking the browser for the direction of every line
 * would make typing slow in long documents.
 */
function markField(element: Element, key: string, text: string): void {
  setAttribute(element, "data-field", key);
  setAttribute(element, "data-right-to-left", RIGHT_TO_LEFT.test(text) ? "" : undefined);
}

/**
 * Whether an element contains exactly this text, in any number of nodes. A final line break only keeps the last line
 * open.
 */
function holdsText(holder: Element, text: string): boolean {
  let held = "";
  let isHeldOpen = false;
  for (let node = holder.firstChild; node; node = node.nextSibling) {
    if (isHeldOpen) return false;
    if (node instanceof Text) held += node.data;
    else if (node.nodeName === "BR") isHeldOpen = true;
    else return false;
  }
  return held === text && (isHeldOpen || !needsBreak(text));
}

const needsBreak = (text: string) => !text || text.endsWith("\n");

export class Surface {
  readonly element: HTMLElement;
  readonly cards = new Map<string, HTMLElement>();
  readonly #options: SurfaceOptions;
  readonly #observer: MutationObserver;
  /** Children of `element` that may have changed since they were drawn */
  readonly #touched = new Set<Node>();
  /** The section that each child was drawn for */
  readonly #drawn = new Map<Element, DocumentSection>();
  #elements = new Map<string, HTMLElement>();
  #value: DocumentValue = { title: "", sections: [] };
  #title: HTMLElement;
  #hasChanged = false;
  /** The browser has added, removed or moved children of `element`. */
  #isDisturbed = false;

  constructor(options: SurfaceOptions) {
    const { document, labels, readOnly } = options;
    this.#options = options;
    this.element = document.createElement("div");
    this.element.className = "continuous-editor";
    this.element.contentEditable = `${!readOnly}`;
    // If the browser translated the text, the translation would be saved.
    this.element.translate = false;
    this.element.role = "textbox";
    this.element.ariaMultiLine = "true";
    this.element.ariaReadOnly = readOnly ? "true" : null;
    this.element.ariaLabel = labels.document ?? "Document";
    this.#title = this.#make("h1");
    this.#observer = new MutationObserver((records) => {
      this.#gather(records);
      options.onTouch(records);
    });
    this.#observer.observe(this.element, OBSERVED);
  }

  /** Processes all changes until now. */
  gather(): void {
    this.#gather(this.#observer.takeRecords());
  }

  /** Marks a change that the observer can't see, such as a checked box. */
  touch(node: Node): void {
    let child = node;
    while (child.parentNode && child.parentNode !== this.element) child = child.parentNode;
    // Cards manage their own content.
    if (!(child instanceof Element && child.matches(CARD))) this.#touched.add(child);
  }

  /** Changes elements without marking them as changed, so nothing is read back. */
  decorate(change: () => void): void {
    this.gather();
    change();
    this.#observer.takeRecords();
  }

  /** Hides the title's placeholder, which would overlap text that is being composed. */
  hidePlaceholder(): void {
    this.decorate(() => this.#title.removeAttribute("data-placeholder"));
    this.#touched.add(this.#title);
  }

  destroy(): void {
    for (const card of this.cards.values()) this.#options.bookmarks?.release(card);
    this.cards.clear();
    this.#observer.disconnect();
    this.element.remove();
  }

  #gather(records: readonly MutationRecord[]): void {
    for (const { addedNodes, removedNodes, target } of records) {
      if (target !== this.element) this.touch(target);
      else if (addedNodes.length + removedNodes.length) {
        this.#isDisturbed = true;
        for (const node of [...addedNodes, ...removedNodes]) this.#touched.add(node);
      }
    }
  }

  /** Draws a value. Returns whether elements of sections were added, removed or moved. */
  draw(value: DocumentValue): boolean {
    this.gather();
    this.#hasChanged = false;
    if (
      this.#value.title !== value.title ||
      this.#title.parentNode !== this.element ||
      this.#touched.has(this.#title)
    ) {
      this.#drawTitle(value.title);
    }
    const { sections: old } = this.#value;
    const isInPlace =
      !this.#isDisturbed &&
      old.length === value.sections.length &&
      value.sections.every((section, index) => {
        const before = old[index]!;
        return section === before || (section.id === before.id && section.type === before.type);
      });
    if (isInPlace) this.#drawInPlace(value.sections, old);
    else this.#drawAll(value);
    this.#value = value;
    this.#touched.clear();
    this.#isDisturbed = false;
    this.#observer.takeRecords();
    return this.#hasChanged;
  }

  /** The fast path for typing: all sections are the same, and only some texts have changed. */
  #drawInPlace(sections: readonly DocumentSection[], old: readonly DocumentSection[]): void {
    const touched = new Set(Array.from(this.#touched, (node) => this.#drawn.get(node as Element)?.id));
    for (const [index, section] of sections.entries()) {
      if (section === old[index] && !touched.has(section.id)) continue;
      const before = this.#elements.get(section.id)!;
      const element = this.#drawSection(before, section);
      if (element === before) continue;
      before.replaceWith(element);
      this.#elements.set(section.id, element);
      this.#hasChanged = true;
    }
  }

  #drawAll(value: DocumentValue): void {
    if (this.cards.size) this.#releaseCards(value);
    const elements = new Map<string, HTMLElement>();
    const wanted: Node[] = [this.#title];
    for (const [index, section] of value.sections.entries()) {
      const old = this.#elements.get(section.id);
      const isDrawn = old && !this.#touched.has(old) && this.#drawn.get(old) === section;
      const element = isDrawn ? old : this.#drawSection(old, section);
      elements.set(section.id, element);
      wanted.push(element);
      const next = value.sections[index + 1];
      if (section.type === "bookmark" && (!next || next.type === "bookmark")) wanted.push(this.#caretHolder(element));
    }
    for (const [id, element] of this.#elements) if (elements.get(id) !== element) this.#drawn.delete(element);
    this.#elements = elements;
    this.#hasChanged = this.#arrange(this.element, wanted);
  }

  #caretHolder(card: HTMLElement): Text {
    const old = card.nextSibling;
    if (old instanceof Text && old.data === CARET_HOLDER) return old;
    return this.#options.document.createTextNode(CARET_HOLDER);
  }

  #releaseCards({ sections }: DocumentValue): void {
    const left = new Set(sections.flatMap(({ id, type }) => (type === "bookmark" ? [id] : [])));
    for (const [id, card] of this.cards) {
      if (left.has(id)) continue;
      this.#options.bookmarks?.release(card);
      this.cards.delete(id);
    }
  }

  #make(tag: string): HTMLElement {
    return this.#options.document.createElement(tag);
  }

  /** Sets the children of an element, with as few moves as possible. */
  #arrange(parent: Element, wanted: readonly Node[]): boolean {
    const kept = new Set(wanted);
    let next = parent.firstChild;
    let hasChanged = false;
    const remove = (node: Node) => {
      parent.removeChild(node);
      hasChanged = true;
    };
    for (const node of wanted) {
      while (next && (!kept.has(next) || (next !== node && next.nextSibling === node))) {
        const gone = next;
        next = next.nextSibling;
        remove(gone);
      }
      if (next === node) next = next.nextSibling;
      else {
        parent.insertBefore(node, next);
        hasChanged = true;
      }
    }
    while (next) {
      const gone = next;
      next = next.nextSibling;
      remove(gone);
    }
    return hasChanged;
  }

  #drawText(holder: Element, text: string): void {
    if (holdsText(holder, text)) return;
    const [node, other] = holder.childNodes;
    if (node instanceof Text && !other && !needsBreak(text)) {
      // Replacing the node would move the caret to the start of the text.
      const { end, start } = commonEnds(node.data, text);
      node.replaceData(start, node.length - start - end, text.slice(start, text.length - end));
      return;
    }
    holder.replaceChildren(...(text ? [text] : []), ...(needsBreak(text) ? [this.#make("br")] : []));
  }

  #drawTitle(title: string): void {
    setAttribute(this.#title, "data-title", "");
    markField(this.#title, TITLE, title);
    setAttribute(this.#title, "data-placeholder", title ? undefined : (this.#options.labels.headline ?? "Headline"));
    this.#drawText(this.#title, title);
  }

  #drawSection(old: HTMLElement | undefined, section: DocumentSection): HTMLElement {
    const element =
      section.type === "bookmark"
        ? this.#drawCard(section)
        : section.type === "list"
          ? this.#drawList(old, section)
          : this.#reuse(old, TEXT_TAGS[section.type]);
    setAttribute(element, "data-section", section.id);
    if (section.type !== "list") markField(element, section.id, "text" in section ? section.text : "");
    if ("text" in section) this.#drawText(element, section.text);
    if (old && old !== element) this.#drawn.delete(old);
    this.#drawn.set(element, section);
    return element;
  }

  #reuse(old: HTMLElement | undefined, tag: string): HTMLElement {
    return old?.localName === tag && !old.matches(CARD) ? old : this.#make(tag);
  }

  #drawList(old: HTMLElement | undefined, section: DocumentListSection): HTMLElement {
    const list = this.#reuse(old, section.style === "numbered" ? "ol" : "ul");
    setAttribute(list, "data-list-style", section.style);
    const items = new Map(Array.from(list.children, (item) => [item.getAttribute("data-field"), item]));
    this.#arrange(
      list,
      section.items.map((item) => this.#drawItem(items.get(item.id), item, section.style === "checklist")),
    );
    return list;
  }

  #drawItem(old: Element | undefined, item: DocumentListItem, hasBox: boolean): Element {
    const element = old?.localName === "li" ? old : this.#make("li");
    markField(element, item.id, item.text);
    const [first, second] = element.childNodes;
    const isBoxed = first instanceof HTMLInputElement && second instanceof HTMLSpanElement;
    if (!hasBox) {
      this.#drawText(element, item.text);
      return element;
    }
    const box = isBoxed ? first : (this.#make("input") as HTMLInputElement);
    const text = isBoxed ? second : this.#make("span");
    if (!isBoxed) {
      box.type = "checkbox";
      box.contentEditable = "false";
      box.disabled = this.#options.readOnly;
      // The checkbox is labeled by its line; this label is for empty lines.
      box.ariaLabel = this.#options.labels.checklist ?? "Done";
      box.ariaLabelledByElements = [text];
    }
    if (box.checked !== item.checked) box.checked = item.checked;
    this.#drawText(text, item.text);
    this.#arrange(element, [box, text]);
    return element;
  }

  #drawCard(section: DocumentSection & { type: "bookmark" }): HTMLElement {
    const { bookmarks, readOnly, removeCard } = this.#options;
    let card = this.cards.get(section.id);
    if (!card) {
      card = this.#make("div");
      card.contentEditable = "false";
      card.tabIndex = 0;
      card.setAttribute("data-bookmark-card", "");
      this.cards.set(section.id, card);
    }
    if (bookmarks) bookmarks.renderCard(card, section, readOnly ? null : () => removeCard(section.id));
    else card.textContent = section.title || section.url;
    return card;
  }

  /** Reads the document from the elements. Untouched sections are returned as the same objects. */
  read(): DocumentValue {
    this.gather();
    if (!this.#touched.size) return this.#value;
    const takeId = this.#idTaker();
    const title =
      this.#title.parentNode === this.element
        ? this.#title
        : Array.from(this.element.children).find((child) => child.hasAttribute("data-title"));
    const sections: DocumentSection[] = [];
    for (let node = this.element.firstChild; node; node = node.nextSibling) {
      const section = this.#touched.has(node) ? undefined : this.#drawn.get(node as Element);
      if (node === title) continue;
      if (section) sections.push(section);
      else if (node instanceof Text) {
        const text = node.data.replaceAll(CARET_HOLDER, "");
        if (text.trim()) sections.push(makeParagraph(text));
      } else if (node instanceof HTMLElement) sections.push(...this.#readElement(node, takeId));
    }
    const isTitleUntouched = title === this.#title && !this.#touched.has(title);
    return {
      title: isTitleUntouched ? this.#value.title : title ? elementPlainText(title) : "",
      sections: orEmptyParagraph(sections),
    };
  }

  /**
   * Returns a function that assigns ids: that of the element, unless it is already in use. The ids of untouched
   * sections are reserved.
   */
  #idTaker(): (id?: string | null, element?: Element) => string {
    let free: Set<string> | undefined;
    const findFree = () => {
      const ids = new Set<string>();
      for (const section of this.#value.sections) {
        const element = this.#elements.get(section.id)!;
        if (element.parentNode === this.element && !this.#touched.has(element)) continue;
        ids.add(section.id);
        if (section.type === "list") for (const { id } of section.items) ids.add(id);
      }
      return ids;
    };
    return (id, element) => {
      // The common case: the text of one section has changed.
      if (id && element && !this.#isDisturbed && this.#elements.get(id) === element) return id;
      free ??= findFree();
      return id && free.delete(id) ? id : newDocumentId();
    };
  }

  #readElement(element: HTMLElement, takeId: (id?: string | null, element?: Element) => string): DocumentSection[] {
    const { localName: tag } = element;
    const sectionId = element.dataset.section;
    const old = sectionId ? this.#value.sections.find(({ id }) => id === sectionId) : undefined;
    if (old?.type === "bookmark" && this.cards.get(old.id) === element) {
      takeId(old.id);
      return [old];
    }
    const type = TYPES.get(tag);
    if (type) return [{ id: takeId(sectionId, element), type, text: elementPlainText(element) }];
    if (tag === "ul" || tag === "ol") {
      const id = takeId(sectionId);
      const items = readItems(element, takeId);
      const style = element.dataset.listStyle === "checklist" ? "checklist" : tag === "ol" ? "numbered" : "bullet";
      return items.length ? [{ id, type: "list", style, items }] : [];
    }
    const blocks = htmlToDocumentBlocks(element.outerHTML, this.#options.document).filter(
      (block) => block.type !== "clipboard-bookmark",
    );
    const read = withSectionIds(blocks, takeId);
    if (read[0]) return [{ ...read[0], id: takeId(sectionId) }, ...read.slice(1)];
    if (!STAY_EMPTY.has(tag)) return [];
    return [{ id: takeId(sectionId), type: old && "text" in old ? old.type : "paragraph", text: "" }];
  }
}

/** The text of a list item without its checkbox, wherever the browser has put it */
function readItems(list: Element, takeId: (id?: string | null) => string): DocumentListItem[] {
  return Array.from(list.childNodes).flatMap((node): DocumentListItem[] => {
    if (!(node instanceof HTMLLIElement)) {
      const text = (node.textContent ?? "").trim();
      return text ? [{ id: takeId(), text, checked: false }] : [];
    }
    const box = node.querySelector("input");
    const parts = Array.from(node.childNodes).filter((part) => part !== box);
    const text = parts.map((part, index) => {
      if (part.nodeName === "BR") return index < parts.length - 1 ? "\n" : "";
      return part instanceof Element ? elementPlainText(part) : (part.textContent ?? "");
    });
    return [{ id: takeId(node.dataset.field), text: text.join(""), checked: box?.checked ?? false }];
  });
}
