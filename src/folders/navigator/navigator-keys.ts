/**
 * The keys of the navigator. It is a single tab stop: Enter moves into its field and to the folders beside it,
 * Shift+Tab back out. The lists of siblings handle their own keys.
 */

/** The actions of the keys */
export interface NavigatorKeys {
  readonly input: HTMLInputElement;
  /** Whether the field's list is visible */
  isListInSight(): boolean;
  /** The row that Enter selects */
  activeOption(): HTMLElement | undefined;
  enterField(): void;
  openList(): void;
  closeList(): void;
  /** Moves to another row of the field's list. */
  moveActive(key: string): void;
  /** Creates a new folder from the text in the field. */
  addTyped(): void;
  /** Removes the last new folder, or moves to the parent folder. */
  goBack(): void;
  commitRename(): void;
  cancelRename(): void;
  /** Moves a new folder by one position. */
  moveBy(index: number, step: -1 | 1): void;
}

/** Pressing the key twice within this time goes back by one folder, in milliseconds. */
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

  /** Call this for everything else that happens between two presses, so that they don't count as a double press. */
  forgetDeletion(): void {
    this.#lastDeletion = Number.NEGATIVE_INFINITY;
  }

  follow(event: KeyboardEvent): void {
    const { defaultPrevented, isComposing, key, repeat, target } = event;
    if (isComposing || defaultPrevented || !(target instanceof HTMLElement)) return;
    // A key that is held down must not trigger anything new. The browser would submit the surrounding form.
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
      // Even if it can't move any further, because a browser would leave the page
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
