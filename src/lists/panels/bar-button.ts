/** The buttons in a panel's bar: an icon with a name for tooltips and screen readers */
import { makeGlyph } from "../../core/ui/index.ts";

/** SVG paths in a box of 24 × 24 units */
const GLYPHS = {
  trash: "M10 11v6M14 11v6M19 6v14a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2V6M3 6h18M8 6V4a2 2 0 0 1 2-2h4a2 2 0 0 1 2 2v2",
  sort: "M3 16l4 4 4-4M7 20V4M21 8l-4-4-4 4M17 4v16",
  link: "M11 6l1.5-1.5a5 5 0 0 1 8.415 3.51A5 5 0 0 1 19.5 11.5L18 13M13 18l-1.5 1.5a5 5 0 0 1-8.415-3.51A5 5 0 0 1 4.5 12.5L6 11M9 15l6-6",
  pin: "M12 17v5M9 10.76a2 2 0 0 1-1.11 1.79l-1.78.9A2 2 0 0 0 5 15.24V16a1 1 0 0 0 1 1h12a1 1 0 0 0 1-1v-.76a2 2 0 0 0-1.11-1.79l-1.78-.9A2 2 0 0 1 15 10.76V7a1 1 0 0 1 1-1 2 2 0 0 0 0-4H8a2 2 0 0 0 0 4 1 1 0 0 1 1 1z",
};

export function makeBarButton(glyph: keyof typeof GLYPHS, name: string): HTMLButtonElement {
  const button = document.createElement("button");
  button.type = "button";
  renderBarButton(button, glyph, name);
  return button;
}

/** Turns any clickable element into a button of the bar. */
export function renderBarButton(element: HTMLElement, glyph: keyof typeof GLYPHS, name: string): void {
  element.classList.add("stackBarAction", "basic-tooltip", "captureFocus");
  labelBarButton(element, name);
  element.append(makeGlyph(GLYPHS[glyph]));
}

export function labelBarButton(element: HTMLElement, name: string): void {
  element.dataset["title"] = name;
  element.ariaLabel = name;
}

/** Returns the id of the item that a bar belongs to, 0 for the root folder. */
export function barStackId(button: Element): number {
  const bar = button.closest(".stackBarActions");
  const id = Number(bar?.getAttribute("stack_id") ?? button.closest(".menuList")?.getAttribute("parent_id"));
  return id > 0 ? id : 0;
}
