/**
 * The editor for a whole document. The document's panel shows it, saves what it reports, and passes on changes by
 * others. The browser performs simple edits itself, above all typing; the editor then reads the changed elements and
 * corrects them if necessary. All edits that affect more than one field are computed on the document's value.
 */
import { MAX_DOCUMENT_ENTRIES } from "../../../shared/protocol/index.ts";
import type { PanelStrip } from "../../lists/index.ts";
import "./editor.css";
import {
  applySectionChanges,
  cloneDocumentValue,
  type DocumentBlock,
  type DocumentSection,
  type DocumentValue,
  describeSectionChanges,
  fitDocumentBlocks,
  normalizeDocumentValue,
  sameDocumentValue,
} from "../model/index.ts";
import { installBookmarkTransfers } from "./card-transfers.ts";
import {
  caretOfChange,
  fieldsOf,
  followInChange,
  followPoint,
  rangeOf,
  samePoint,
  sameSelection,
  TITLE,
} from "./editor-fields.ts";
import type {
  AdmitEdit,
  ContinuousEditorOptions,
  EditingRange,
  EditorBookmarks,
  EditorField,
  EditorLabels,
  EditorPoint,
  EditorRange,
  EditorSectionControls,
  EditorSelection,
  EditorTrace,
  HistoryEntry,
} from "./editor-types.ts";
import { installInput } from "./input.ts";
import { CARD, isInSameText, pointAt, positionOf } from "./positions.ts";
import {
  breakAt,
  buildInsertion,
  type Edit,
  orEmptyParagraph,
  replaceRange,
  withoutBookmarks,
  withoutCardsAtEnds,
} from "./structural-edits.ts";
import { Surface } from "./surface.ts";

const MAX_HISTORY = 50;

export class ContinuousEditor {
  readonly document: Document;
  /** Container of the surface and of the layers above it */
  readonly container: HTMLElement;
  /** The surface: the title, followed by an element for each section */
  readonly element: HTMLElement;
  readonly labels: EditorLabels;
  readonly bookmarks: EditorBookmarks | null;
  readonly readOnly: boolean;
  readonly sectionControls: EditorSectionControls | undefined;
  readonly releaseBookmarkTransfers: () => void;
  /** Newest last. Code that clears the history also has to update the buttons that depend on it. */
  readonly history: HistoryEntry[] = [];
  readonly redo: HistoryEntry[] = [];
  acceptsValue: ((value: DocumentValue) => boolean) | undefined;
  admitEdit: AdmitEdit | undefined;
  value: DocumentValue;
  composing = false;
  destroyed = false;
  /** The selection before the last input, until the input has been read */
  inputSelection: EditorSelection | null = null;

  readonly #surface: Surface;
  readonly #ending = new AbortController();
  readonly #onChange: ContinuousEditorOptions["onChange"];
  readonly #onTrace: ContinuousEditorOptions["onTrace"];
  #compositionSelection: EditorSelection | null = null;
  #fields: { readonly of: DocumentValue; readonly fields: EditorField[] } | undefined;

  constructor(options: ContinuousEditorOptions) {
    const { bookmarks = null, document, labels = {}, readOnly = false } = options;
    this.document = document;
    this.labels = labels;
    this.bookmarks = bookmarks;
    this.readOnly = readOnly;
    this.acceptsValue = options.acceptsValue;
    this.#onChange = options.onChange;
    this.#onTrace = options.onTrace;
    this.value = normalizeDocumentValue(options.value);
    this.#surface = new Surface({
      document,
      labels,
      readOnly,
      bookmarks,
      removeCard: (id) => this.removeBookmark(id),
      onTouch: (records) => this.#noticeTouch(records),
    });
    this.element = this.#surface.element;
    this.container = document.createElement("div");
    this.container.className = `continuous-editor-shell text-document${readOnly ? "" : " is-editable"}`;
    this.container.append(this.element);
    this.#surface.draw(this.value);
    if (!readOnly) this.sectionControls = options.createControls?.(this);
    installInput(this, this.#ending.signal);
    this.releaseBookmarkTransfers = installBookmarkTransfers(this);
    this.#listenToEdits();
    this.sectionControls?.render();
  }

  /** The bookmark cards by section id */
  get cards(): ReadonlyMap<string, HTMLElement> {
    return this.#surface.cards;
  }

  /**
   * Listens to an event of the text until the editor is destroyed. Events inside a card belong to the card, except for
   * keys pressed on the card itself.
   */
  listen<Type extends keyof HTMLElementEventMap>(
    type: Type,
    handler: (event: HTMLElementEventMap[Type]) => void,
  ): void {
    const handle = (event: HTMLElementEventMap[Type]) => {
      const target = event.target instanceof Element ? event.target : null;
      const card = target?.closest(CARD);
      if (!card || (type === "keydown" && card === target)) handler(event);
      else if (type === "keydown") event.stopPropagation();
    };
    this.element.addEventListener(type, handle, { signal: this.#ending.signal });
  }

  /** Reports how an input was handled, for debugging. */
  trace(action: string, event: Event | null, phase: string, extra: Readonly<Record<string, unknown>> = {}): void {
    if (!this.#onTrace) return;
    const { data, inputType } = (event ?? {}) as Partial<InputEvent>;
    const trace: EditorTrace = {
      action,
      phase,
      inputType: inputType ?? event?.type ?? "",
      cancelable: event?.cancelable ?? null,
      trusted: event?.isTrusted ?? null,
      textLength: data?.length ?? 0,
      ...extra,
    };
    this.#onTrace(trace);
  }

  /** The text fields of a value, in order */
  fields(value: DocumentValue = this.value): EditorField[] {
    if (value !== this.value) return fieldsOf(value);
    if (this.#fields?.of !== value) this.#fields = { of: value, fields: fieldsOf(value) };
    return this.#fields.fields;
  }

  /** The current selection; null if either end is outside the editor. */
  selection(): EditorSelection | null {
    const selection = this.document.getSelection();
    const { anchorNode, anchorOffset, focusNode, focusOffset } = selection ?? {};
    if (!selection?.rangeCount || !this.element.contains(anchorNode!) || !this.element.contains(focusNode!))
      return null;
    const range = selection.getRangeAt(0);
    const point = (node: Node, offset: number): EditorPoint => {
      const isEnd = !range.collapsed && node === range.endContainer && offset === range.endOffset;
      return pointAt(this.element, { node, offset }, isEnd);
    };
    const anchor = point(anchorNode!, anchorOffset!);
    return { anchor, focus: selection.isCollapsed ? anchor : point(focusNode!, focusOffset!) };
  }

  /**
   * Changes the selection, unless it is the same already: setting it again would interrupt the browser's own marking.
   */
  restoreSelection(selection: EditorSelection | null): void {
    if (!selection) return;
    const isCaret = samePoint(selection.anchor, selection.focus);
    const anchor = positionOf(this.element, selection.anchor, isCaret);
    const focus = positionOf(this.element, selection.focus, isCaret);
    const now = this.document.getSelection();
    const isInPlace = isInSameText(anchor, now?.anchorNode) && isInSameText(focus, now?.focusNode);
    if (isInPlace && sameSelection(selection, this.selection())) return;
    now?.setBaseAndExtent(anchor.node, anchor.offset, focus.node, focus.offset);
  }

  /** The selection with its start before its end */
  selectionRange(): EditorRange | null {
    const selection = this.selection();
    return selection && rangeOf(this.fields(), selection);
  }

  /** The selection as a range that text can be written to: cards at its ends are replaced by paragraphs. */
  editingRange(): EditingRange | null {
    const range = this.selectionRange();
    return range && withoutCardsAtEnds(this.value, range);
  }

  /** Changes classes or attributes of the surface without this counting as an edit. */
  decorate(change: () => void): void {
    this.#surface.decorate(change);
  }

  /** Draws the value. Elements that already show it are left alone. */
  render(): void {
    if (this.#surface.draw(this.value)) this.sectionControls?.render();
  }

  /** Applies an edit. Returns false if it was refused; nothing has changed then. */
  commit(
    next: DocumentValue,
    selection: EditorSelection | null = this.selection(),
    previous: EditorSelection | null = this.selection(),
  ): boolean {
    if (this.acceptsValue && !sameDocumentValue(this.value, next) && !this.acceptsValue(next)) {
      return this.#refuse(previous);
    }
    return this.applyEdit(next, selection, previous);
  }

  /** Applies an edit that is known to fit into the document. */
  applyEdit(
    next: DocumentValue,
    selection: EditorSelection | null,
    previous: EditorSelection | null = this.selection(),
  ): boolean {
    const value = normalizeDocumentValue(next);
    const old = this.value;
    const isChanged = !sameDocumentValue(old, value);
    if (isChanged) {
      const changes = describeSectionChanges(old, value);
      const retry = () => {
        if (this.destroyed) return;
        // Others may have changed the document since.
        const { sections, title } = this.value === old ? value : applySectionChanges(this.value, changes, "after");
        this.applyEdit({ title, sections: orEmptyParagraph(sections) }, selection);
      };
      if (this.admitEdit && !this.admitEdit(value, retry)) return this.#refuse(previous);
      const fields = fieldsOf(value);
      this.history.push({ ...changes, caret: caretOfChange(this.fields(), fields, selection?.focus) });
      this.#fields = { of: value, fields };
      if (this.history.length > MAX_HISTORY) this.history.shift();
      this.redo.length = 0;
      this.value = value;
    }
    this.render();
    this.restoreSelection(selection);
    if (isChanged) this.#onChange?.(cloneDocumentValue(value));
    return true;
  }

  #refuse(previous: EditorSelection | null): false {
    this.render();
    this.restoreSelection(previous);
    return false;
  }

  #apply(edit: Edit | undefined): boolean {
    if (!edit || !this.commit(edit.next, edit.selection)) return false;
    this.#showCaret();
    return true;
  }

  /** Scrolls to the line of the caret, as the browser does after its own edits. */
  #showCaret(): void {
    const { focusNode, focusOffset = 0 } = this.document.getSelection() ?? {};
    const holder = focusNode instanceof HTMLElement ? focusNode : focusNode?.parentElement;
    if (!focusNode || !holder || holder === this.element || !this.element.contains(holder)) return;
    // With sticky lists, a panel that has just grown has to be positioned before it can be scrolled to its end.
    const strip = this.element.closest<PanelStrip>("#menuStack");
    strip?.places.settle(strip.recordOf(this.element));
    const caret = this.document.createRange();
    caret.setStart(focusNode, focusOffset);
    const { bottom, top } = holder.getBoundingClientRect();
    const line = caret.getClientRects()[0] ?? { bottom, top };
    this.decorate(() => {
      holder.style.scrollMarginBlock = `${top - line.top}px ${line.bottom - bottom}px`;
      holder.scrollIntoView({ block: "nearest" });
      holder.style.scrollMarginBlock = "";
      if (!holder.getAttribute("style")) holder.removeAttribute("style");
    });
  }

  /** Undoes the last edit, or redoes it. */
  undo(redo = false): void {
    const [source, target] = redo ? [this.redo, this.history] : [this.history, this.redo];
    const entry = source.at(-1);
    if (this.readOnly || this.composing || !entry) return;
    const side = redo ? "after" : "before";
    const { sections, title } = applySectionChanges(this.value, entry, side);
    const next = normalizeDocumentValue({ title, sections: orEmptyParagraph(sections) });
    if (this.acceptsValue && !this.acceptsValue(next)) return;
    if (this.admitEdit && !this.admitEdit(next, () => this.undo(redo))) return;
    source.pop();
    const [before, after] = redo ? [this.value, next] : [next, this.value];
    // These positions refer to the text at that time; others may have written before them since.
    const caret = entry.caret && {
      before: followInChange(entry.caret.before, entry.before, before),
      after: followInChange(entry.caret.after, entry.after, after),
    };
    // Computes the entry for the opposite direction from the current text, because others may have changed it since.
    target.push({ ...describeSectionChanges(before, after), caret });
    let selection = this.selection();
    if (caret) {
      selection = { anchor: caret[side], focus: caret[side] };
      this.element.focus({ preventScroll: true });
    }
    this.value = next;
    this.render();
    this.restoreSelection(selection);
    this.#showCaret();
    this.#onChange?.(cloneDocumentValue(next));
  }

  /** Shows changes by others. Returns false while an input method composes text; then it has to be called again. */
  receive(value: DocumentValue): boolean {
    if (this.composing) return false;
    const next = normalizeDocumentValue(value);
    const old = this.value;
    if (sameDocumentValue(old, next)) {
      // The text is the same, but other code compares the objects.
      this.value = next;
      return true;
    }
    if (this.admitEdit) {
      const { ids, titleChanged } = describeSectionChanges(old, next);
      const changed = new Set(ids);
      const isLeft = (entry: HistoryEntry) =>
        !(entry.titleChanged && titleChanged) && !entry.ids.some((id) => changed.has(id));
      for (const stack of [this.history, this.redo]) stack.splice(0, stack.length, ...stack.filter(isLeft));
    }
    const selection = this.selection();
    const fields = this.fields();
    this.value = next;
    this.render();
    // Selecting text would take the focus from a menu or list.
    if (selection && (this.readOnly || this.document.activeElement === this.element)) {
      const now = this.fields();
      const [anchor, focus] = [selection.anchor, selection.focus].map((point) => followPoint(point, fields, now));
      this.restoreSelection({ anchor: anchor!, focus: focus! });
    }
    return true;
  }

  /** Handles Enter, or Shift+Enter with `lineBreak`. */
  insertBreak(lineBreak = false): void {
    const range = this.readOnly ? null : this.editingRange();
    if (!range) return;
    // Beside a card, the range already has a new paragraph.
    const isNew = range.value !== this.value && range.a.index === range.b.index;
    this.#apply(isNew ? replaceRange(range, "") : breakAt(range, lineBreak));
  }

  /** Replaces a selection across several fields with text. Returns false if the browser can do it. */
  typeAcrossFields(text: string): boolean {
    const range = this.editingRange();
    if (!range || (range.a.index === range.b.index && range.value === this.value)) return false;
    this.#apply(replaceRange(range, text));
    return true;
  }

  /** Replaces the selection or the given range with as many of these blocks as the document can take. */
  insert(blocks: readonly (DocumentBlock | DocumentSection)[], range = this.editingRange()): void {
    if (this.readOnly || !blocks.length || !range) return;
    const isInline = blocks.length === 1 && blocks[0]!.type === "paragraph" && range.a.index === range.b.index;
    const build = (some: readonly DocumentBlock[]): Edit | undefined => {
      const isTooMuch =
        some.length > MAX_DOCUMENT_ENTRIES ||
        some.some((block) => block.type === "list" && block.items.length > MAX_DOCUMENT_ENTRIES);
      if (isTooMuch) return;
      const edit = buildInsertion(some, range, isInline);
      return this.acceptsValue && !this.acceptsValue(edit.next) ? undefined : edit;
    };
    const edit = fitDocumentBlocks(blocks, build);
    if (edit && this.applyEdit(edit.next, edit.selection)) this.#showCaret();
  }

  /** Deletes the selected text. */
  deleteSelection(): void {
    if (!this.typeAcrossFields("")) this.insert([{ type: "paragraph", text: "" }]);
  }

  /**
   * Removes cards, starting with this one. `selection` is the new position of the caret; by default it moves to the
   * text above.
   */
  removeBookmark(sectionId: string, count = 1, selection?: EditorSelection): void {
    const edit = this.readOnly ? undefined : withoutBookmarks(this.value, sectionId, count);
    if (!edit) return;
    this.element.focus({ preventScroll: true });
    this.commit(edit.next, selection ?? edit.selection);
  }

  /** Reads the edits that the browser has made. */
  normalize(event: Event | null): void {
    if (this.readOnly) {
      this.render();
      return;
    }
    const selection = this.selection();
    const previous = this.#compositionSelection ?? this.inputSelection ?? selection;
    this.inputSelection = null;
    try {
      this.commit(this.#surface.read(), selection, previous);
    } catch (error) {
      console.error(error);
      this.render();
      this.restoreSelection(selection);
      this.trace("normalize", event, "failed", { message: String(error) });
    }
  }

  #noticeTouch(records: readonly MutationRecord[]): void {
    const isInCard = ({ target }: MutationRecord) =>
      (target instanceof Element ? target : target.parentElement)?.closest(CARD) != null;
    if (this.destroyed || records.every(isInCard)) return;
    this.trace("mutation", null, "observed", { count: records.length });
    if (!this.composing) this.normalize(null);
  }

  #listenToEdits(): void {
    this.listen("input", (event) => {
      this.trace("input", event, "done");
      // "change" follows. Until then, the value has the old state of a checkbox, and drawing it would restore that.
      if (event.target instanceof HTMLInputElement) return;
      if (!this.composing) this.normalize(event);
      else if ((event as InputEvent).inputType === "deleteCompositionText") this.#restoreComposedField();
    });
    this.listen("change", (event) => {
      this.#surface.touch(event.target as Node);
      this.normalize(event);
    });
    this.listen("compositionstart", (event) => {
      this.#compositionSelection = this.selection();
      this.composing = true;
      this.trace("composition", event, "started");
      this.#clearForComposition();
      if (this.selection()?.focus.key === TITLE) this.#surface.hidePlaceholder();
    });
    this.listen("compositionend", (event) => {
      this.composing = false;
      this.normalize(event);
      this.#compositionSelection = null;
    });
  }

  /**
   * Safari deletes the composed text before it inserts the final one, and with it the element of a field that was empty.
   * The final text would end up in another field.
   */
  #restoreComposedField(): void {
    this.render();
    this.restoreSelection(this.#compositionSelection);
    this.#clearForComposition();
  }

  /**
   * Browsers merge the fields of a longer selection, with their elements, when a composition starts. So the selected
   * text is removed from the surface first. The value keeps it until the composed text is read.
   */
  #clearForComposition(): void {
    const range = this.readOnly ? null : this.editingRange();
    if (!range || (range.a.index === range.b.index && range.value === this.value)) return;
    const { next, selection } = replaceRange(range, "");
    this.#surface.draw(normalizeDocumentValue(next));
    this.restoreSelection(selection);
  }

  destroy(): void {
    if (this.destroyed) return;
    this.destroyed = true;
    this.#ending.abort();
    this.releaseBookmarkTransfers();
    this.sectionControls?.destroy();
    this.bookmarks?.closePicker();
    this.#surface.destroy();
    this.container.remove();
    this.history.length = 0;
    this.redo.length = 0;
  }
}
