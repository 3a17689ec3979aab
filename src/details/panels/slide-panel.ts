/**
 * Panels that slide open below the row of the details that contains their button, such as those for reminders and
 * sharing. Each kind is a subclass with one instance per page.
 */
import "./panels.css";
import { takesText, topmostModal } from "../../core/focus/index.ts";
import { translateHtml } from "../../core/texts/index.ts";
import { slideClose, slideOpen } from "./slide.ts";

/** The row below which panels open */
const ROW = ".linkDetailsRow";
const DETAILS = ".linkDetails";
const SELECTED = "selected";

export abstract class SlidePanel<Arguments extends unknown[] = []> {
  /** Set while the panel is doing something that must not be interrupted, so it can't be closed. */
  processing = false;
  /** The element from which the panel was last opened */
  parentEl: HTMLElement | null = null;
  /** The panel's element, even after it has closed */
  template: HTMLElement | null = null;
  /** Its markup, with translation markers */
  protected abstract readonly templateHtml: string;
  #isOpen = false;
  #isClosing = false;
  #closed: PromiseWithEnd | undefined;
  /** Aborted when the panel closes */
  #opening = new AbortController();

  /** True until the closing animation has ended */
  get isOpen(): boolean {
    return this.#isOpen;
  }

  /** For panels whose styles aren't loaded with their module */
  async ensureCss(): Promise<void> {}

  /** Opens the panel below the element's row. Does nothing if it is already open elsewhere. */
  async open(anchor: HTMLElement, ...rest: Arguments): Promise<void> {
    if (this.#isOpen) return;
    this.#isOpen = true;
    this.#opening = new AbortController();
    const { signal } = this.#opening;
    this.parentEl = anchor;
    this.#closed = undefined;
    void this.waitForClose();
    try {
      await this.ensureCss();
      if (signal.aborted) return;
      const home = anchor.closest(ROW);
      if (!home) throw new Error("Slide panels can only be opened in rows of the details.");
      const parsed = document.createElement("template");
      parsed.innerHTML = translateHtml(this.templateHtml);
      this.template = parsed.content.firstElementChild as HTMLElement;
      home.append(this.template);
      this.initPanel(...rest);
      // Handles the key before it reaches the container of the details and the lists, which would close them.
      for (const place of [home, document]) {
        place.addEventListener("keydown", (event) => this.#followKey(event as KeyboardEvent), { signal });
      }
    } catch (error) {
      // The next click tries again.
      this.#end();
      throw error;
    }
    this.template.dataset["state"] = "open";
    slideOpen(this.template);
  }

  close(): void {
    const { template } = this;
    if (this.processing || this.#isClosing || !this.#isOpen) return;
    if (!template?.isConnected) {
      this.#end();
      return;
    }
    this.#isClosing = true;
    this.#opening.abort();
    template.dataset["state"] = "closed";
    // The panel can't be used any more, so the focus returns to its button.
    if (template.contains(document.activeElement)) this.parentEl?.focus({ preventScroll: true });
    template.inert = true;
    slideClose(template, () => {
      if (this.#isClosing && this.template === template) this.#end();
    });
  }

  /** Resolves when the open panel has closed; never if it is destroyed. */
  waitForClose(): Promise<void> {
    this.#closed ??= promiseWithEnd();
    return this.#closed.promise;
  }

  /** Removes the panel immediately, for code that removes the surrounding elements. */
  destroy(): void {
    this.#closed = undefined;
    this.processing = false;
    this.#end(false);
  }

  /** Called with the arguments of `open` when the panel is in the page. */
  protected initPanel(..._rest: Arguments): void {}

  /** Called when the panel has closed or was destroyed. */
  protected onClose(): void {}

  #end(removes = true): void {
    this.#opening.abort();
    this.#isOpen = this.#isClosing = false;
    this.onClose();
    if (removes) this.template?.remove();
    this.#closed?.end();
  }

  /** Escape closes the panel, unless an open popover in it has handled the key or it was pressed elsewhere. */
  #followKey(event: KeyboardEvent): void {
    if (event.key !== "Escape" || event.defaultPrevented || event.isComposing || this.#isHandledElsewhere(event))
      return;
    event.preventDefault();
    this.close();
  }

  /** The key belongs to a dialog above the details, or to a text field outside them. */
  #isHandledElsewhere({ target }: KeyboardEvent): boolean {
    const { template } = this;
    if (topmostModal()?.contains(template) === false) return true;
    return target instanceof Element && takesText(target) && !target.closest(DETAILS)?.contains(template);
  }
}

interface PromiseWithEnd {
  promise: Promise<void>;
  end(): void;
}

function promiseWithEnd(): PromiseWithEnd {
  let end = () => {};
  const promise = new Promise<void>((resolve) => {
    end = resolve;
  });
  return { promise, end };
}

/** Handles clicks on a button that opens and closes a panel. The button is highlighted while the panel is open. */
export async function toggleSlidePanel<Arguments extends unknown[]>(
  button: HTMLElement,
  panel: SlidePanel<Arguments>,
  rest: Arguments,
): Promise<void> {
  if (panel.isOpen) {
    panel.close();
    return;
  }
  button.classList.add(SELECTED);
  button.ariaExpanded = "true";
  try {
    await panel.open(button, ...rest);
    await panel.waitForClose();
  } finally {
    button.classList.remove(SELECTED);
    button.ariaExpanded = "false";
  }
}
