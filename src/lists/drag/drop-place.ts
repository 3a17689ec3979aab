/** Finds out what a drop at a point of the window would mean. Whoever drags something over the lists asks here. */
import { FOLDER } from "../../../shared/bookmarks/index.ts";
import { recordOfRow } from "../opening/opening.ts";
import { isFolderPanel, listOf, newItemSlot, panelAt, rowHeight } from "../panels/panels.ts";
import { lowerEdge } from "./edge-scroll.ts";
import { type DropZone, dropZoneForPoint } from "./motion/drop-zone.ts";
import { originOf, placeIn } from "./motion/geometry.ts";
import type { ListGapMotion } from "./motion/list-gap-motion.ts";

/** Pixels from the top of a row that takes nothing in: above, a drop goes before it. */
const UPPER_PART = 21;

export interface DropPlace {
  /** The list under the point. */
  panel: HTMLElement;
  /** The row, or what stands behind the last one; nothing beside the rows. */
  target?: HTMLElement;
  zone: DropZone;
}

export interface DropPlaceOptions {
  /** The rows count where they will be once it has come to rest. */
  motion?: ListGapMotion;
  /** The folder that the drop goes into so far. */
  folder?: HTMLElement;
  /** Whether a row is held itself: then it takes nothing in. */
  isHeld?(row: HTMLElement): boolean;
}

/** The place under a point; nothing outside of the lists. */
export function findDropPlace(
  x: number,
  y: number,
  { folder, isHeld, motion }: DropPlaceOptions = {},
): DropPlace | undefined {
  // A list that was scrolled to its end leaves a gap below it, where people still hold what they have brought there.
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

/** The row at a height of its list, the first one above all of them; nothing below the last one. */
function targetAt(list: HTMLElement, height: number, topOf: (row: Element) => number): HTMLElement | undefined {
  // Rows are as high as each other, so it is found from its number, give or take what is hidden and what lies among them.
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

/** The next row from an element on, itself included. */
function rowFrom(element: Element | null | undefined, way: "next" | "previous"): HTMLElement | undefined {
  let row = element;
  while (row && !row.matches(".menuItem:not(.hidden, [hidden], .deleting)")) row = row[`${way}ElementSibling`];
  return (row as HTMLElement | null) ?? undefined;
}
