/**
 * The interface between open details and what is added to them: notices, reminders, data of the web page. Each addition
 * is a `DetailsPart` in `detailsParts`; the view calls it without knowing what it does.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { EditableField } from "../../../shared/protocol/index.ts";
import type { ReminderRecord } from "../../server/state/index.ts";
import type { ActionHandler, LinkDetailsEditor, LinkDetailsFields, UrlBar } from "../form/index.ts";

export interface LinkDetailsOptions {
  /** A shortcut of the quick bar: the panel has no bar of its own, and doesn't show the folder. */
  shortcut?: boolean;
}

export interface OpenDetailsOptions {
  /** The details are shown outside their folder, for example in search results, so a button opens that. */
  showOpenLocation?: boolean;
  mediaAutoplay?: boolean;
}

/** The details of a link while they are open */
export interface DetailsView {
  readonly options: LinkDetailsOptions;
  /** The displayed link with its current data; null once the details are closed. */
  readonly objMenuStack: StackRecord | null;
  /** Whether the user may edit the link */
  readonly isEditable: boolean;
  /** Contains everything. Elements appended in `build` are between the folder and the description. */
  readonly $linkDetails: HTMLElement;
  readonly linkDetailsEditor: LinkDetailsEditor;
  readonly urlBar: UrlBar;
  /** The row of the address */
  readonly $urlDetailsRow: HTMLElement;
  readonly linkDetailsFields: LinkDetailsFields;
  readonly $reminderButton: HTMLElement | null;
  /** Aborted when these details close, for listeners, timers and requests */
  readonly signal: AbortSignal;
  /**
   * Returns a function that tells whether these details are still open, in the page, and of the open account. It
   * returns false after they have been opened again.
   */
  createCurrentTest(): () => boolean;
  /** Shows whether the link's web page is being read. */
  showReading(isReading: boolean): void;
  /** Starts all saves. Rejects if one fails. */
  flushDetails(): Promise<void>;
  /** Saves one field before something else changes it. Rejects if that fails. */
  flushField(field: EditableField): Promise<void>;
  /** Updates the form with the record. A field that the user is editing is updated when it has been saved. */
  showLoadedDetails(record: StackRecord): void;
  /**
   * Sets a text that the caller saves or has saved in record and field, overwriting unsaved text. Save the field first.
   */
  applyValue(field: EditableField, value: string): void;
}

/** An addition to open details. The view's `signal` ends everything it starts. */
export interface DetailsPart {
  /**
   * Called before anything is built. A part that reads the link's web page starts here, and reports it with
   * `showReading`.
   */
  begin?(view: DetailsView, record: StackRecord): void;
  /** Returns the action of the button for reminders. If no part returns one, there is no button. */
  reminderAction?(view: DetailsView, record: StackRecord): ActionHandler | undefined;
  /** Called when title, buttons, address and folder have been created, and before the texts below. */
  build?(view: DetailsView, record: StackRecord): void;
  /** Called while the user is editing the address, before it is saved. */
  onAddressInput?(view: DetailsView, record: StackRecord, url: string): void;
  /** Called when another address was saved, here or in other details of the same link. */
  handleUrlChanged?(view: DetailsView, record: StackRecord): void;
  /** Called when the link's reminder was added, changed or removed. */
  applyReminderChange?(view: DetailsView, record: StackRecord, reminder: ReminderRecord | null): void;
  /** Called when the record has changed and the form shows it. */
  refresh?(view: DetailsView, record: StackRecord): void;
  /** Called when the details close. With `preserveContent`, they stay visible for another 220 ms. */
  close?(view: DetailsView, options: { preserveContent: boolean }): void;
}

/** In displayed order */
export const detailsParts: DetailsPart[] = [];
