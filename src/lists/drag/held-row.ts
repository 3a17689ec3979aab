/** A row that is being dragged: its preview at the pointer, and its placeholder in the lists. */
import { assertMoveKeepsTree, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { isMotionTurnedOff } from "../../core/preferences/index.ts";
import { account } from "../../server/state/index.ts";
import { panelStrip, rowHeight } from "../panels/panels.ts";
import { makeDragElements } from "./drag-elements.ts";
import type { DragPartner } from "./drag-partner.ts";
import { DragPreviewMotion, prepareDragPreviewSurface } from "./motion/drag-preview.ts";
import { rowMotion } from "./motion/row-motion.ts";
import type { DropTarget } from "./move-dropped-row.ts";
import { type Hover, PlaceMarker } from "./place-marker.ts";

export class HeldRow {
  readonly preview: HTMLElement;
  /** Covers the page, so that nothing in it reacts to the pointer */
  readonly cover: HTMLElement;
  readonly #row: HTMLElement;
  /** The placeholder in the lists */
  readonly #place: PlaceMarker;
  readonly #motion: DragPreviewMotion;
  /** The row has been removed from its list. */
  #isTaken = false;
  /** The scroll position of that list when the row was removed */
  #listTop = 0;

  /** Shows the preview. `leaveList` then removes the row from its list. */
  constructor(row: HTMLElement, record: StackRecord | undefined, partner: DragPartner | undefined) {
    this.#row = row;
    const place = row.getBoundingClientRect();
    const { cover, marker, preview } = makeDragElements(row, record);
    this.preview = preview;
    this.#place = new PlaceMarker(marker, {
      mayGoInto: (folderId) => (!record || canMoveInto(record, folderId)) && partner?.mayGoInto?.(folderId) !== false,
      onDropRefused: (isRefused) => preview.classList.toggle("invalid", isRefused),
    });
    this.cover = cover;
    partner?.decorateDragPreview?.(preview);
    document.body.append(cover, preview);
    const expandedWidth = partner?.pointerOverPartner
      ? document.querySelector<HTMLElement>("#menuStack .menuItem:not(.hidden)")?.offsetWidth
      : undefined;
    prepareDragPreviewSurface(preview, { expandedWidth });
    this.#motion = new DragPreviewMotion(preview, place, isMotionTurnedOff);
  }

  /** Removes the row from its list and leaves a gap. This causes a layout, so it should have a frame of its own. */
  leaveList(): void {
    this.#isTaken = true;
    this.#listTop = panelStrip().places.topOf(this.#row);
    const { marker } = this;
    const row = this.#row;
    rowMotion()?.handoff(row, marker);
    row.classList.add("hidden");
    if (row.parentElement?.matches(".listPH")) row.before(marker);
  }

  get marker(): HTMLElement {
    return this.#place.element;
  }

  /** The row can't be dropped at the current position. */
  get isDropRefused(): boolean {
    return this.#place.isDropRefused;
  }

  /** The row of the folder into which it would be dropped */
  get folder(): HTMLElement | undefined {
    return this.#place.folder;
  }

  /** Where it would be dropped */
  get target(): DropTarget {
    return this.#place.target;
  }

  /** Follows the pointer. `isElsewhere`: the pointer isn't over the lists. */
  follow(x: number, y: number, isElsewhere: boolean): Hover {
    this.#motion.move(x, y);
    if (!this.#isTaken) return { isOverList: false, isOverPlace: false };
    return isElsewhere ? this.#place.leave() : this.#place.seek(x, y);
  }

  /** Ends the preview, which moves to the row's new place. */
  release(): void {
    // In a window without the focus, the animation would only continue when the user returns.
    const place = document.hasFocus() ? this.#place.rect : null;
    this.#place.holdFolder();
    this.#motion.finish(place, () => this.preview.remove());
  }

  /** Ends the drag. `placeRow` may give the row another place. */
  end(placeRow?: () => void): void {
    this.release();
    rowMotion()?.handoff(this.marker, this.#row);
    this.cover.remove();
    this.#place.clearFolder();
    placeRow?.();
    this.marker.remove();
    this.#row.classList.remove("hidden");
    if (this.#isTaken && !placeRow) this.#restoreScroll();
  }

  /**
   * Restores the scroll position of the row's list. The list was shorter without the row, so it may have scrolled. All
   * rows should be where the user last saw them.
   */
  #restoreScroll(): void {
    const { places } = panelStrip();
    places.scroll(this.#row, () => {
      const missing = this.#listTop - places.topOf(this.#row);
      // If the difference is larger, the user has scrolled.
      return missing > 0 && missing < rowHeight() + 1 ? missing : 0;
    });
  }
}

/** Whether an item may be moved into a folder; no folder can be moved into itself. */
export function canMoveInto(record: StackRecord, folderId: number): boolean {
  try {
    assertMoveKeepsTree(account.stack, record, folderId);
    return true;
  } catch {
    return false;
  }
}
