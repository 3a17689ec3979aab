/** Shows where others are writing: an outline with a name around the section, and their caret. */
import "./locks.css";
import type { SectionLock } from "../../../shared/protocol/index.ts";
import { TITLE_LOCK } from "../../../shared/protocol/index.ts";
import type { DocumentEditor } from "../store/index.ts";

const LOWEST_CARET = 12;

function sectionElement({ element }: DocumentEditor, key: string): HTMLElement | null {
  return element.querySelector(key === TITLE_LOCK ? "[data-title]" : `[data-section="${CSS.escape(key)}"]`);
}

/** The position of a character of a field on the screen */
function placeOfLetter(field: HTMLElement, offset: number): DOMRect {
  const text = field.querySelector(":scope > span") ?? field;
  const letters = document.createTreeWalker(text, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  range.selectNodeContents(text);
  range.collapse(true);
  for (let left = offset; letters.nextNode(); ) {
    const { length } = letters.currentNode as Text;
    range.setStart(letters.currentNode, Math.min(left, length));
    range.collapse(true);
    if (left <= length) break;
    left -= length;
  }
  const place = range.getClientRects()[0];
  return place ?? text.getBoundingClientRect();
}

export class LockMarks {
  readonly #editor: DocumentEditor;
  readonly #layer = document.createElement("div");

  constructor(editor: DocumentEditor) {
    this.#editor = editor;
    this.#layer.className = "document-carets";
    this.#layer.ariaHidden = "true";
    editor.container.append(this.#layer);
  }

  /** `revision`: the revision of the displayed document. Carets of another one may no longer be in the right place. */
  paint(locks: Readonly<Record<string, SectionLock>>, revision: number): void {
    const others = Object.entries(locks).filter(([, { token }]) => token === undefined);
    if (!others.length && !this.#layer.hasChildNodes()) return;
    const origin = this.#editor.container.getBoundingClientRect();
    const marks = others.flatMap(([key, { caret, name }]) => {
      const section = sectionElement(this.#editor, key);
      if (!section) return [];
      const { height, top } = section.getBoundingClientRect();
      const edge = document.createElement("div");
      edge.className = "document-section-occupied";
      edge.style.top = `${top - origin.top}px`;
      edge.style.height = `${height}px`;
      const label = document.createElement("span");
      label.textContent = name;
      edge.append(label);
      const isField = caret?.key === key || section.dataset["field"] === caret?.key;
      const field = isField
        ? section
        : section.querySelector<HTMLElement>(`[data-field="${CSS.escape(caret?.key ?? "")}"]`);
      if (!caret || !field || Number(caret.revision) !== revision) return [edge];
      const place = placeOfLetter(field, caret.offset);
      const mark = document.createElement("div");
      mark.className = "document-remote-caret";
      mark.style.left = `${place.left - origin.left}px`;
      mark.style.top = `${place.top - origin.top}px`;
      mark.style.height = `${Math.max(LOWEST_CARET, place.height)}px`;
      return [edge, mark];
    });
    this.#layer.replaceChildren(...marks);
  }

  remove(): void {
    this.#layer.remove();
  }
}
