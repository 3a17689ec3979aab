/** The keys in a shortcut's popup: Tab and the arrow keys move between its controls, and on to the next shortcut. */
import { topmostModal } from "../../core/focus/index.ts";
import { q } from "../../core/q/index.ts";
import { account } from "../../server/state/index.ts";

const CONTROLS = ".captureFocus, button, a[href], input, textarea, select, [tabindex='0']";
const NO_CONTROLS = ":disabled, [tabindex='-1'], input[type='hidden'], [inert] *";
/** These elements use the arrow keys themselves. */
const OWN_ARROWS = ".reset-kbd, [contenteditable='true'], [role='combobox'], [role='listbox'], select";
const ARROWS: Readonly<Record<string, 1 | -1>> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 };
/** How often an arrow key has to be pressed at the end of a text to leave the field */
const PRESSES_TO_LEAVE = 3;

export interface PopupKeyOptions {
  onEscape(): void;
  /** Called when Tab moves beyond the last control (1) or before the first one (0). */
  onLeave(direction: 0 | 1): void;
  onMove(): void;
}

export class PopupKeys {
  readonly #root: HTMLElement;
  readonly #options: PopupKeyOptions;
  /** Counts how often an arrow key was pressed at the same end of a text. */
  #presses = { key: "", target: null as EventTarget | null, count: 0 };

  constructor(root: HTMLElement, options: PopupKeyOptions) {
    this.#root = root;
    this.#options = options;
  }

  handleKey(event: KeyboardEvent): void {
    const { altKey, ctrlKey, defaultPrevented, isComposing, key, metaKey, shiftKey } = event;
    if (defaultPrevented || isComposing || topmostModal() || account.disableShortcuts) return;
    if (altKey || ctrlKey || metaKey) return;
    if (key === "Escape") {
      event.preventDefault();
      this.#options.onEscape();
    } else if (key === "Tab") {
      event.preventDefault();
      if (!this.#move(shiftKey ? -1 : 1)) this.#options.onLeave(shiftKey ? 0 : 1);
    } else if (ARROWS[key] && !shiftKey && this.#isFree(event)) {
      event.preventDefault();
      this.#move(ARROWS[key]);
    } else if (!ARROWS[key]) this.#presses.count = 0;
  }

  /** Moves the focus to the next or previous control. Returns false if there is none. */
  #move(way: 1 | -1): boolean {
    const controls = [...this.#root.querySelectorAll<HTMLElement>(CONTROLS)].filter(
      (each) => !each.matches(NO_CONTROLS) && each.checkVisibility(),
    );
    const index = controls.indexOf(document.activeElement as HTMLElement);
    const next = index < 0 ? controls.at(way > 0 ? 0 : -1) : controls[index + way];
    if (!next) return false;
    q(next).smartFocus({ keyboard: true });
    next.scrollIntoView({ block: "nearest" });
    this.#options.onMove();
    return true;
  }

  /** Whether the focused element has no use for this arrow key */
  #isFree({ key, target }: KeyboardEvent): boolean {
    if (!(target instanceof HTMLElement) || target.closest(OWN_ARROWS)) return false;
    const isAcross = key === "ArrowLeft" || key === "ArrowRight";
    if (target instanceof HTMLInputElement) return !isAcross;
    if (!(target instanceof HTMLTextAreaElement) || !target.value) return true;
    const { selectionEnd, selectionStart, value } = target;
    const end = key === "ArrowUp" ? 0 : value.length;
    if (isAcross || selectionStart !== end || selectionEnd !== end) {
      this.#presses.count = 0;
      return false;
    }
    const isSame = this.#presses.key === key && this.#presses.target === target;
    this.#presses = { key, target, count: isSame ? this.#presses.count + 1 : 1 };
    return this.#presses.count >= PRESSES_TO_LEAVE;
  }
}
