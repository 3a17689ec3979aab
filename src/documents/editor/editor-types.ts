/** What the editor takes from whoever shows it, and what it says of places in its text. */
import type { DocumentBookmarkBlock, DocumentBookmarkSection, DocumentValue, SectionChanges } from "../model/index.ts";
import type { ContinuousEditor } from "./continuous-editor.ts";

/** One run of text that people edit: the title, a section, an item of a list, or a card, which counts as one letter. */
export interface EditorField {
  /** "title", or the id of the section or item. */
  readonly key: string;
  readonly text: string;
  /** The index of its section, -1 for the title. */
  readonly section: number;
  /** The index of its item, in lists. */
  readonly item?: number;
}

/** A place in a field, in letters from its start. Cards have 0, before them, and 1. */
export interface EditorPoint {
  readonly key: string | null;
  readonly offset: number;
}

export interface EditorSelection {
  readonly anchor: EditorPoint;
  readonly focus: EditorPoint;
}

/** A place by the index of its field. */
export interface RangePoint {
  readonly index: number;
  readonly offset: number;
}

/** Two places in their order. */
export interface EditorRange {
  readonly fields: readonly EditorField[];
  readonly a: RangePoint;
  readonly b: RangePoint;
}

/** A range none of whose ends is a card, in the value that has paragraphs in their place. */
export interface EditingRange extends EditorRange {
  readonly value: DocumentValue;
}

export interface HistoryEntry extends SectionChanges {
  /** Where the change was, on both of its sides; nothing if no text has changed. */
  readonly caret: { readonly before: EditorPoint; readonly after: EditorPoint } | null;
}

/** Texts that the editor shows or has read aloud. */
export interface EditorLabels {
  readonly document?: string;
  readonly headline?: string;
  readonly checklist?: string;
  /** Those of the section controls. */
  readonly [name: string]: string | undefined;
}

/** A card as it is copied. The reference is missing where the document has no key, and a promise while it is being sealed. */
export interface BookmarkClipboardBlock {
  readonly type: "bookmark";
  readonly title: string;
  readonly url: string;
  readonly reference?: string | Promise<string | undefined>;
}

/** A pasted card whose reference nobody has opened yet. `text` takes its place if nobody can. */
export interface ClipboardBookmark {
  readonly type: "clipboard-bookmark";
  readonly reference: string;
  readonly title: string;
  readonly url?: string;
  readonly text: string;
}

/** What fills the cards of bookmarks. */
export interface EditorBookmarks {
  /** Fills a card, also one that shows this section already. `remove` is null where people may only read. */
  renderCard(card: HTMLElement, section: DocumentBookmarkSection, remove: (() => void) | null): void;
  /** The card's section is gone. */
  release(card: HTMLElement): void;
  clipboardBlock(card: HTMLElement, section: DocumentBookmarkSection): BookmarkClipboardBlock;
  resolveClipboardReference(reference: string, block: ClipboardBookmark): Promise<DocumentBookmarkBlock | null>;
  /** Opens the picker of bookmarks beside `anchor`. */
  chooseBookmark(
    anchor: HTMLElement,
    onChoose: (block: DocumentBookmarkBlock) => void,
    onClose: () => void,
  ): HTMLElement | undefined;
  closePicker(): void;
}

/** The buttons between sections. They belong to the editor that they were made for. */
export interface EditorSectionControls {
  /** Holds the buttons, and is in the editor's `container`. */
  readonly layer: HTMLElement;
  /** By the index of the section that follows each; a card is dropped there. */
  readonly buttons: readonly HTMLElement[];
  /** Elements of sections have come, gone or changed places. It isn't called for a letter: heights are watched by their owner. */
  render(): void;
  /** Whether it has handled the key. */
  keydown(event: KeyboardEvent): boolean;
  destroy(): void;
}

/** What has happened to an input, for somebody who looks for a fault. */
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
  /** Called with a value of the listener's own after each edit, undo and redo, not after `receive`. */
  readonly onChange?: (value: DocumentValue) => void;
  readonly onTrace?: (trace: EditorTrace) => void;
  readonly readOnly?: boolean;
  readonly labels?: EditorLabels;
  /** Whether a value may be taken; a refused edit doesn't happen. */
  readonly acceptsValue?: (value: DocumentValue) => boolean;
  readonly bookmarks?: EditorBookmarks | null;
  /** Makes the buttons between sections, where people may write. */
  readonly createControls?: (editor: ContinuousEditor) => EditorSectionControls;
}

/** Whether an edit may happen now. Who refuses may call `retry` later: it makes the same edit in what the document says by then. */
export type AdmitEdit = (value: DocumentValue, retry: () => void) => boolean;
