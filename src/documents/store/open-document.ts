/**
 * An open document and its parts: the panel's view, the editing surface in it, cards and locks. The controller puts them together;
 * those who build the parts follow these types and hand them over in `documentParts`.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { DocumentSaveLease } from "../../../shared/protocol/index.ts";
import type { ContinuousEditor, EditorBookmarks } from "../editor/index.ts";
import type { ClipboardBookmarkSeal, DocumentAutosave, DocumentSaveState, DocumentValue } from "../model/index.ts";
import type { DocumentContext } from "./document-context.ts";
import type { DocumentLabels } from "./document-labels.ts";

/** What locks and the controller ask of the editing surface. */
export type DocumentEditor = Pick<
  ContinuousEditor,
  "admitEdit" | "container" | "element" | "fields" | "restoreSelection" | "selection" | "value"
>;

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
  /** Nothing can be undone any more: the document is another one. */
  forgetHistory(): void;
  /** Puts the caret into the title. */
  focus(): void;
  destroy(): void;
}

/** The bookmark cards of an open document. They follow the tree by themselves. */
export interface DocumentCards extends EditorBookmarks {
  destroy(): void;
}

export interface DocumentCardsOptions {
  stack: StackRecord;
  /** Whether the account view is still the one in which the document was opened. */
  isCurrent: () => boolean;
  leaveFullscreen: () => void;
  seal: ClipboardBookmarkSeal | null;
}

/** Who writes where, in a document that others may change, too. */
export interface SectionLocks {
  /** Claims what a save needs and isn't held. Answers where others write: that has to wait. */
  claim(keys: readonly string[]): Promise<readonly string[]>;
  /** What a save says of its locks. */
  lease(): DocumentSaveLease;
  /** Gives up what is held, after a last save. */
  release(): Promise<void>;
  /** Gives it up at once: the page goes or is hidden. */
  depart(): void;
  /** Ends all but what saves need. */
  close(): void;
}

/** One document in a panel, from its loading until everything in it is saved. */
export interface OpenTextDocument {
  readonly stack: StackRecord;
  /** Another one after the document was loaded anew, or the account has got another key. */
  readonly context: DocumentContext;
  /** The panel's body, in which the view lies. */
  readonly body: HTMLElement;
  /** Null once nothing is shown or kept any more. */
  readonly value: DocumentValue | null;
  readonly view: DocumentView | null;
  /** The panel has gone; what wasn't saved is still being saved. */
  readonly detached: boolean;
  readonly autosave: DocumentAutosave;
  /** There while others may write in it, too. */
  readonly sharing: SectionLocks | null;
  /** For good: the user may no longer change this document. */
  readonly accessRevoked: boolean;
  /** It lies in the user's own account. Others may neither delete it nor change its icon. */
  readonly isOwner: boolean;
  revokeAccess(): void;
  setCollaboration(isOn: boolean): void;
  /** Fills the window with the document, or gives it back to its panel. Set by `addFullscreen`. */
  setFullscreen?: ((isOn: boolean) => void) | undefined;
  /** Gives it back to its panel because a card leads elsewhere. Set by `addFullscreen`. */
  leaveFullscreen?: (() => void) | undefined;
}

/** What begins with a document's panel and ends with it: full screen, or the controls of its icon. */
export interface DocumentExtra {
  /** The document's icon has changed elsewhere. */
  refreshIcon?(): void;
  /** The panel goes. */
  destroy(): void;
}

/** What the controller builds a panel from. What is missing isn't there. */
export interface DocumentParts {
  makeView(options: DocumentViewOptions): DocumentView;
  makeCards?(options: DocumentCardsOptions): DocumentCards;
  makeLocks?(document: OpenTextDocument): SectionLocks;
  /** Called when the view stands in the panel. */
  addFullscreen?(document: OpenTextDocument): DocumentExtra;
  addIconControls?(document: OpenTextDocument): DocumentExtra;
}
