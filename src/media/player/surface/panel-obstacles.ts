/** What the floating player avoids covering: the page's bars and open popovers and dialogs */
import type { Box } from "./panel-placement.ts";

/** A dialog's backdrop covers the whole page, so only its frame counts. */
const OBSTACLES = [
  ...["[data-media-obstruction]", '[role="dialog"]:not(.promptWindowBackDrop)', ".promptWindowInner"],
  ...[".media-controls.pinned", ".media-player-credit:not([hidden])"],
  ...["#settingsSlider", "#multiSelect", "#selectedItemsPanel", "#leftBar"],
].join(", ");

/** All obstacles, including those that are still appearing */
export function findObstacles(host: HTMLElement): HTMLElement[] {
  // A menu of the player's own buttons is attached to it, so avoiding it would never end.
  const hasMenu = host.querySelector('[aria-expanded="true"]') !== null;
  return [...document.querySelectorAll<HTMLElement>(OBSTACLES)].filter((element) => {
    if (host.contains(element) || (hasMenu && element.matches("[popover]"))) return false;
    return element.checkVisibility({ visibilityProperty: true });
  });
}

export function isTransparent(element: Element): boolean {
  return !element.checkVisibility({ opacityProperty: true });
}

/** The box of an element, relative to the corner of the area */
export function boxWithin(area: Box, element: Element): Box {
  const { height, width, x, y } = element.getBoundingClientRect();
  return { x: x - area.x, y: y - area.y, width, height };
}

/** Resolves when these elements have stopped moving; undefined if none is moving. */
export function waitForAnimations(elements: readonly Element[]): Promise<unknown> | undefined {
  const moves = elements
    // A dialog appears together with its backdrop.
    .flatMap((element) => [...element.getAnimations(), ...(element.parentElement?.getAnimations() ?? [])])
    .filter(({ effect, playState }) => playState === "running" && effect?.getComputedTiming().endTime !== Infinity);
  return moves.length ? Promise.allSettled(moves.map(({ finished }) => finished)) : undefined;
}

/** The part of a row that its player occupies. The row may reserve space below it for the controls. */
export function playerPlace(row: HTMLElement): DOMRect {
  const { height, width, x, y } = row.getBoundingClientRect();
  return new DOMRect(x, y, width, height - Number.parseFloat(getComputedStyle(row).paddingBottom));
}

/** How much of an element's box is cut off at its top, right, bottom and left; null if it isn't visible at all */
export function hiddenEdges(element: Element, own: DOMRect): [number, number, number, number] | null {
  // While a search hides the lists, they keep their layout.
  if (!element.checkVisibility({ visibilityProperty: true })) return null;
  let top = Math.max(own.top, 0);
  let left = Math.max(own.left, 0);
  let right = Math.min(own.right, innerWidth);
  let bottom = Math.min(own.bottom, innerHeight);
  for (let parent = element.parentElement; parent && parent !== document.body; parent = parent.parentElement) {
    if (!/auto|scroll|hidden|clip/.test(getComputedStyle(parent).overflow)) continue;
    const box = parent.getBoundingClientRect();
    top = Math.max(top, box.top);
    left = Math.max(left, box.left);
    right = Math.min(right, box.right);
    bottom = Math.min(bottom, box.bottom);
  }
  if (right <= left || bottom <= top) return null;
  return [top - own.top, own.right - right, own.bottom - bottom, left - own.left];
}
