/**
 * Panels that slide open below the row of the details that holds their button, such as a reminder's or those for sharing. Each kind
 * is a subclass with one instance for the page.
 */
import "./panels.css";
import { takesText, topmostModal } from "../../core/focus/index.ts";
import { translateHtml } from "../../core/texts/index.ts";
import { slideClose, slideOpen } from "./slide.ts";

/** Opens panels at its end. */
const ROW = ".linkDetailsRow";
const DETAILS = ".linkDetails";
const SELECTED = "selected";

export abstract class SlidePanel<Arguments extends unknown[] = []> {
  /** The panel does something that must not be cut off: it stays open. */
  processing = false;
  /** The element from which the panel was opened last. */
  parentEl: HTMLElement | null = null;
  /** The panel's element, also when it has closed. */
  template: HTMLElement | null = null;
  /** Its markup, with translation markers. */
  protected abstract readonly templateHtml: string;
  #isOpen = false;
  #isClosing = false;
  #closed: PromiseWithEnd | undefined;
  /** Ends with the opening that is under way. */
  #opening = new AbortController();

  /** Until it has closed. */
  get isOpen(): boolean {
    return this.#isOpen;
  }

  /** For panels whose styles don't come with their module. */
  async ensureCss(): Promise<void> {}

  /** Opens the panel below the element's row. Does nothing while it is open elsewhere. */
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
      if (!home) throw new Error("Slide panels open in rows of the details.");
      const parsed = document.createElement("template");
      parsed.innerHTML = translateHtml(this.templateHtml);
      this.template = parsed.content.firstElementChild as HTMLElement;
      home.append(this.template);
      this.initPanel(...rest);
      // On its way up the key comes by here before whatever holds the details, and before the lists, which would close them.
      for (const place of [home, document]) {
        place.addEventListener("keydown", (event) => this.#followKey(event as KeyboardEvent), { signal });
      }
    } catch (error) {
      // The next press tries again.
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
    // Nobody can use it any more, and whoever was in it goes on at its button.
    if (template.contains(document.activeElement)) this.parentEl?.focus({ preventScroll: true });
    template.inert = true;
    slideClose(template, () => {
      if (this.#isClosing && this.template === template) this.#end();
    });
  }

  /** Resolves when the open panel has closed, and never for one that is destroyed. */
  waitForClose(): Promise<void> {
    this.#closed ??= promiseWithEnd();
    return this.#closed.promise;
  }

  /** Ends the panel at once, for those who take its place in the page away. */
  destroy(): void {
    this.#closed = undefined;
    this.processing = false;
    this.#end(false);
  }

  /** Called with what `open` was given, once the panel is in the page. */
  protected initPanel(..._rest: Arguments): void {}

  /** Called when the panel has closed, or was destroyed. */
  protected onClose(): void {}

  #end(removes = true): void {
    this.#opening.abort();
    this.#isOpen = this.#isClosing = false;
    this.onClose();
    if (removes) this.template?.remove();
    this.#closed?.end();
  }

  /** Escape closes it, unless something that hangs open in it has taken the key, or somebody is busy elsewhere. */
  #followKey(event: KeyboardEvent): void {
    if (event.key !== "Escape" || event.defaultPrevented || event.isComposing || this.#isMeantForOthers(event)) return;
    event.preventDefault();
    this.close();
  }

  /** It belongs to a dialog over the details, or to a text outside of them. */
  #isMeantForOthers({ target }: KeyboardEvent): boolean {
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

/** What a button does that opens and closes a panel: it is marked while that is open. */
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
