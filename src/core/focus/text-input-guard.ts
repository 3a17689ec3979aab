/**
 * Prevents a text field from ever holding a value that its owner rejects, such as a title that is too long to save.
 * Typing beyond the limit has no effect; of pasted or dropped text, as much is inserted as fits. Text from an input
 * method is only checked when its composition ends.
 */
import { limitUndo } from "./undo-limit.ts";

export type TextField = HTMLInputElement | HTMLTextAreaElement;

export interface TextInputGuard {
  /** An input method is composing, so the value isn't final yet. */
  readonly composing: boolean;
  /** Accepts the current value of the field. Call this after setting the value from code. */
  sync(): void;
  /** Accepts this value even if it's too long. Call this before setting it from code and dispatching `input`. */
  allow(value: string): void;
}

/** The last accepted state of a field. Some input types have no selection. */
interface InputSnapshot {
  value: string;
  start: number | null;
  end: number | null;
  direction: TextField["selectionDirection"];
}

const guards = new WeakMap<TextField, TextInputGuard>();

/**
 * Guards a field for as long as it exists. If a text is accepted, every beginning of it must be accepted too. Call this
 * before binding other handlers to the field, so that they never see a refused edit.
 */
export function guardTextInput(field: TextField, accepts: (value: string) => boolean): TextInputGuard {
  const guard = guards.get(field) ?? new FieldGuard(field, accepts);
  guards.set(field, guard);
  return guard;
}

/** The longest beginning of a text that fits, without splitting surrogate pairs */
function longestFittingPart(text: string, fits: (part: string) => boolean): string {
  const part = (length: number) => text.slice(0, text.codePointAt(length - 1)! > 0xffff ? length - 1 : length);
  let low = 0;
  let high = text.length;
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (fits(part(middle))) low = middle;
    else high = middle - 1;
  }
  return part(low);
}

class FieldGuard implements TextInputGuard {
  composing = false;
  private readonly field: TextField;
  private readonly accepts: (value: string) => boolean;
  private snapshot!: InputSnapshot;
  private allowed: string | undefined;

  constructor(field: TextField, accepts: (value: string) => boolean) {
    this.field = field;
    this.accepts = accepts;
    this.sync();
    limitUndo(field);
    // Runs before the listeners of ancestors and those added later.
    field.addEventListener("paste", (event) => this.paste(event as ClipboardEvent), true);
    field.addEventListener("beforeinput", (event) => this.beforeInput(event as InputEvent), true);
    field.addEventListener("input", (event) => this.input(event), true);
    field.addEventListener("compositionstart", () => this.startComposing(), true);
    field.addEventListener("compositionend", () => this.endComposing(), true);
  }

  sync(): void {
    const { selectionDirection, selectionEnd, selectionStart, value } = this.field;
    this.snapshot = { value, start: selectionStart, end: selectionEnd, direction: selectionDirection };
  }

  allow(value: string): void {
    this.allowed = value;
  }

  private paste(event: ClipboardEvent): void {
    const { disabled, readOnly, selectionStart } = this.field;
    if (this.composing || event.defaultPrevented || !event.cancelable || readOnly || disabled) return;
    const text = this.plainText(event.clipboardData?.getData("text/plain"));
    if (!text || selectionStart === null) return;
    this.sync();
    if (this.fits(text)) return;
    event.preventDefault();
    this.insert(longestFittingPart(text, this.fits));
  }

  private beforeInput(event: InputEvent): void {
    if (this.composing) return;
    this.sync();
    const text = this.plainText(insertedText(event));
    if (!text || !event.cancelable || this.snapshot.start === null || this.fits(text)) return;
    event.preventDefault();
    if (isTransfer(event)) this.insert(longestFittingPart(text, this.fits));
  }

  private input(event: Event): void {
    if (this.composing) {
      event.stopPropagation();
      return;
    }
    const { value } = this.field;
    if (!this.isAcceptable(value)) {
      this.restore();
      if (!isTransfer(event) || !this.insertMiddleOf(value)) {
        event.stopImmediatePropagation();
        return;
      }
      if (this.field.value === this.snapshot.value) event.stopPropagation();
    } else if (value === this.snapshot.value) event.stopImmediatePropagation();
    this.sync();
  }

  private startComposing(): void {
    this.sync();
    this.composing = true;
  }

  private endComposing(): void {
    this.composing = false;
    if (!this.isAcceptable(this.field.value)) this.restore();
    // The page hasn't been told about the composition yet.
    if (this.field.value !== this.snapshot.value) this.dispatchInput();
    this.sync();
  }

  /** A value that was too long from the start may be shortened step by step. */
  private isAcceptable(value: string): boolean {
    const { value: previous } = this.snapshot;
    const isShorter = value.length < previous.length && !this.accepts(previous);
    return value === this.allowed || this.accepts(value) || isShorter;
  }

  private readonly fits = (text: string): boolean => {
    const [before, after] = this.aroundSelection();
    return this.isAcceptable(before + text + after);
  };

  private aroundSelection(): [before: string, after: string] {
    const { end, start, value } = this.snapshot;
    return [value.slice(0, start!), value.slice(end!)];
  }

  private insert(text: string): void {
    if (!text) return;
    const end = this.snapshot.start! + text.length;
    if (document.activeElement !== this.field || !insertLikeTyped(text)) this.replaceSelection(text);
    this.field.setSelectionRange(end, end);
    if (this.field.value !== this.snapshot.value) this.dispatchInput();
  }

  /**
   * After a paste that couldn't be prevented: inserts as much of the text as fits. Returns whether anything was
   * inserted.
   */
  private insertMiddleOf(value: string): boolean {
    if (this.snapshot.start === null) return false;
    const [before, after] = this.aroundSelection();
    if (!value.startsWith(before) || !value.slice(before.length).endsWith(after)) return false;
    const part = longestFittingPart(value.slice(before.length, value.length - after.length), this.fits);
    if (part) this.replaceSelection(part);
    return part !== "";
  }

  private replaceSelection(text: string): void {
    this.field.setRangeText(text, this.snapshot.start!, this.snapshot.end!, "end");
  }

  private restore(): void {
    const { direction, end, start, value } = this.snapshot;
    this.field.value = value;
    if (start !== null) this.field.setSelectionRange(start, end, direction ?? undefined);
  }

  private dispatchInput(): void {
    this.field.dispatchEvent(new InputEvent("input", { bubbles: true }));
  }

  /** A text as the field would store it, for example without line breaks */
  private plainText(text: string | null | undefined): string {
    const lines = (text ?? "").replace(/\r\n?/g, "\n");
    return this.field instanceof HTMLTextAreaElement ? lines : lines.replaceAll("\n", "");
  }
}

/** Inserts a text at the caret, so that it can be undone. Returns false if that isn't possible. */
function insertLikeTyped(text: string): boolean {
  if (text.includes("\n")) {
    // `insertText` would type it line by line: for a long text, that takes many seconds and creates as many undo steps.
    const plain = document.createElement("p");
    plain.textContent = text;
    if (document.execCommand("insertHTML", false, plain.innerHTML)) return true;
    // Firefox can't insert markup into fields, but it inserts a text at once.
  }
  return document.execCommand("insertText", false, text);
}

/** The text that an edit is about to insert, if it is known */
function insertedText({ data, dataTransfer, inputType }: InputEvent): string | null {
  if (inputType === "insertLineBreak") return "\n";
  if (!inputType.startsWith("insert")) return null;
  return dataTransfer?.getData("text/plain") || data;
}

function isTransfer(event: Event): boolean {
  return event instanceof InputEvent && /^insertFrom(?:Paste|Drop)/.test(event.inputType);
}
