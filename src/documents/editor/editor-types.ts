/** The options of the editor, and positions in its text */
import type { DocumentBookmarkBlock, DocumentBookmarkSection, DocumentValue, SectionChanges } from "../model/index.ts";
import type { ContinuousEditor } from "./continuous-editor.ts";

/** An editable field: the title, a section, an item of a list, or a card, which counts as one character */
export interface EditorField {
  /** "title", or the id of the section or item */
  readonly key: string;
  readonly text: string;
  /** The index of its section, -1 for the title */
  readonly section: number;
  /** The index of its item, for lists */
  readonly item?: number;
}

/** A position in a field, in characters from its start. Cards have 0, before them, and 1, after them. */
export interface EditorPoint {
  readonly key: string | null;
  readonly offset: number;
}

export interface EditorSelection {
  readonly anchor: EditorPoint;
  readonly focus: EditorPoint;
}

/** A position with the index of its field */
export interface RangePoint {
  readonly index: number;
  readonly offset: number;
}

/** Two positions in document order */
export interface EditorRange {
  readonly fields: readonly EditorField[];
  readonly a: RangePoint;
  readonly b: RangePoint;
}

/** A range in which neither end is a card, and the value in which paragraphs were added for that */
export interface EditingRange extends EditorRange {
  readonly value: DocumentValue;
}

export interface HistoryEntry extends SectionChanges {
  /** The position of the change, before and after it; null if no text has changed */
  readonly caret: { readonly before: EditorPoint; readonly after: EditorPoint } | null;
}

/** Texts that the editor shows or screen readers read */
export interface EditorLabels {
  readonly document?: string;
  readonly headline?: string;
  readonly checklist?: string;
  /** The texts of the section controls */
  readonly [name: string]: string | undefined;
}

/** A copied card. The reference is missing if the document has no key, and a promise while it is being encrypted. */
export interface BookmarkClipboardBlock {
  readonly type: "bookmark";
  readonly title: string;
  readonly url: string;
  readonly reference?: string | Promise<string | undefined>;
}

/** A pasted card whose reference hasn't been decrypted yet. If that fails, `text` replaces it. */
export interface ClipboardBookmark {
  readonly type: "clipboard-bookmark";
  readonly reference: string;
  readonly title: string;
  readonly url?: string;
  readonly text: string;
}

/** Renders the bookmark cards. */
export interface EditorBookmarks {
  /** Renders a card, or updates it. `remove` is null for readers. */
  renderCard(card: HTMLElement, section: DocumentBookmarkSection, remove: (() => void) | null): void;
  /** Call this when the card's section has been deleted. */
  release(card: HTMLElement): void;
  clipboardBlock(card: HTMLElement, section: DocumentBookmarkSection): BookmarkClipboardBlock;
  resolveClipboardReference(reference: string, block: ClipboardBookmark): Promise<DocumentBookmarkBlock | null>;
  /** Opens the bookmark picker beside `anchor`. */
  chooseBookmark(
    anchor: HTMLElement,
    onChoose: (block: DocumentBookmarkBlock) => void,
    onClose: () => void,
  ): HTMLElement | undefined;
  closePicker(): void;
}

/** The buttons between the sections of one editor */
export interface EditorSectionControls {
  /** Contains the buttons, and is inside the editor's `container`. */
  readonly layer: HTMLElement;
  /** By the index of the section after each button. Cards can be dropped on them. */
  readonly buttons: readonly HTMLElement[];
  /**
   * Called when sections were added, deleted or moved, but not while typing. Changes of height are observed by this
   * class itself.
   */
  render(): void;
  /** Handles a key. Returns whether it did. */
  keydown(event: KeyboardEvent): boolean;
  destroy(): void;
}

/** Records how input was handled, for debugging. */
export interface EditorTrace {
  readonly action: string;
  readonly phase: string;
  readonly inputType: string;
  readonly cancelable: boolean | null;
  readonly trusted: boolean | null;
  readonly textLength: number;
  readonly [detail: string]: unknown;
}

export interface ContinuousEditorOptions {
  readonly document: Document;
  readonly value: DocumentValue;
  /** Called with a copy of the value after each edit, undo and redo, but not after `receive`. */
  readonly onChange?: (value: DocumentValue) => void;
  readonly onTrace?: (trace: EditorTrace) => void;
  readonly readOnly?: boolean;
  readonly labels?: EditorLabels;
  /** Whether a value is acceptable. Otherwise the edit is discarded. */
  readonly acceptsValue?: (value: DocumentValue) => boolean;
  readonly bookmarks?: EditorBookmarks | null;
  /** Creates the buttons between sections, if the document can be edited. */
  readonly createControls?: (editor: ContinuousEditor) => EditorSectionControls;
}

/**
 * Whether an edit may happen now. After a refusal, `retry` can be called later, and makes the same edit in the document
 * as it is then.
 */
export type AdmitEdit = (value: DocumentValue, retry: () => void) => boolean;
