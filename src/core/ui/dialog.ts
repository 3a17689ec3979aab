/**
 * The frame of every dialog: it lies over the page on its level, keeps the keyboard, and gives the focus back when it
 * closes. What stands in it is the caller's; its main button is the one that Enter presses.
 */
import "./dialog.css";
import { closeModal, focusedElement, topmostModal } from "../focus/index.ts";
import { q } from "../q/index.ts";
import { closeButton } from "./close-button.ts";
import { makeElement } from "./make-element.ts";
import { hasOpenPopover } from "./top-layer.ts";

export interface DialogOptions {
  /** What screen readers call the dialog where it has no heading. */
  label?: string | undefined;
  /** Where it goes in place of the page; a dialog over another one goes into that one's frame. */
  home?: ParentNode | undefined;
  /** Gets the focus first; the first field unless given, or else the main button. */
  focus?: HTMLElement | undefined;
  /** Its level among the page's dialogs, where the usual one doesn't fit. */
  zIndex?: number | undefined;
  /** False leaves it to the caller to close the dialog: it has no cross, and Escape does nothing. */
  closeable?: boolean | undefined;
  /** Told when somebody has left the dialog by Escape or the cross. */
  onDismiss?(): void;
  /** Told when the dialog has closed, by whatever way. */
  onClose?(): void;
}

/** What has opened a dialog may still move the focus. */
const SECOND_FOCUS = 250;

const FIRST = "input:not([type=hidden], :disabled), textarea:not(:disabled), select:not(:disabled)";
const MAIN = ".button.primary:not(:disabled, .disabled)";
/** Enter has a use of its own there. */
const TAKES_ENTER = "button, a[href], textarea, select, summary, [contenteditable], [role=button]";

let lastId = 0;

export class Dialog {
  /** What covers the page. */
  readonly backdrop = makeElement("div", "promptWindowBackDrop");
  readonly frame: HTMLElement;
  readonly #options: DialogOptions;
  readonly #opener = focusedElement();
  readonly #open = new AbortController();

  /** Shows an element as a dialog. */
  constructor(frame: HTMLElement, options: DialogOptions = {}) {
    const { closeable = true, home = document.body, label, zIndex } = options;
    const { backdrop } = this;
    this.frame = frame;
    this.#options = options;
    frame.classList.add("promptWindowInner", "floating");
    backdrop.role = "dialog";
    backdrop.ariaModal = "true";
    const heading = frame.querySelector("h1, h2, h3");
    if (label) backdrop.ariaLabel = label;
    else if (heading) {
      heading.id ||= `dialogTitle${++lastId}`;
      backdrop.setAttribute("aria-labelledby", heading.id);
    }
    if (zIndex !== undefined) backdrop.style.zIndex = String(zIndex);
    // The last one in the page: whoever comes in by the keyboard begins with the content.
    if (closeable) q(frame).append(closeButton("promptWindowClose").click(() => this.dismiss()));
    backdrop.append(frame);
    home.append(backdrop);

    const { signal } = this.#open;
    window.addEventListener("keydown", (event) => this.#followKey(event), { signal, capture: true });
    // A change of screen takes the dialog with it.
    document.body.addEventListener("unload", () => this.close(), { signal });
    this.#takeFocus();
    const timer = setTimeout(() => this.#takeFocus(), SECOND_FOCUS);
    signal.addEventListener("abort", () => clearTimeout(timer));
  }

  /** Closes the dialog, and leads back to where the focus was. */
  close(): void {
    if (this.#open.signal.aborted) return;
    this.#open.abort();
    closeModal(this.backdrop, this.#opener);
    this.#options.onClose?.();
  }

  /** Closes the dialog as somebody does who wants nothing of it. */
  dismiss(): void {
    this.close();
    this.#options.onDismiss?.();
  }

  #takeFocus(): void {
    const { frame } = this;
    if (frame.contains(document.activeElement)) return;
    const found = frame.querySelector<HTMLElement>(FIRST) ?? frame.querySelector<HTMLElement>(MAIN);
    if (!found) frame.tabIndex = -1;
    q(this.#options.focus ?? found ?? frame).smartFocus({ preventScroll: true });
  }

  #followKey(event: KeyboardEvent): void {
    const { backdrop, frame } = this;
    const { isComposing, key, repeat } = event;
    if (isComposing || topmostModal() !== backdrop || hasOpenPopover(backdrop, event)) return;
    const isEnter = key === "Enter" && !(event.target as Element).matches(TAKES_ENTER);
    const isEscape = key === "Escape" && this.#options.closeable !== false;
    // The key that has opened the dialog may still be held down.
    if (!isEnter && !isEscape && !(key === "Enter" && repeat)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (repeat) return;
    if (isEscape) this.dismiss();
    else frame.querySelector<HTMLElement>(MAIN)?.click();
  }
}
