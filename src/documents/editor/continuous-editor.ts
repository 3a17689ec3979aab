/** The one surface on which a whole document is written. The document's panel shows it, keeps what it reports and brings news. */
import type { DocumentBlock, DocumentSection, DocumentValue } from "../model/index.ts";
import type {
  AdmitEdit,
  ContinuousEditorOptions,
  EditingRange,
  EditorBookmarks,
  EditorField,
  EditorLabels,
  EditorRange,
  EditorSectionControls,
  EditorSelection,
  HistoryEntry,
} from "./editor-types.ts";

const later = (): never => {
  throw new Error("The editor is being written.");
};

export class ContinuousEditor {
  readonly document: Document;
  /** Shell of the surface; layers above it are put here. */
  readonly container!: HTMLElement;
  /** The surface: the title, then one element for each section. */
  readonly element!: HTMLElement;
  readonly labels: EditorLabels;
  readonly bookmarks: EditorBookmarks | null;
  readonly readOnly: boolean;
  readonly sectionControls: EditorSectionControls | undefined;
  /** The cards of bookmarks by their section. */
  readonly cards = new Map<string, HTMLElement>();
  /** Newest last. Whoever empties them draws the buttons that depend on them. */
  readonly history: HistoryEntry[] = [];
  readonly redo: HistoryEntry[] = [];
  acceptsValue: ((value: DocumentValue) => boolean) | undefined;
  admitEdit: AdmitEdit | undefined;
  value: DocumentValue;
  composing = false;
  destroyed = false;

  constructor(options: ContinuousEditorOptions) {
    this.document = options.document;
    this.value = options.value;
    this.labels = options.labels ?? {};
    this.bookmarks = options.bookmarks ?? null;
    this.readOnly = options.readOnly ?? false;
    this.acceptsValue = options.acceptsValue;
  }

  /** The runs of text of a value, in their order. */
  fields(_value: DocumentValue = this.value): EditorField[] {
    return later();
  }

  /** Where the page's selection is; null if any end of it is elsewhere. */
  selection(): EditorSelection | null {
    return later();
  }

  restoreSelection(_selection: EditorSelection | null): void {
    later();
  }

  /** The selection in its order. */
  selectionRange(): EditorRange | null {
    return later();
  }

  /** The selection as text can be written in it: with a paragraph in place of a card at its ends. */
  editingRange(): EditingRange | null {
    return later();
  }

  /** Changes classes or attributes of the surface that are no edit. */
  decorate(_change: () => void): void {
    later();
  }

  /** Takes an edit. False if it was refused; then everything is as it was. */
  commit(
    _next: DocumentValue,
    _selection: EditorSelection | null = this.selection(),
    _previous: EditorSelection | null = this.selection(),
  ): boolean {
    return later();
  }

  /** One step back, or forward again. */
  undo(_redo = false): void {
    later();
  }

  /** Shows what comes from outside. False while somebody composes: then it has to come again. */
  receive(_value: DocumentValue): boolean {
    return later();
  }

  /** What Enter does, or Shift+Enter. */
  insertBreak(_lineBreak = false): void {
    later();
  }

  /** Writes text over a selection that reaches beyond its field; false if the page can do it. */
  typeAcrossFields(_text: string): boolean {
    return later();
  }

  /** Puts blocks in place of the selection, as many as the owner accepts. */
  insert(_blocks: readonly (DocumentBlock | DocumentSection)[]): void {
    later();
  }

  /** Removes cards, from this one on. */
  removeBookmark(_sectionId: string, _count = 1): void {
    later();
  }

  destroy(): void {
    later();
  }
}
