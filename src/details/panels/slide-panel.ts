/**
 * Panels that slide open below the row of the details that holds their button: a reminder, sharing. Each kind is a subclass with
 * one instance for the page.
 */

export declare abstract class SlidePanel<Arguments extends unknown[] = []> {
  /** The panel does something that must not be cut off: it stays open. */
  processing: boolean;
  /** The element from which the panel was opened. */
  parentEl: HTMLElement | null;
  template: HTMLElement | null;
  /** The panel's markup, with translation markers. */
  protected abstract readonly templateHtml: string;
  get isOpen(): boolean;
  ensureCss(): Promise<void>;
  open(anchor: HTMLElement, ...rest: Arguments): Promise<void>;
  close(): void;
  waitForClose(): Promise<void>;
  /** Ends the panel at once. */
  destroy(): void;
  /** Called with what `open` was given, once the panel is in the page. */
  protected initPanel(...rest: Arguments): void;
  /** Called when the panel has closed, or was ended. */
  protected onClose(): void;
}

/** What a button does that opens and closes a panel: it is marked while that is open. */
export declare function toggleSlidePanel<Arguments extends unknown[]>(
  button: HTMLElement,
  panel: SlidePanel<Arguments>,
  rest: Arguments,
): Promise<void>;
