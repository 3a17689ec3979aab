/**
 * An open document and its parts: the panel's view, the editing surface in it, cards and locks. The controller puts them together;
 * those who build the parts follow these types and hand them over in `documentParts`.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type {
  ClipboardBookmarkSeal,
  DocumentAutosave,
  DocumentBookmarkSection,
  DocumentRow,
  DocumentSaveState,
  DocumentValue,
} from "../model/index.ts";
import type { DocumentContext } from "./document-context.ts";
import type { DocumentLabels } from "./document-labels.ts";

/** One editable run of text: the title, a section, or an item of a list. */
export interface EditorField {
  /** "title", or the id of the section or the item. */
  readonly key: string;
  readonly text: string;
  /** The section's place, -1 for the title. */
  readonly section: number;
}

export interface EditorPoint {
  /** Null when no field could be named. */
  readonly key: string | null;
  readonly offset: number;
}

export interface EditorSelection {
  readonly anchor: EditorPoint;
  readonly focus: EditorPoint;
}

/** What locks ask of the editing surface. */
export interface DocumentEditor {
  /** The editable region; its sections carry `data-section`, its fields `data-field`, the title `data-title`. */
  readonly element: HTMLElement;
  /** The shell around it, into which layers may be laid. */
  readonly container: HTMLElement;
  readonly value: DocumentValue;
  readonly readOnly: boolean;
  fields(value?: DocumentValue): readonly EditorField[];
  selection(): EditorSelection | null;
  restoreSelection(selection: EditorSelection | null): void;
  /**
   * Asked before an edit is applied. After a refusal the surface shows the last value again. While it is set, others write in the
   * document, too.
   */
  admitEdit?: ((next: DocumentValue) => boolean) | undefined;
}

/** "revoked": the document is no longer shared with its reader. "locked": the account's key is being changed. */
export type DocumentViewState = Exclude<DocumentSaveState, "stale"> | "revoked" | "locked";

export interface DocumentViewOptions {
  value: DocumentValue;
  labels: DocumentLabels;
  editable: boolean;
  bookmarks: DocumentCards | undefined;
  /** Whether a value keeps to the limits of what can be stored. */
  acceptsValue: (value: DocumentValue) => boolean;
  /** Somebody has written. */
  onChange: (value: DocumentValue) => void;
}

/** What the controller asks of a document's panel. */
export interface DocumentView {
  /** The panel's body, and the bar above it. The controller puts both into the page. */
  readonly element: HTMLElement;
  readonly bar: HTMLElement;
  /** The area around the editing surface: the locks' line stands at its head. */
  readonly content: HTMLElement;
  /** The editing surface. Another one after `editable` has changed and `render` has run. */
  readonly core: DocumentEditor;
  editable: boolean;
  onRetry?: (() => void) | undefined;
  onReload?: (() => void) | undefined;
  onDiscard?: (() => void) | undefined;
  onDownload?: (() => void) | undefined;
  /** Draws the view again after `editable` has changed. */
  render(): void;
  /** Takes a value from outside. */
  receive(value: DocumentValue): void;
  showState(state: DocumentViewState, error?: unknown): void;
  /** Says something in the line of the save state. */
  showStatus(text: string): void;
  /** Nothing can be undone any more: the document is another one. */
  forgetHistory(): void;
  /** Puts the caret into the title. */
  focus(): void;
  destroy(): void;
}

/** The bookmark cards of an open document. */
export interface DocumentCards {
  /** Follows a change of a bookmark. */
  refreshBookmark(stackId: number): void;
  destroy(): void;
  /** What the editing surface asks of cards. */
  renderCard(card: HTMLElement, section: DocumentBookmarkSection, remove: (() => void) | null): void;
  release(card: HTMLElement): void;
}

export interface DocumentCardsOptions {
  stack: StackRecord;
  /** Still the view in which the document was opened. */
  context: DocumentContext;
  leaveFullscreen: () => void;
  seal: ClipboardBookmarkSeal | null;
}

/** Who writes where, in a document that others may change, too. */
export interface SectionLocks {
  /** Gives up what is held, after a last save. */
  release(): Promise<void>;
  /** Gives it up at once: the page goes or is hidden. */
  depart(): void;
  destroy(): void;
}

/** One document in a panel, from its loading until everything in it is saved. */
export interface OpenTextDocument {
  readonly stack: StackRecord;
  /** Another one after the document was loaded anew. */
  context: DocumentContext;
  /** The panel's body, in which the view lies. */
  readonly body: HTMLElement;
  /** Null once nothing is shown or kept any more. */
  value: DocumentValue | null;
  view: DocumentView | null;
  /** The panel has gone; what wasn't saved is still being saved. */
  detached: boolean;
  readonly autosave: DocumentAutosave;
  readonly cards: DocumentCards | undefined;
  /** There while others may write in it, too. */
  sharing: SectionLocks | null;
  /** For good: the user may no longer change this document. */
  accessRevoked: boolean;
  /** Its own account's: others may neither delete it nor change its icon. */
  readonly isOwner: boolean;
  revokeAccess(): void;
  setCollaboration(isOn: boolean): void;
  /** Fills the window with the document, or gives it back to its panel. There once full screen is. */
  setFullscreen?: ((isOn: boolean) => void) | undefined;
  /** Ends it, saved or not. */
  dispose(): void;
}

/** What begins with a document's panel and ends with it: full screen, and the controls of its icon. */
export interface DocumentExtra {
  /** The document's icon has changed elsewhere. */
  refreshIcon?(): void;
  /** The panel goes. */
  destroy(): void;
}

/** What the controller builds a panel from. The subsystem's feature fills it in; what is missing isn't there. */
export interface DocumentParts {
  makeView(options: DocumentViewOptions): DocumentView;
  makeCards?(options: DocumentCardsOptions): DocumentCards;
  makeLocks?(document: OpenTextDocument): SectionLocks;
  /** Sets `setFullscreen` and the view's hooks for it, before the panel is shown. */
  addFullscreen?(document: OpenTextDocument): DocumentExtra;
  addIconControls?(document: OpenTextDocument): DocumentExtra;
}

/** Whether a value fits, cut into rows after those that are stored. */
export type FitsDocumentLimits = (value: DocumentValue, rows: readonly DocumentRow[]) => boolean;
