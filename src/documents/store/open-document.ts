/**
 * An open document and its parts: the view in the panel, the editing surface, cards and locks. The controller combines
 * them. Modules that create parts implement these types and are passed in `documentParts`.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { DocumentSaveLease } from "../../../shared/protocol/index.ts";
import type { ContinuousEditor, EditorBookmarks } from "../editor/index.ts";
import type { ClipboardBookmarkSeal, DocumentAutosave, DocumentSaveState, DocumentValue } from "../model/index.ts";
import type { DocumentContext } from "./document-context.ts";
import type { DocumentLabels } from "./document-labels.ts";

/** The part of the editing surface that locks and the controller use */
export type DocumentEditor = Pick<
  ContinuousEditor,
  "admitEdit" | "container" | "element" | "fields" | "restoreSelection" | "selection" | "value"
>;

/** "revoked": the document is no longer shared with the user. "locked": the account's key is being changed. */
export type DocumentViewState = Exclude<DocumentSaveState, "stale"> | "revoked" | "locked";

export interface DocumentViewOptions {
  value: DocumentValue;
  labels: DocumentLabels;
  editable: boolean;
  bookmarks: DocumentCards | undefined;
  /** Whether a value is small enough to be stored */
  acceptsValue: (value: DocumentValue) => boolean;
  /** The user has edited the text. */
  onChange: (value: DocumentValue) => void;
}

/** The part of a document's panel that the controller uses */
export interface DocumentView {
  /** The panel's body, and the bar above it. The controller inserts both into the page. */
  readonly element: HTMLElement;
  readonly bar: HTMLElement;
  /** The area around the editing surface. The status of the locks is at its top. */
  readonly content: HTMLElement;
  /** The editing surface. Replaced when `render` is called after a change of `editable`. */
  readonly core: DocumentEditor;
  editable: boolean;
  onRetry?: (() => void) | undefined;
  onReload?: (() => void) | undefined;
  onDiscard?: (() => void) | undefined;
  onDownload?: (() => void) | undefined;
  /** Renders the view again after `editable` has changed. */
  render(): void;
  /** Adopts a value from elsewhere. */
  receive(value: DocumentValue): void;
  showState(state: DocumentViewState, error?: unknown): void;
  /** Clears the undo history, because this is another document now. */
  forgetHistory(): void;
  /** Places the caret in the title. */
  focus(): void;
  destroy(): void;
}

/** The bookmark cards of an open document. They update themselves when the tree changes. */
export interface DocumentCards extends EditorBookmarks {
  destroy(): void;
}

export interface DocumentCardsOptions {
  stack: StackRecord;
  /** Whether the account view is still the one in which the document was opened */
  isCurrent: () => boolean;
  leaveFullscreen: () => void;
  seal: ClipboardBookmarkSeal | null;
}

/** The locks of a document that others can edit, too */
export interface SectionLocks {
  /**
   * Requests the locks that a save needs and this page doesn't have yet. Resolves with the sections that others are
   * editing, which have to wait.
   */
  claim(keys: readonly string[]): Promise<readonly string[]>;
  /** The locks to send with a save */
  lease(): DocumentSaveLease;
  /** Releases all locks after a last save. */
  release(): Promise<void>;
  /** Releases the locks immediately, because the page is being closed or hidden. */
  depart(): void;
  /** Ends everything except what saving needs. */
  close(): void;
}

/** A document in a panel, from loading it until all changes are saved */
export interface OpenTextDocument {
  readonly stack: StackRecord;
  /** Replaced when the document is reloaded or the account's key changes */
  readonly context: DocumentContext;
  /** The panel's body, which contains the view */
  readonly body: HTMLElement;
  /** Null once nothing is shown or kept any more */
  readonly value: DocumentValue | null;
  readonly view: DocumentView | null;
  /** The panel was closed, but unsaved changes are still being saved. */
  readonly detached: boolean;
  readonly autosave: DocumentAutosave;
  /** Set while others may edit the document too */
  readonly sharing: SectionLocks | null;
  /** Permanently: the user may no longer edit this document. */
  readonly accessRevoked: boolean;
  /** Whether the document is in the user's own account. Only then may it be deleted or get another icon. */
  readonly isOwner: boolean;
  revokeAccess(): void;
  setCollaboration(isOn: boolean): void;
  /** Opens or closes full screen. Set by `addFullscreen`. */
  setFullscreen?: ((isOn: boolean) => void) | undefined;
  /** Closes full screen because a card opens something else. Set by `addFullscreen`. */
  leaveFullscreen?: (() => void) | undefined;
}

/** An addition that starts and ends with a document's panel, such as full screen or the controls for its icon */
export interface DocumentExtra {
  /** Call this when the document's icon was changed elsewhere. */
  refreshIcon?(): void;
  /** Call this when the panel is removed. */
  destroy(): void;
}

/** The parts from which the controller builds a panel. Missing ones are left out. */
export interface DocumentParts {
  makeView(options: DocumentViewOptions): DocumentView;
  makeCards?(options: DocumentCardsOptions): DocumentCards;
  makeLocks?(document: OpenTextDocument): SectionLocks;
  /** Called when the view is in the panel. */
  addFullscreen?(document: OpenTextDocument): DocumentExtra;
  addIconControls?(document: OpenTextDocument): DocumentExtra;
}
