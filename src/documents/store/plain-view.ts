/**
 * A document as plain text: its title, and a line for each paragraph and each item of a list. It stands in panels until there is an
 * editor for more.
 */
import type { DocumentSection, DocumentValue } from "../model/index.ts";
import { newDocumentId } from "../model/index.ts";
import type { DocumentView, DocumentViewOptions, DocumentViewState } from "./open-document.ts";

/** Line breaks within a paragraph. */
const SOFT_BREAK = "\u2028";

interface Line {
  text: string;
  /** The section that it belongs to. */
  section: DocumentSection;
  /** The item, in lists. */
  item?: string;
}

function linesOf({ sections }: DocumentValue): Line[] {
  const line = (text: string) => text.replaceAll("\n", SOFT_BREAK);
  return sections.flatMap((section): Line[] => {
    if (section.type === "list") return section.items.map(({ id, text }) => ({ text: line(text), section, item: id }));
    return [{ text: line(section.type === "bookmark" ? section.title || section.url : section.text), section }];
  });
}

/** The sections after somebody has written: lines that stay keep theirs, and new ones are paragraphs. */
function sectionsFrom(value: DocumentValue, texts: readonly string[]): DocumentSection[] {
  const lines = linesOf(value);
  const shorter = Math.min(lines.length, texts.length);
  let start = 0;
  while (start < shorter && lines[start]!.text === texts[start]) start++;
  let end = 0;
  while (end < shorter - start && lines.at(-1 - end)!.text === texts.at(-1 - end)) end++;
  const middle = texts.slice(start, texts.length - end);
  const old = lines.slice(start, lines.length - end);
  const next: Line[] = [
    ...lines.slice(0, start),
    ...middle.map((text, index) => {
      const line = old[index];
      if (line && line.section.type !== "bookmark") return { ...line, text };
      return { text, section: { id: newDocumentId(), type: "paragraph", text } as const };
    }),
    ...lines.slice(lines.length - end),
  ];
  const sections: DocumentSection[] = [];
  for (const { item, section, text: shown } of next) {
    const text = shown.replaceAll(SOFT_BREAK, "\n");
    const last = sections.at(-1);
    if (section.type === "list") {
      const known = section.items.find(({ id }) => id === item)!;
      const entry = known.text === text ? known : { ...known, text };
      if (last?.id === section.id && last.type === "list") {
        sections[sections.length - 1] = { ...last, items: [...last.items, entry] };
      } else sections.push({ ...section, items: [entry] });
    } else if (section.type === "bookmark" || section.text === text) sections.push(section);
    else sections.push({ ...section, text });
  }
  return sections;
}

export class PlainDocumentView implements DocumentView {
  readonly element = document.createElement("div");
  readonly bar = document.createElement("div");
  readonly content = document.createElement("div");
  readonly core = undefined;
  editable: boolean;
  readonly #options: DocumentViewOptions;
  readonly #status = document.createElement("p");
  readonly #title = document.createElement("input");
  readonly #text = document.createElement("textarea");
  #value: DocumentValue;

  constructor(options: DocumentViewOptions) {
    const { editable, labels, value } = options;
    this.#options = options;
    this.editable = editable;
    this.#value = value;
    this.element.className = "text-document-view";
    this.bar.className = "text-document-bar";
    this.#status.className = "text-document-status";
    this.#status.role = "status";
    this.#title.placeholder = this.#title.ariaLabel = labels.headline;
    this.#text.ariaLabel = labels.document;
    this.#text.rows = 20;
    this.content.append(this.#title, this.#text);
    this.element.append(this.#status, this.content);
    // The keys of the lists mean nothing here.
    this.element.addEventListener("keydown", (event) => event.stopPropagation());
    this.content.addEventListener("input", () => this.#read());
    this.render();
  }

  render(): void {
    this.#title.readOnly = this.#text.readOnly = !this.editable;
    this.#show();
  }

  receive(value: DocumentValue): void {
    this.#value = value;
    this.#show();
  }

  showState(state: DocumentViewState): void {
    this.element.dataset["saveState"] = state;
    this.#status.textContent = this.#options.labels[state];
  }

  forgetHistory(): void {}

  focus(): void {
    this.#title.focus();
  }

  destroy(): void {
    this.element.remove();
  }

  #show(): void {
    const text = linesOf(this.#value)
      .map((line) => line.text)
      .join("\n");
    if (this.#title.value !== this.#value.title) this.#title.value = this.#value.title;
    if (this.#text.value === text) return;
    const { selectionEnd, selectionStart } = this.#text;
    this.#text.value = text;
    if (document.activeElement === this.#text) this.#text.setSelectionRange(selectionStart, selectionEnd);
  }

  #read(): void {
    const next = { title: this.#title.value, sections: sectionsFrom(this.#value, this.#text.value.split("\n")) };
    if (!this.#options.acceptsValue(next)) {
      this.#show();
      return;
    }
    this.#value = next;
    this.#options.onChange(next);
  }
}
