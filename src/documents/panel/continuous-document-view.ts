/**
 * The panel of a document: the frame with the editing surface in it. It passes changes from elsewhere to the surface,
 * merges them while the user is composing, and reports edits to its owner.
 */
import type { PanelStrip } from "../../lists/index.ts";
import { ContinuousEditor } from "../editor/index.ts";
import { type DocumentValue, mergeDocumentValues } from "../model/index.ts";
import type { DocumentView, DocumentViewOptions } from "../store/index.ts";
import { allInSight } from "./in-sight.ts";
import { SectionControls } from "./section-controls.ts";
import { TextDocumentView } from "./text-document-view.ts";

export class ContinuousDocumentView extends TextDocumentView implements DocumentView {
  /** Replaced when `editable` changes */
  core: ContinuousEditor;
  /** The value last shown by the surface. While the user is composing, `value` may be newer. */
  displayedValue: DocumentValue;
  readonly #options: DocumentViewOptions;

  constructor(options: DocumentViewOptions) {
    super(options);
    this.#options = options;
    this.displayedValue = options.value;
    this.content.classList.add("is-continuous");
    this.core = this.#makeEditor();
    this.#draw();
  }

  get headline(): HTMLElement | null {
    return this.core.element.querySelector("[data-title]");
  }

  render(): void {
    if (this.core.readOnly === this.editable) {
      this.core.destroy();
      this.core = this.#makeEditor();
      this.displayedValue = this.value;
    }
    this.#draw();
  }

  receive(value: DocumentValue): void {
    this.value = value;
    if (this.#bring(value)) this.displayedValue = value;
    this.updateHistory();
  }

  restore(direction: -1 | 1): void {
    if (this.editable) this.core.undo(direction > 0);
  }

  forgetHistory(): void {
    this.core.history.length = this.core.redo.length = 0;
    this.updateHistory();
  }

  override updateHistory(): void {
    super.updateHistory();
    this.undoButton.disabled = !this.core.history.length;
    this.redoButton.disabled = !this.core.redo.length;
    const { sections } = this.value;
    const [first] = sections;
    const isBlank = sections.length === 1 && first?.type === "paragraph" && !first.text;
    this.core.container.classList.toggle("is-blank", isBlank);
  }

  focus(): void {
    if (!this.editable) return;
    const start = { key: "title", offset: 0 };
    this.core.element.focus({ preventScroll: true });
    this.core.restoreSelection({ anchor: start, focus: start });
  }

  override destroy(): void {
    this.core.destroy();
    super.destroy();
  }

  #makeEditor(): ContinuousEditor {
    const { acceptsValue, bookmarks, labels } = this.#options;
    const editor = new ContinuousEditor({
      document,
      acceptsValue,
      labels: { ...labels, checklist: labels.listItem },
      bookmarks: bookmarks ?? null,
      readOnly: !this.editable,
      value: this.value,
      createControls: (core) => new SectionControls(core, this.sectionMenu, labels),
      onChange: (value) => this.#applyEdit(value),
    });
    // Shows what has arrived in the meantime, even if composing was canceled and nothing has changed here.
    editor.listen("compositionend", () => this.receive(this.value));
    editor.container.style.setProperty("--write-here", JSON.stringify(labels.write));
    this.content.append(editor.container, this.iconControls);
    return editor;
  }

  #draw(): void {
    this.element.classList.toggle("is-editable", this.editable);
    this.undoButton.hidden = this.redoButton.hidden = !this.editable;
    this.renderIconControls();
    this.updateHistory();
  }

  /**
   * Passes changes from elsewhere to the surface. The line that the user is writing or reading keeps its position on
   * the screen.
   */
  #bring(value: DocumentValue): boolean {
    const { element } = this.core;
    const { focusNode } = getSelection()!;
    const seen = allInSight(element.querySelectorAll("[data-field]"));
    const written = seen.filter((field) => field.contains(focusNode));
    const lines = [...written, ...seen].map((field) => ({ field, top: field.getBoundingClientRect().top }));
    const isShown = this.core.receive(value);
    const line = lines.find(({ field }) => field.isConnected);
    const way = () => (line ? line.field.getBoundingClientRect().top - line.top : 0);
    // Browsers adjust the scroll position themselves, but not at the beginning of a document or while lists are sticky.
    if (!way()) return isShown;
    if (this.overlay) this.overlay.scrollTop += way();
    else element.closest<PanelStrip>("#menuStack")?.places.scroll(element, way);
    return isShown;
  }

  #applyEdit(value: DocumentValue): void {
    const merged =
      this.displayedValue === this.value ? value : mergeDocumentValues(this.displayedValue, value, this.value);
    this.value = this.displayedValue = merged;
    if (merged !== value) this.#bring(merged);
    this.#options.onChange(merged);
    this.updateHistory();
  }
}
