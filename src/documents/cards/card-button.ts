/** The buttons of a card. */
import { makeElement, makeGlyph } from "../../core/ui/index.ts";

/** SVG paths in a square of 24 units */
const GLYPHS = {
  remove: "M10 11v6M14 11v6M19 6v14a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2V6M3 6h18M8 6V4a2 2 0 0 1 2-2h4a2 2 0 0 1 2 2v2",
  open: "M7 7h10v10M7 17 17 7",
  location: "M12 5a7 7 0 1 0 0 14 7 7 0 1 0 0-14M12 2v3M12 19v3M2 12h3M19 12h3",
  select: "M21.801 10A10 10 0 1 1 17 3.335M9 11l3 3L22 4",
};

/** Gives a link or a button the icon and the label of a card's action. */
export function renderCardButton(element: HTMLElement, icon: keyof typeof GLYPHS, label: string): void {
  element.classList.add("iconButton", "small", "basic-tooltip");
  element.dataset["icon"] = icon;
  element.dataset["title"] = element.ariaLabel = label;
  element.append(makeGlyph(GLYPHS[icon]));
}

export function makeCardButton(
  icon: keyof typeof GLYPHS,
  label: string,
  act: (click: MouseEvent) => void,
): HTMLButtonElement {
  const button = makeElement("button");
  button.type = "button";
  renderCardButton(button, icon, label);
  button.addEventListener("click", act);
  return button;
}
