/** What the floating player stands clear of: the page's bars and whatever has opened over it. */
import type { Box } from "./panel-placement.ts";

/** A dialog covers the whole page, so only its frame counts. */
const OBSTACLES = [
  ...["[data-media-obstruction]", '[role="dialog"]:not(.promptWindowBackDrop)', ".promptWindowInner"],
  ...[".media-controls.pinned", ".media-player-credit:not([hidden])"],
  ...["#settingsSlider", "#multiSelect", "#selectedItemsPanel", "#leftBar"],
].join(", ");

/** Where they are, counted from the corner of the area. */
export function findObstacles(host: HTMLElement, area: Box): Box[] {
  // A menu of the player's own buttons hangs from it, and would chase it over the page.
  const hasMenu = host.querySelector('[aria-expanded="true"]') !== null;
  return [...document.querySelectorAll<HTMLElement>(OBSTACLES)]
    .filter((element) => {
      if (host.contains(element) || (hasMenu && element.matches("[popover]"))) return false;
      return element.checkVisibility({ opacityProperty: true, visibilityProperty: true });
    })
    .map((element) => {
      const { height, width, x, y } = element.getBoundingClientRect();
      return { x: x - area.x, y: y - area.y, width, height };
    });
}

/** By how much a box in the page is covered at its top, right, bottom and left; null when nothing of it shows. */
export function hiddenEdges(element: Element): [number, number, number, number] | null {
  const own = element.getBoundingClientRect();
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
