/** The lines of the player's menus: an icon, a label, and whether it is selected */
import { q } from "../../../core/q/index.ts";
import { makeElement } from "../../../core/ui/index.ts";
import { makeOrderIcon, type OrderIcon } from "./control-icons.ts";

export interface MenuLine {
  readonly element: HTMLButtonElement;
  /** Changes the label, and the value at its end. */
  name(label: string, value?: string): void;
  draw(icon: OrderIcon): void;
}

/** Whether a click came from the keyboard */
export const isKeyClick = ({ detail }: MouseEvent) => detail === 0;

export function makeMenuLine(icon: OrderIcon, label: string, click: (event: MouseEvent) => unknown): MenuLine {
  const element = makeElement("button", "app-status-check reset-kbd");
  element.type = "button";
  const words = makeElement("span", "", label);
  const value = makeElement("span", "media-menu-value");
  let shown: OrderIcon = icon;
  element.append(makeOrderIcon(icon), words);
  element.addEventListener("click", click);
  q(element).captureFocus();
  return {
    element,
    name(nextLabel, nextValue = "") {
      if (words.textContent !== nextLabel) words.textContent = nextLabel;
      if (value.textContent === nextValue) return;
      value.textContent = nextValue;
      if (nextValue) element.append(value);
      else value.remove();
    },
    draw(next) {
      if (next === shown) return;
      shown = next;
      element.firstElementChild!.replaceWith(makeOrderIcon(next));
    },
  };
}

/** The back button of a page that has replaced the menu */
export function makeBackButton(label: string, click: (event: MouseEvent) => unknown): HTMLButtonElement {
  const { element } = makeMenuLine("back", "", click);
  element.lastElementChild!.remove();
  element.classList.add("media-menu-back");
  element.ariaLabel = label;
  return element;
}
