/** `toggle`, which keeps a button or link pressed until the next click */
import { plugin, q } from "../q/index.ts";

/** Called with the element as `this`. `fromUser` is false if code has set the state and passed false. */
export type ToggleHandler = (this: HTMLElement, on: boolean, fromUser: boolean) => unknown;

declare module "../q/index.ts" {
  interface QChain<Entry> {
    /** Makes clicks turn each element on and off, and calls the handler for every change. */
    toggle(handler: ToggleHandler): this;
    /** Turns the elements on or off, by default as if the user had done it. */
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
