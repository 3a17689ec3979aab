/**
 * The keys of the navigator. It is one stop of the Tab key: Enter leads into its field and to the folders beside that, Shift+Tab
 * out again. The lists of neighbours have their own keys.
 */

/** What the keys do. */
export interface NavigatorKeys {
  readonly input: HTMLInputElement;
  /** Whether people see the field's list. */
  isListInSight(): boolean;
  /** The row of it that Enter takes. */
  activeOption(): HTMLElement | undefined;
  enterField(): void;
  openList(): void;
  closeList(): void;
  /** Moves to another row of the field's list. */
  moveActive(key: string): void;
  /** Makes a new folder of what stands in the field. */
  addTyped(): void;
  /** Takes away the last new folder, or goes to the folder above. */
  goBack(): void;
  commitRename(): void;
  cancelRename(): void;
  /** Moves a new folder by one place. */
  moveBy(index: number, step: -1 | 1): void;
}

/** Two presses within so many milliseconds go back by one folder. */
const DOUBLE_PRESS = 1100;
const DELETING = ["Backspace", "Delete"];

export class KeyRules {
  readonly #navigator: HTMLElement;
  readonly #keys: NavigatorKeys;
  #lastDeletion = Number.NEGATIVE_INFINITY;

  constructor(navigator: HTMLElement, keys: NavigatorKeys) {
    this.#navigator = navigator;
    this.#keys = keys;
  }

  /** Whatever happens between two presses, they are no double one any more. */
  forgetDeletion(): void {
    this.#lastDeletion = Number.NEGATIVE_INFINITY;
  }

  follow(event: KeyboardEvent): void {
    const { defaultPrevented, isComposing, key, repeat, target } = event;
    if (isComposing || defaultPrevented || !(target instanceof HTMLElement)) return;
    // A key that is still held down means what it meant before. Left to the browser it would send the form around us.
    if (key === "Enter" && repeat) event.preventDefault();
    else if (target === this.#navigator) this.#onNavigator(event);
    else if (target === this.#keys.input) this.#inField(event);
    else if (target.dataset["folderNavVirtualRename"] !== undefined) this.#inRename(event);
    else if (target.dataset["virtualIndex"] !== undefined)
      this.#onPending(event, Number(target.dataset["virtualIndex"]));
  }

  #onNavigator(event: KeyboardEvent): void {
    if (event.key !== "Enter") return;
    event.preventDefault();
    this.#keys.enterField();
  }

  #inRename(event: KeyboardEvent): void {
    if (event.key !== "Enter" && event.key !== "Escape") return;
    event.preventDefault();
    if (event.key === "Enter") this.#keys.commitRename();
    else this.#keys.cancelRename();
  }

  #onPending(event: KeyboardEvent, index: number): void {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key] as -1 | 1 | undefined;
    if (event.altKey && step) {
      // Also where it can't move any further: a browser would leave the page.
      event.preventDefault();
      this.#keys.moveBy(index, step);
    } else if (
      event.key === "Escape" &&
      (event.target as HTMLElement).dataset["folderNavAction"] === "remove-virtual"
    ) {
      event.preventDefault();
      this.#keys.cancelRename();
    }
  }

  #inField(event: KeyboardEvent): void {
    const { key } = event;
    const isListInSight = this.#keys.isListInSight();
    const activeOption = this.#keys.activeOption();
    if (DELETING.includes(key)) this.#followDeletion(event);
    else this.forgetDeletion();
    if (key === "Enter") {
      event.preventDefault();
      if (activeOption) activeOption.click();
      else this.#keys.addTyped();
    } else if (key === "Escape" && isListInSight) {
      event.preventDefault();
      this.#keys.closeList();
    } else if (key === "ArrowDown" || key === "ArrowUp") {
      if (!isListInSight) this.#keys.openList();
      event.preventDefault();
      this.#keys.moveActive(key);
    }
  }

  #followDeletion(event: KeyboardEvent): void {
    const { altKey, ctrlKey, metaKey, repeat, shiftKey, timeStamp } = event;
    if (this.#keys.input.value || altKey || ctrlKey || metaKey || shiftKey) return;
    event.preventDefault();
    event.stopPropagation();
    if (repeat) return;
    const isSecond = timeStamp - this.#lastDeletion <= DOUBLE_PRESS;
    this.#lastDeletion = isSecond ? Number.NEGATIVE_INFINITY : timeStamp;
    if (isSecond) this.#keys.goBack();
  }
}
