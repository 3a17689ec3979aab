/** `toggle`, by which a button or a link stays pressed until the next press. */
import { plugin, q } from "../q/index.ts";

/** Called with the element as `this`; `fromUser` is false where code has set the state and says so. */
export type ToggleHandler = (this: HTMLElement, on: boolean, fromUser: boolean) => unknown;

declare module "../q/index.ts" {
  interface QChain<Entry> {
    /** Lets a click turn each element on and off, and tells the handler of every change. */
    toggle(handler: ToggleHandler): this;
    /** Turns the elements on or off as somebody would, or for somebody. */
    toggle(on: boolean, fromUser?: boolean): this;
  }
}

const TOGGLED = "toggled";

const handlers = new WeakMap<HTMLElement, ToggleHandler>();

function turn(element: HTMLElement, on: boolean, fromUser: boolean): void {
  const changes = element.classList.contains(TOGGLED) !== on;
  element.classList.toggle(TOGGLED, on);
  element.ariaPressed = String(on);
  if (changes) handlers.get(element)?.call(element, on, fromUser);
}

/** Adds `toggle` to chains. */
export function installToggle(): void {
  plugin("toggle", function (change: ToggleHandler | boolean, fromUser = true) {
    this.each((_index, element) => {
      if (typeof change === "boolean") {
        turn(element, change, fromUser);
        return;
      }
      handlers.set(element, change);
      element.ariaPressed = String(element.classList.contains(TOGGLED));
      if (element instanceof HTMLAnchorElement) element.role = "button";
      q(element).unbind("click.toggle");
      q(element).bind("click.toggle", (event) => {
        event.preventDefault();
        turn(element, !element.classList.contains(TOGGLED), true);
      });
    });
    return this;
  });
}
