/** A field in which people write a text of an item, and where else the page shows that. */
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

/** Texts with room for the words of two. */
const LONG_TEXTS: ReadonlySet<EditableField> = new Set(["notes", "description"]);

/** Addresses that may stand in a row's link. */
export const LINK_ADDRESS = /^(?:https?|data|view-source|info)?:\/\//i;

export class ItemField {
  /** It may have left the page. */
  readonly element: TextField;
  readonly #guard: TextInputGuard;
  /** What each edit saves in place of the field's own value. */
  readonly #fixedValue: string | undefined;
  /** Names the text, and the account, too: another one may be open when a save ends. */
  readonly key: string;
  /** The server's text, as the field has shown it, and the last event that had been taken in by then. */
  shown = "";
  known = 0;
  /** Who has brought to the server what was typed here last, or still does. */
  saver: TextSaver | undefined;

  constructor(element: TextField, fixedValue?: string) {
    this.element = element;
    this.#guard = guardTextInput(element, (value) => !validateBookmarkField(element.name, value));
    this.#fixedValue = fixedValue;
    this.key = unsavedTextKey("edit", `${this.stackId}_${element.name}`);
    this.take(element.value);
  }

  /** Takes what stands there for the server's text. */
  take(value: string): void {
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

  /** Looked up each time, because another window may have moved the item. */
  get record(): StackRecord | undefined {
    const parentId = Number(this.element.getAttribute("parent_id"));
    return locateStackItem(AppState.bookmarks.stack ?? {}, this.stackId, parentId)?.item;
  }

  /** The text in the tree, unless that is gone or still sealed. */
  get latest(): string | undefined {
    const { name, record } = this;
    const isOpen = record && (record.decrypted || !record.ete_index);
    return isOpen ? this.asShown(record[name] ?? "") : undefined;
  }

  get value(): string {
    return this.#fixedValue ?? this.element.value;
  }

  /** An input method is at work: what stands there isn't anybody's yet. */
  get isComposing(): boolean {
    return this.#guard.composing;
  }

  /** Whether the words of others fit in beside those that are typed here. */
  get hasRoom(): boolean {
    return LONG_TEXTS.has(this.name) && this.#fixedValue === undefined;
  }

  get places(): number[] {
    return [this.element.selectionStart ?? 0, this.element.selectionEnd ?? 0];
  }

  /** Whether it holds no title or no address, where there has to be one. */
  checkIsInvalid(): boolean {
    const { classList, name } = this.element;
    const isInvalid = name === "value" ? !hasUrlScheme(this.value) : classList.contains("required") && !this.value;
    q(this.element).toggleClass("invalid", isInvalid).attr("aria-invalid", isInvalid);
    return isInvalid;
  }

  /** A text as the field holds it: line breaks don't get into every one. */
  asShown(text: string): string {
    return Object.assign(this.element.cloneNode() as TextField, { value: text }).value;
  }

  /** Puts a text there that others have written, too. `places` is where the caret belongs now. */
  write(text: string, [start, end]: readonly number[]): void {
    const { element } = this;
    if (element.value === text || this.#fixedValue !== undefined || element.classList.contains("invalid")) return;
    element.value = text;
    if (start !== undefined && end !== undefined) element.setSelectionRange(start, end);
    element.dispatchEvent(new InputEvent("input"));
  }

  /** Puts a text into the item's record and its rows. */
  showInPage(text: string): void {
    const { name, record, stackId } = this;
    if (record) record[name] = text;
    const row = q().find(`.stack_id_${stackId}`);
    if (name === "value" && LINK_ADDRESS.test(text)) row.attr("href", text);
    const isInList = !this.element.classList.contains("notInList");
    if (name === "nickname" && isInList) row.find(".menuItemTitle").plainText(text);
  }
}
