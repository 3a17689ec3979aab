/** Determines what a drop at a point of the window would do. Used by everything that can be dragged over the lists. */
import { FOLDER } from "../../../shared/bookmarks/index.ts";
import { recordOfRow } from "../opening/opening.ts";
import { isFolderPanel, listOf, newItemSlot, panelAt, rowHeight } from "../panels/panels.ts";
import { lowerEdge } from "./edge-scroll.ts";
import { type DropZone, dropZoneForPoint } from "./motion/drop-zone.ts";
import { originOf, placeIn } from "./motion/geometry.ts";
import type { ListGapMotion } from "./motion/list-gap-motion.ts";

/**
 * In pixels from the top of a row that isn't a folder. A drop above this line goes before the row, one below it after
 * the row.
 */
const UPPER_PART = 21;

export interface DropPlace {
  /** The list under the point */
  panel: HTMLElement;
  /** The row, or the element after the last one; undefined outside the rows */
  target?: HTMLElement;
  zone: DropZone;
}

export interface DropPlaceOptions {
  /** Rows are measured at the positions that they will have after this motion. */
  motion?: ListGapMotion;
  /** The folder that the drop would go into so far */
  folder?: HTMLElement;
  /** Whether the row itself is being dragged. Nothing can be dropped into it then. */
  isHeld?(row: HTMLElement): boolean;
}

/** Returns the place under a point, undefined outside of the lists. */
export function findDropPlace(
  x: number,
  y: number,
  { folder, isHeld, motion }: DropPlaceOptions = {},
): DropPlace | undefined {
  // Below a list that was scrolled to its end there is a gap, which should still count as the end of the list.
  const panel = panelAt(x, y) ?? panelAt(x, Math.min(y, lowerEdge()));
  if (!panel || !isFolderPanel(panel)) return undefined;
  const list = listOf(panel);
  const origin = originOf(list);
  const topOf = (element: Element) => placeIn(origin, element as HTMLElement).top + (motion?.restShift(element) ?? 0);
  const height = (y - origin.top) / origin.scale;
  const target = targetAt(list, height, topOf) ?? newItemSlot(panel)!;
  const { left, right } = target.getBoundingClientRect();
  if (x < left || x > right) return { panel, zone: "after" };
  if (target.matches(".new")) return { panel, target, zone: "before" };

  const top = topOf(target);
  const takesItems = recordOfRow(target)?.is_url === FOLDER && !isHeld?.(target);
  const zone = takesItems
    ? dropZoneForPoint(height, { top, height: rowHeight() }, target === folder)
    : height - top < UPPER_PART
      ? "before"
      : "after";
  return { panel, target, zone };
}

/**
 * Returns the row at a height of its list: the first row if the point is above all rows, undefined if it is below all
 * of them.
 */
function targetAt(list: HTMLElement, height: number, topOf: (row: Element) => number): HTMLElement | undefined {
  // All rows have the same height, so the row can be found by its number, except for hidden rows and other elements.
  const rows = list.children;
  let row = rowFrom(rows[Math.max(0, Math.min(Math.floor(height / rowHeight()), rows.length - 1))], "next");
  row ??= rowFrom(rows[rows.length - 1], "previous");
  while (row && topOf(row) > height) {
    const above = rowFrom(row.previousElementSibling, "previous");
    if (!above) return row;
    row = above;
  }
  while (row && topOf(row) + rowHeight() <= height) row = rowFrom(row.nextElementSibling, "next");
  return row;
}

/** Returns the nearest visible row from an element on, including the element itself. */
function rowFrom(element: Element | null | undefined, way: "next" | "previous"): HTMLElement | undefined {
  let row = element;
  while (row && !row.matches(".menuItem:not(.hidden, [hidden], .deleting)")) row = row[`${way}ElementSibling`];
  return (row as HTMLElement | null) ?? undefined;
}
