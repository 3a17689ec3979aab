/**
 * Holding the mouse button on a shortcut starts a mode in which each click removes a shortcut, until the user clicks
 * elsewhere.
 */
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { titleOf } from "../../lists/index.ts";
import { account } from "../../server/state/index.ts";
import { STEP, TOP } from "./bar-items.ts";
import type { QuickBar } from "./quick-bar.ts";

/** In milliseconds */
const HOLD_TIME = 800;
/** How far a finger may move during a long press, in pixels */
const TREMBLING = 6;
const SHORTCUT = ".quick-bar-item.bookmark";
const BUTTON = ".quick-bar-remove";

export class RemovalMode {
  /** Contains a remove button for each shortcut */
  readonly layer = makeElement("div", "quick-bar-removals");
  isOn = false;
  readonly #bar: QuickBar;
  #press: { id: number; x: number; y: number; timer: ReturnType<typeof setTimeout> } | undefined;
  /** Whether to ignore the click at the end of a long press */
  #ignoresClick = false;

  constructor(bar: QuickBar, signal: AbortSignal) {
    this.#bar = bar;
    const options = { capture: true, signal };
    document.addEventListener("pointerdown", (event) => this.#begin(event), options);
    document.addEventListener("pointermove", (event) => this.#follow(event), options);
    document.addEventListener("pointerup", () => this.#endPress(), options);
    document.addEventListener("pointercancel", () => this.reset(), options);
    document.addEventListener("click", (event) => this.#click(event), options);
    window.addEventListener("blur", ({ target }) => target === window && this.reset(), { signal });
    signal.addEventListener("abort", () => this.#endPress());
  }

  /** From top to bottom */
  get buttons(): HTMLElement[] {
    return [...this.layer.children] as HTMLElement[];
  }

  /** Ends the mode. */
  reset(): void {
    this.#endPress();
    this.#ignoresClick = false;
    this.#set(false);
  }

  /** Updates the buttons for the current shortcuts. */
  renderRemovalButtons(): void {
    const { items } = this.#bar;
    const live = this.isOn ? items.list.filter(({ pending, stack }) => stack && !pending) : [];
    const known = new Map(this.buttons.map((button) => [Number(button.dataset["stackId"]), button]));
    const wanted = live.map(({ order, stack, stack_id }) => {
      const button = known.get(stack_id) ?? makeButton(stack_id);
      button.ariaLabel = lang("[[Remove shortcut: $1 =fv2c0y]]").replace("$1", () => titleOf(stack!));
      button.style.top = `${TOP + STEP * order - 4}px`;
      return button;
    });
    for (const button of this.buttons) if (!wanted.includes(button)) button.remove();
    // Don't reinsert buttons unnecessarily, because they would lose the focus.
    for (const [index, button] of wanted.entries()) {
      if (this.layer.children[index] !== button) this.layer.insertBefore(button, this.layer.children[index] ?? null);
    }
  }

  #begin({ button, clientX: x, clientY: y, isPrimary, pointerId: id, pointerType, target }: PointerEvent): void {
    this.#endPress();
    this.#ignoresClick = false;
    if (pointerType === "touch" || button || !isPrimary || this.isOn) return;
    const shortcut = target instanceof Element ? target.closest(SHORTCUT) : null;
    if (!shortcut || !this.#bar.template.contains(shortcut)) return;
    const timer = setTimeout(() => {
      this.#press = undefined;
      if (!this.#bar.template.contains(shortcut)) return;
      this.#ignoresClick = true;
      this.#set(true);
    }, HOLD_TIME);
    this.#press = { id, x, y, timer };
  }

  #follow({ clientX, clientY, pointerId }: PointerEvent): void {
    const press = this.#press;
    if (press?.id === pointerId && Math.hypot(clientX - press.x, clientY - press.y) > TREMBLING) this.#endPress();
  }

  #endPress(): void {
    clearTimeout(this.#press?.timer);
    this.#press = undefined;
  }

  #click(event: MouseEvent): void {
    const target = event.target instanceof Element ? event.target : null;
    const isInBar = this.#bar.template.contains(target);
    const button = isInBar ? target!.closest<HTMLElement>(BUTTON) : null;
    const isIgnored = this.#ignoresClick;
    this.#ignoresClick = false;
    if (!isIgnored && !this.isOn) return;
    // In this mode, the first click on a shortcut doesn't open it.
    if (isIgnored || isInBar) {
      event.preventDefault();
      event.stopPropagation();
    }
    // The second click of a double click would remove the next shortcut.
    if (isIgnored || (button && event.detail === 2)) return;
    if (button) this.#remove(button);
    else this.#set(false);
  }

  #set(isOn: boolean): void {
    if (this.isOn === isOn) return;
    this.isOn = isOn;
    if (isOn) {
      // The long press that has started this mode no longer drags anything.
      account.cancelActiveDrag?.();
      this.#bar.endAccess();
      void this.#bar.open();
    } else this.#bar.close();
    this.renderRemovalButtons();
  }

  #remove(button: HTMLElement): void {
    const item = this.#bar.items.list.find(({ stack_id }) => String(stack_id) === button.dataset["stackId"]);
    if (!item) return;
    const next = (button.nextElementSibling ?? button.previousElementSibling) as HTMLElement | null;
    const hasFocus = document.activeElement === button;
    this.#bar.drag.removeShortcut(item);
    if (hasFocus) next?.focus({ preventScroll: true });
  }
}

function makeButton(stackId: number): HTMLElement {
  const button = makeElement("button", "quick-bar-remove captureFocus", "×");
  button.type = "button";
  button.dataset["stackId"] = String(stackId);
  return button;
}
