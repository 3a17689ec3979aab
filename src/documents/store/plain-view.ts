/** A document without any tools around it: the editing surface, and the word that says whether it is saved. */
import { ContinuousEditor } from "../editor/index.ts";
import { type DocumentValue, mergeDocumentValues } from "../model/index.ts";
import type { DocumentView, DocumentViewOptions, DocumentViewState } from "./open-document.ts";

export class PlainDocumentView implements DocumentView {
  readonly element = document.createElement("div");
  readonly bar = document.createElement("div");
  readonly content = document.createElement("div");
  core: ContinuousEditor;
  editable: boolean;
  onRetry: (() => void) | undefined;
  readonly #options: DocumentViewOptions;
  readonly #status = document.createElement("p");
  readonly #retry = document.createElement("button");
  #value: DocumentValue;
  /** What the surface has shown last. While somebody composes, `#value` may be newer. */
  #shown: DocumentValue;

  constructor(options: DocumentViewOptions) {
    const { editable, labels, value } = options;
    this.#options = options;
    this.editable = editable;
    this.#value = this.#shown = value;
    this.element.className = "text-document-view";
    this.element.role = "group";
    this.element.ariaLabel = labels.document;
    this.bar.className = "text-document-bar";
    this.#status.className = "text-document-status";
    this.#status.role = "status";
    this.#retry.type = "button";
    this.#retry.textContent = labels.retry;
    this.#retry.hidden = true;
    this.#retry.addEventListener("click", () => this.onRetry?.());
    this.content.className = "text-document-content is-continuous";
    this.element.append(this.#status, this.#retry, this.content);
    // The keys of the lists mean nothing here.
    this.element.addEventListener("keydown", (event) => event.stopPropagation());
    this.core = this.#makeEditor();
  }

  render(): void {
    if (this.core.readOnly !== this.editable) return;
    this.core.destroy();
    this.core = this.#makeEditor();
  }

  receive(value: DocumentValue): void {
    this.#value = value;
    if (this.core.receive(value)) this.#shown = value;
  }

  showState(state: DocumentViewState): void {
    this.element.dataset["saveState"] = state;
    this.#status.textContent = this.#options.labels[state];
    this.#retry.hidden = state !== "failed";
  }

  forgetHistory(): void {
    this.core.history.length = this.core.redo.length = 0;
  }

  focus(): void {
    if (!this.editable) return;
    const start = { key: "title", offset: 0 };
    this.core.element.focus({ preventScroll: true });
    this.core.restoreSelection({ anchor: start, focus: start });
  }

  destroy(): void {
    this.core.destroy();
  }

  #makeEditor(): ContinuousEditor {
    const { acceptsValue, bookmarks, labels } = this.#options;
    const editor = new ContinuousEditor({
      document,
      acceptsValue,
      labels: { ...labels, checklist: labels.listItem },
      bookmarks: bookmarks ?? null,
      readOnly: !this.editable,
      value: this.#value,
      onChange: (value) => this.#takeEdit(value),
    });
    this.content.append(editor.container);
    return editor;
  }

  #takeEdit(value: DocumentValue): void {
    const merged = this.#shown === this.#value ? value : mergeDocumentValues(this.#shown, value, this.#value);
    this.#value = this.#shown = merged;
    if (merged !== value) this.core.receive(merged);
    this.#options.onChange(merged);
  }
}
