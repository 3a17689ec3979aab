/** What the floating player stands clear of: the page's bars and whatever has opened over it. */
import type { Box } from "./panel-placement.ts";

/** A dialog covers the whole page, so only its frame counts. */
const OBSTACLES = [
  ...["[data-media-obstruction]", '[role="dialog"]:not(.promptWindowBackDrop)', ".promptWindowInner"],
  ...[".media-controls.pinned", ".media-player-credit:not([hidden])"],
  ...["#settingsSlider", "#multiSelect", "#selectedItemsPanel", "#leftBar"],
].join(", ");

/** All of them, also those that only begin to appear. */
export function findObstacles(host: HTMLElement): HTMLElement[] {
  // A menu of the player's own buttons hangs from it, and would chase it over the page.
  const hasMenu = host.querySelector('[aria-expanded="true"]') !== null;
  return [...document.querySelectorAll<HTMLElement>(OBSTACLES)].filter((element) => {
    if (host.contains(element) || (hasMenu && element.matches("[popover]"))) return false;
    return element.checkVisibility({ visibilityProperty: true });
  });
}

export function isTransparent(element: Element): boolean {
  return !element.checkVisibility({ opacityProperty: true });
}

/** Where an element is, counted from the corner of the area. */
export function boxWithin(area: Box, element: Element): Box {
  const { height, width, x, y } = element.getBoundingClientRect();
  return { x: x - area.x, y: y - area.y, width, height };
}

/** Resolves when these elements have come to rest; nothing when they rest already. */
export function comeToRest(elements: readonly Element[]): Promise<unknown> | undefined {
  const moves = elements
    // A dialog appears with what lies behind it.
    .flatMap((element) => [...element.getAnimations(), ...(element.parentElement?.getAnimations() ?? [])])
    .filter(({ effect, playState }) => playState === "running" && effect?.getComputedTiming().endTime !== Infinity);
  return moves.length ? Promise.allSettled(moves.map(({ finished }) => finished)) : undefined;
}

/** The part of a row that its player has. Below it the row may keep room for the controls. */
export function playerPlace(row: HTMLElement): DOMRect {
  const { height, width, x, y } = row.getBoundingClientRect();
  return new DOMRect(x, y, width, height - Number.parseFloat(getComputedStyle(row).paddingBottom));
}

/** How much of an element's box is cut off at its top, right, bottom and left; null when nothing of it shows. */
export function hiddenEdges(element: Element, own: DOMRect): [number, number, number, number] | null {
  // Lists keep their place while a search hides them.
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
