/** A field for editing a text of an item, and the other places in the page that show this text */
import {
  hasUrlScheme,
  locateStackItem,
  type StackRecord,
  validateBookmarkField,
} from "../../shared/bookmarks/index.ts";
import type { EditableField } from "../../shared/protocol/index.ts";
import { guardTextInput, type TextField, type TextInputGuard } from "../core/focus/index.ts";
import { q } from "../core/q/index.ts";
import { AppState, unsavedTextKey } from "../server/state/index.ts";
import type { TextSaver } from "./text-saver.ts";

/** Texts in which simultaneous edits are merged. Of all others, the latest edit wins. */
const MERGED_FIELDS: ReadonlySet<EditableField> = new Set(["notes", "description"]);

/** Addresses that a row may use as its link */
export const LINK_ADDRESS = /^(?:https?|data|view-source|info)?:\/\//i;

export class ItemField {
  /** May have been removed from the page */
  readonly element: TextField;
  readonly #guard: TextInputGuard;
  /** If set, every edit saves this value instead of the field's own. */
  readonly #fixedValue: string | undefined;
  /** Identifies the text. Includes the account, because another one may be open when a save ends. */
  readonly key: string;
  /** The last text from the server that the field has shown */
  shown = "";
  /** The number of the last event that had been applied by then */
  known = 0;
  /** The saver of the latest edits in this field. It may have ended. */
  saver: TextSaver | undefined;

  constructor(element: TextField, fixedValue?: string) {
    this.element = element;
    this.#guard = guardTextInput(element, (value) => !validateBookmarkField(element.name, value));
    this.#fixedValue = fixedValue;
    this.key = unsavedTextKey("edit", `${this.stackId}_${element.name}`);
    this.markSaved(element.value);
  }

  /** Remembers a text as the one that the server has. */
  markSaved(value: string): void {
    this.shown = value;
    this.known = AppState.bookmarks.sync ?? 0;
    this.#guard.sync();
  }

  get name(): EditableField {
    return this.element.name as EditableField;
  }

  get stackId(): number {
    return Number(this.element.getAttribute("stack_id"));
  }

  /** Looked up each time, because another window may have moved the item */
  get record(): StackRecord | undefined {
    const parentId = Number(this.element.getAttribute("parent_id"));
    return locateStackItem(AppState.bookmarks.stack ?? {}, this.stackId, parentId)?.item;
  }

  /** The text in the bookmark tree; undefined if the item is gone or still encrypted */
  get latest(): string | undefined {
    const { name, record } = this;
    const isReadable = record && (record.decrypted || !record.ete_index);
    return isReadable ? this.normalize(record[name] ?? "") : undefined;
  }

  get value(): string {
    return this.#fixedValue ?? this.element.value;
  }

  /**
   * Whether an input method is composing, so that the value isn't final yet. If the field is removed from the page, the
   * browser doesn't report the end.
   */
  get isComposing(): boolean {
    return this.#guard.composing && this.element.isConnected;
  }

  /** Whether others' edits are merged with those in this field, instead of the latest edit replacing the others */
  get mergesEdits(): boolean {
    return MERGED_FIELDS.has(this.name) && this.#fixedValue === undefined;
  }

  get selection(): number[] {
    return [this.element.selectionStart ?? 0, this.element.selectionEnd ?? 0];
  }

  /** Whether a required title or address is missing. Marks the field accordingly. */
  checkIsInvalid(): boolean {
    const { classList, name } = this.element;
    const isInvalid = name === "value" ? !hasUrlScheme(this.value) : classList.contains("required") && !this.value;
    q(this.element).toggleClass("invalid", isInvalid).attr("aria-invalid", isInvalid);
    return isInvalid;
  }

  /** Returns a text as the field would hold it. For example, single-line fields remove line breaks. */
  normalize(text: string): string {
    return Object.assign(this.element.cloneNode() as TextField, { value: text }).value;
  }

  /** Shows a text that may contain others' edits, and sets the selection. */
  setText(text: string, [start, end]: readonly number[]): void {
    const { element } = this;
    if (element.value === text || this.#fixedValue !== undefined || element.classList.contains("invalid")) return;
    // Others' edits may have made it too long. The user can only shorten it then.
    this.#guard.allow(text);
    element.value = text;
    if (start !== undefined && end !== undefined) element.setSelectionRange(start, end);
    element.dispatchEvent(new InputEvent("input"));
  }

  /** Writes a text into the item's record, and shows it in the item's rows. */
  showInPage(text: string): void {
    const { name, record, stackId } = this;
    if (record) record[name] = text;
    const row = q().find(`.stack_id_${stackId}`);
    if (name === "value" && LINK_ADDRESS.test(text)) row.attr("href", text);
    const isInList = !this.element.classList.contains("notInList");
    if (name === "nickname" && isInList) row.find(".menuItemTitle").plainText(text);
  }
}
