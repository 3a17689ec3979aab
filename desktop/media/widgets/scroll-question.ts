/**
 * Finds out whether a player can be scrolled at the position of the pointer. If not, the wheel scrolls the lists around
 * it.
 */
import type { WidgetScroll } from "../../../shared/desktop/index.ts";

/** Sent as source text and run in the player's frame. */
function findScroll(x: number, y: number): WidgetScroll {
  const found = { up: false, down: false, left: false, right: false };
  for (let element = document.elementFromPoint(x, y); element; element = element.parentElement) {
    const { overflowX, overflowY } = getComputedStyle(element);
    const isPage = element === document.scrollingElement;
    const scrolls = (overflow: string) => /auto|scroll/.test(overflow) || (isPage && overflow === "visible");
    const { clientHeight, clientWidth, scrollHeight, scrollLeft, scrollTop, scrollWidth } = element;
    if (scrolls(overflowY)) {
      found.up ||= scrollTop > 0;
      found.down ||= scrollTop + clientHeight < scrollHeight - 1;
    }
    if (scrolls(overflowX)) {
      found.left ||= scrollLeft > 0;
      found.right ||= scrollLeft + clientWidth < scrollWidth - 1;
    }
  }
  return found;
}

/** Returns the script that the player's frame runs for a position, in CSS pixels. */
export function scrollQuestion(x: number, y: number): string {
  return `(${findScroll})(${x}, ${y})`;
}

/** The answer comes from another site, so it is validated. */
export function readScroll(answer: unknown): WidgetScroll | null {
  if (typeof answer !== "object" || !answer) return null;
  const { down, left, right, up } = answer as Record<string, unknown>;
  return { up: up === true, down: down === true, left: left === true, right: right === true };
}
