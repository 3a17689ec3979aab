/**
 * The frame of every dialog: it lies over the page on its level, keeps the keyboard, and gives the focus back when it
 * closes. What stands in it is the caller's; a dialog with more of its own extends this one.
 */
import "./dialog.css";
import { closeModal, focusedElement, topmostModal } from "../focus/index.ts";
import { q } from "../q/index.ts";
import { closeButton } from "./close-button.ts";
import { makeElement } from "./make-element.ts";
import { hasOpenPopover } from "./top-layer.ts";

export interface DialogOptions {
  /** What covers the page, where the caller has an element of its own for it. */
  backdrop?: HTMLElement | undefined;
  /** What screen readers call the dialog where it has no heading. */
  label?: string | undefined;
  /** Its level among the page's dialogs, where the usual one doesn't fit. */
  zIndex?: number | undefined;
  /** False leaves out the cross. */
  cross?: boolean | undefined;
  /** False leaves it to the caller to close the dialog: there is no cross, and Escape does nothing. */
  closeable?: boolean | undefined;
  /** The dialog takes the place of the whole screen, and looks as the caller's styles say. */
  isScreen?: boolean | undefined;
  /** False keeps the dialog open for now when somebody wants to leave it by Escape or the cross. */
  mayDismiss?(): boolean;
  /** Told when somebody has left the dialog by Escape or the cross. */
  onDismiss?(): void;
  /** Told when the dialog has closed, by whatever way. */
  onClose?(): void;
}

/** When the focus is taken once more: what has opened the dialog may still move it. */
const FOCUS_TIMES = [20, 250];

const FIELD = "input:not([type=hidden], :disabled), textarea:not(:disabled), select:not(:disabled)";
const MAIN = ".button.primary:not(:disabled, .disabled)";
/** Enter has a use of its own there, and may be held down in texts. */
const TAKES_ENTER = "a[href], select, summary";
const TEXT = "textarea, [contenteditable]";

let lastId = 0;

export class Dialog {
  /** What covers the page. */
  readonly backdrop: HTMLElement;
  readonly frame: HTMLElement;
  /** Gets the focus first; the first field unless set, or else the main button. */
  firstFocus: HTMLElement | undefined;
  /** What Enter presses; the primary button unless set. Null for a dialog in which Enter presses nothing. */
  mainButton: HTMLElement | null | undefined;
  readonly #options: DialogOptions;
  readonly #opener = focusedElement();
  readonly #open = new AbortController();

  /** Makes a dialog of an element, which may still be filled until the dialog opens. */
  constructor(frame: HTMLElement, options: DialogOptions = {}) {
    this.frame = frame;
    this.backdrop = options.backdrop ?? makeElement("div");
    this.#options = options;
  }

  /** Shows the dialog in the page, or over another one, whose frame is then its home. */
  open(home: ParentNode = document.body): this {
    const { closeable = true, cross = closeable, isScreen, zIndex } = this.#options;
    const { backdrop, frame } = this;
    if (!isScreen) {
      backdrop.classList.add("promptWindowBackDrop");
      frame.classList.add("promptWindowInner", "floating");
    }
    backdrop.role = "dialog";
    backdrop.ariaModal = "true";
    this.#nameIt();
    if (zIndex !== undefined) backdrop.style.zIndex = String(zIndex);
    // The last one in the page: whoever comes in by the keyboard begins with the content.
    if (cross) q(frame).append(closeButton("promptWindowClose").click(() => this.dismiss()));
    backdrop.append(frame);
    home.append(backdrop);

    const { signal } = this.#open;
    window.addEventListener("keydown", (event) => this.#followKey(event), { signal, capture: true });
    // A change of screen takes the dialog with it.
    document.body.addEventListener("unload", () => this.close(), { signal });
    this.#takeFocus();
    const timers = FOCUS_TIMES.map((time) => setTimeout(() => this.#takeFocus(), time));
    signal.addEventListener("abort", () => timers.forEach(clearTimeout));
    return this;
  }

  /** Closes the dialog, and leads back to where the focus was. Every way to close it comes by here. */
  close(): void {
    if (this.#open.signal.aborted) return;
    this.#open.abort();
    closeModal(this.backdrop, this.#opener);
    this.#options.onClose?.();
  }

  /** Closes the dialog as somebody does who wants nothing of it. */
  dismiss(): void {
    if (this.#options.mayDismiss?.() === false) return;
    this.close();
    this.#options.onDismiss?.();
  }

  #nameIt(): void {
    const heading = this.frame.querySelector("h1, h2, h3");
    if (this.#options.label) this.backdrop.ariaLabel = this.#options.label;
    else if (heading) {
      heading.id ||= `dialogTitle${++lastId}`;
      this.backdrop.setAttribute("aria-labelledby", heading.id);
    }
  }

  #main(): HTMLElement | null {
    return this.mainButton === undefined ? this.frame.querySelector<HTMLElement>(MAIN) : this.mainButton;
  }

  #takeFocus(): void {
    const { backdrop, frame } = this;
    const { activeElement } = document;
    if (!backdrop.isConnected || (activeElement !== backdrop && backdrop.contains(activeElement))) return;
    // A dialog that has come over this one meanwhile has the focus where it wants it.
    if (topmostModal() !== backdrop) return;
    const target = this.firstFocus ?? frame.querySelector<HTMLElement>(FIELD) ?? this.#main();
    if (!target) frame.tabIndex = -1;
    q(target ?? frame).smartFocus({ preventScroll: true });
  }

  #followKey(event: KeyboardEvent): void {
    const { backdrop } = this;
    const { isComposing, key, repeat } = event;
    const isEscape = key === "Escape" && this.#options.closeable !== false;
    if ((key !== "Enter" && !isEscape) || isComposing) return;
    if (topmostModal() !== backdrop || hasOpenPopover(backdrop, event)) return;
    const focused = focusedElement();
    const pressed = focused?.closest<HTMLElement>("button") ?? this.#main();
    if (!isEscape && focused?.matches(TEXT)) return;
    // The key that has opened the dialog may still be held down.
    if (!isEscape && !repeat && (!pressed || focused?.matches(TAKES_ENTER))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (repeat) return;
    if (isEscape) this.dismiss();
    else pressed!.click();
    this.#takeFocus();
  }
}
