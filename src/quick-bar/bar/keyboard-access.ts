/**
 * Access to the bar with the keyboard: Alt+Q opens and closes it, Tab and the arrow keys move between its shortcuts. A
 * shortcut that stays focused shows its popup. The lists pass every key to this class first.
 */
import { q } from "../../core/q/index.ts";
import { matchesShortcut } from "../../core/shortcuts/index.ts";
import { account } from "../../server/state/index.ts";
import type { QuickBar } from "./quick-bar.ts";

const TOGGLE = "Alt+KeyQ";
/** In milliseconds */
const PREVIEW_DELAY = 1500;

export class KeyboardAccess {
  /** Keeps the bar open while the keyboard is used in it */
  isActive = false;
  #returnFocus: HTMLElement | undefined;
  /** Increases with each start and end, so that a start that is waiting for the bar can tell whether it is outdated. */
  #request = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;
  readonly #bar: QuickBar;

  constructor(bar: QuickBar) {
    this.#bar = bar;
  }

  /** Handles a key. Returns false if it doesn't concern the bar. */
  handleQuickBarKey(event: KeyboardEvent): boolean {
    const { drag, isOpen, preview, removal, template } = this.#bar;
    const { altKey, ctrlKey, key, metaKey, repeat, shiftKey, target } = event;
    if (drag.$startTarget || account.settingsOpen || this.#bar.isBehindHeader) return false;
    const take = (action: () => unknown) => {
      event.preventDefault();
      action();
      return true;
    };
    if (matchesShortcut(TOGGLE, event)) return take(() => repeat || this.#toggle());

    const isInBar = target instanceof Node && template.contains(target);
    if (key === "Escape" && !(altKey || ctrlKey || metaKey || shiftKey)) {
      if (removal.isOn) return take(() => removal.reset());
      if (preview.isOpen) return take(() => preview.close({ restoreFocus: isInBar }));
      return (isOpen || this.isActive) && take(() => this.#bar.dismiss({ restoreFocus: true }));
    }
    if (altKey || ctrlKey || metaKey) return false;
    if (isInBar) {
      const isBack = key === "ArrowUp" || (key === "Tab" && shiftKey);
      if (!isBack && key !== "ArrowDown" && key !== "Tab") return false;
      return take(() => this.moveKeyboardFocus(target as HTMLElement, isBack ? -1 : 1));
    }
    // The user has clicked elsewhere and now continues in the bar.
    if (key !== "Tab" || !(this.isActive || preview.isOpen) || preview.root?.contains(target as Node)) return false;
    return take(() => this.moveKeyboardFocus(preview.anchor, 0));
  }

  async startKeyboardAccess(): Promise<void> {
    this.#begin();
    const request = ++this.#request;
    clearTimeout(this.#bar.hover.timer);
    this.#bar.preview.close();
    await this.#bar.open();
    if (request === this.#request && this.isActive && this.#bar.template.isConnected) this.#focus(this.#stops()[0]);
  }

  /** Moves the focus from a shortcut to the next one, wrapping around at the end. 0 keeps the focus where it is. */
  moveKeyboardFocus(from: HTMLElement | undefined, direction: -1 | 0 | 1): void {
    this.#begin();
    clearTimeout(this.#bar.hover.timer);
    this.#bar.preview.close();
    const stops = this.#stops();
    const index = from ? stops.indexOf(from) : -1;
    const first = direction < 0 ? -1 : 0;
    this.#focus(stops.at(index < 0 ? first : (index + direction) % stops.length));
  }

  /** Ends keyboard access. With `restoreFocus`, returns the focus to where it was before. */
  clearKeyboardAccess(restoreFocus = false): void {
    const { template } = this.#bar;
    const back = this.#returnFocus;
    this.cancelPreview();
    this.isActive = false;
    this.#returnFocus = undefined;
    this.#request++;
    if (!restoreFocus) return;
    const { activeElement } = document;
    if (back?.isConnected && back !== document.body) q(back).smartFocus({ keyboard: true, preventScroll: true });
    else if (activeElement instanceof HTMLElement && template.contains(activeElement)) {
      activeElement.classList.remove("focus-visible");
      activeElement.blur();
    }
  }

  cancelPreview(): void {
    clearTimeout(this.#timer);
  }

  #toggle(): void {
    const { isOpen } = this.#bar;
    if (this.isActive || isOpen) this.#bar.dismiss({ restoreFocus: true });
    else void this.startKeyboardAccess();
  }

  #begin(): void {
    const { activeElement } = document;
    const isOutside = !this.#bar.template.contains(activeElement) && !this.#bar.preview.root?.contains(activeElement);
    if (!this.isActive && isOutside) this.#returnFocus = (activeElement as HTMLElement | null) ?? undefined;
    this.isActive = true;
  }

  #stops(): HTMLElement[] {
    const { items, removal } = this.#bar;
    return removal.isOn ? removal.buttons : items.elements;
  }

  #focus(stop: HTMLElement | undefined): void {
    q(stop ?? this.#bar.template).smartFocus({ keyboard: true });
    this.#schedulePreview(stop);
  }

  /** Shows the popup of a shortcut that stays focused. */
  #schedulePreview(element: HTMLElement | undefined): void {
    const { drag, items, preview, removal } = this.#bar;
    this.cancelPreview();
    const item = items.itemOf(element);
    if (!item || !element || removal.isOn) return;
    this.#timer = setTimeout(() => {
      const isBusy = removal.isOn || drag.$startTarget || account.settingsOpen || this.#bar.isBehindHeader;
      const isFocused = document.activeElement === element && document.hasFocus() && items.elementOf(item) === element;
      if (this.isActive && isFocused && !isBusy) preview.open(item, element, { sticky: true });
    }, PREVIEW_DELAY);
  }
}
