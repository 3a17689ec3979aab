/**
 * The frame of every dialog: it covers the page on its level, keeps the focus inside, and returns it when it closes.
 * Callers add the content; dialogs with additional behavior extend this class.
 */
import "./dialog.css";
import { closeModal, focusedElement, topmostModal } from "../focus/index.ts";
import { q } from "../q/index.ts";
import { closeButton } from "./close-button.ts";
import { makeElement } from "./make-element.ts";
import { hasOpenPopover } from "./top-layer.ts";

export interface DialogOptions {
  /** The element that covers the page, if the caller has its own */
  backdrop?: HTMLElement | undefined;
  /** The name for screen readers, if the dialog has no heading */
  label?: string | undefined;
  /** The `z-index`, if it differs from the usual one */
  zIndex?: number | undefined;
  /** False omits the cross. */
  cross?: boolean | undefined;
  /** If false, only the caller can close the dialog: there is no cross, and Escape does nothing. */
  closeable?: boolean | undefined;
  /** The dialog replaces the whole screen. The caller's styles determine its look. */
  isScreen?: boolean | undefined;
  /** Called when the user presses Escape or the cross. Returns false to keep the dialog open. */
  mayDismiss?(): boolean;
  /** Called after the user has closed the dialog with Escape or the cross. */
  onDismiss?(): void;
  /** Called after the dialog has closed for any reason. */
  onClose?(): void;
}

/** When to focus the dialog again, because the code that opened it may still move the focus */
const FOCUS_TIMES = [20, 250];

const FIELD = "input:not([type=hidden], :disabled), textarea:not(:disabled), select:not(:disabled)";
const MAIN = ".button.primary:not(:disabled, .disabled)";
/** These elements use Enter themselves, as do texts, where it may also be held down. */
const TAKES_ENTER = "a[href], select, summary";
const TEXT = "textarea, [contenteditable]";

let lastId = 0;

export class Dialog {
  /** The element that covers the page */
  readonly backdrop: HTMLElement;
  readonly frame: HTMLElement;
  /** Focused first. By default, this is the first field, otherwise the main button. */
  firstFocus: HTMLElement | undefined;
  /** The button that Enter presses; the primary one by default. If null, Enter does nothing. */
  mainButton: HTMLElement | null | undefined;
  readonly #options: DialogOptions;
  readonly #opener = focusedElement();
  readonly #open = new AbortController();

  /** Turns an element into a dialog. It can still be filled until the dialog opens. */
  constructor(frame: HTMLElement, options: DialogOptions = {}) {
    this.frame = frame;
    this.backdrop = options.backdrop ?? makeElement("div");
    this.#options = options;
  }

  /** Shows the dialog in the page, or above another one. In that case, pass that one's frame as `home`. */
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
    // Last in the page, so that the focus starts with the content
    if (cross) q(frame).append(closeButton("promptWindowClose").click(() => this.dismiss()));
    backdrop.append(frame);
    home.append(backdrop);

    const { signal } = this.#open;
    window.addEventListener("keydown", (event) => this.#followKey(event), { signal, capture: true });
    // Changing the screen closes the dialog.
    document.body.addEventListener("unload", () => this.close(), { signal });
    this.#takeFocus();
    const timers = FOCUS_TIMES.map((time) => setTimeout(() => this.#takeFocus(), time));
    signal.addEventListener("abort", () => timers.forEach(clearTimeout));
    return this;
  }

  /** Closes the dialog and returns the focus. Every way of closing it calls this. */
  close(): void {
    if (this.#open.signal.aborted) return;
    this.#open.abort();
    closeModal(this.backdrop, this.#opener);
    this.#options.onClose?.();
  }

  /** Closes the dialog as if the user had canceled it. */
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
    // If another dialog has opened above this one, it keeps the focus.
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
    // The key that opened the dialog may still be held down.
    if (!isEscape && !repeat && (!pressed || focused?.matches(TAKES_ENTER))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (repeat) return;
    if (isEscape) this.dismiss();
    else pressed!.click();
    this.#takeFocus();
  }
}
