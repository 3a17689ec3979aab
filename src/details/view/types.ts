/**
 * What open details are to those who fill them in: notices, reminders, the page behind the link. Each is a `DetailsPart` that adds
 * itself to `detailsParts`; the view calls it and never knows what it does.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { EditableField } from "../../../shared/protocol/index.ts";
import type { ReminderRecord } from "../../server/state/index.ts";
import type { ActionHandler, LinkDetailsEditor, LinkDetailsFields, UrlBar } from "../form/index.ts";

export interface LinkDetailsOptions {
  /** A shortcut of the quick bar: without a bar of its own, and without its folder. */
  shortcut?: boolean;
}

export interface OpenDetailsOptions {
  /** The details lie outside their folder, such as among search results: a button leads there. */
  showOpenLocation?: boolean;
  mediaAutoplay?: boolean;
}

/** The details of a link while they are open. */
export interface DetailsView {
  readonly options: LinkDetailsOptions;
  /** The link that is shown, as the account has it now; null once the details are closed. */
  readonly objMenuStack: StackRecord | null;
  /** People may write here. */
  readonly isEditable: boolean;
  /** Holds everything. What is appended while `build` runs stands between the folder and the description. */
  readonly $linkDetails: HTMLElement;
  readonly linkDetailsEditor: LinkDetailsEditor;
  readonly urlBar: UrlBar;
  /** The address's row. */
  readonly $urlDetailsRow: HTMLElement;
  readonly linkDetailsFields: LinkDetailsFields;
  readonly $reminderButton: HTMLElement | null;
  /** Ends with these details: for listeners, timers and requests. */
  readonly signal: AbortSignal;
  /** Whether they are still open, in the page, and of the open account. For what has waited, of another opening it answers false. */
  createCurrentTest(): () => boolean;
  /** Says that the link's page is being read, or no longer. */
  showReading(isReading: boolean): void;
  /** Starts every save. Rejects when one fails. */
  flushDetails(): Promise<void>;
  /** Saves one field, before something else changes it. Rejects when that fails. */
  flushField(field: EditableField): Promise<void>;
  /** Brings the form in line with the record. What somebody is writing stays, and is looked at again when it is saved. */
  showLoadedDetails(record: StackRecord): void;
  /** Writes a text that the caller saves, or has saved, into record and field, whatever stands there: save the field first. */
  takeValue(field: EditableField, value: string): void;
}

/** Something that comes into open details by itself. Whatever it begins ends with the view's `signal`. */
export interface DetailsPart {
  /** Before anything is built. Whoever reads the link's page begins here, and says so with `showReading`. */
  begin?(view: DetailsView, record: StackRecord): void;
  /** What the button for reminders does. While no part answers, there is no button. */
  reminderAction?(view: DetailsView, record: StackRecord): ActionHandler | undefined;
  /** Title, buttons, address and folder are there; the texts below come next. */
  build?(view: DetailsView, record: StackRecord): void;
  /** Somebody writes in the address, which isn't saved yet. */
  onAddressInput?(view: DetailsView, record: StackRecord, url: string): void;
  /** Another address was saved, here or in other details of the same link. */
  handleUrlChanged?(view: DetailsView, record: StackRecord): void;
  /** The link has a reminder, another one, or none any more. */
  applyReminderChange?(view: DetailsView, record: StackRecord, reminder: ReminderRecord | null): void;
  /** The record has changed, and the form shows it. */
  refresh?(view: DetailsView, record: StackRecord): void;
  /** The details end. With `preserveContent` they stay in sight for another 220 ms. */
  close?(view: DetailsView, options: { preserveContent: boolean }): void;
}

/** In the order in which they stand in the view. */
export const detailsParts: DetailsPart[] = [];
