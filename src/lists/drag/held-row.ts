/** A row in somebody's hand: what follows the pointer, and what the lists show of where it would lie. */
import { assertMoveKeepsTree, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { isMotionTurnedOff } from "../../core/preferences/index.ts";
import { account } from "../../server/state/index.ts";
import { makeDragElements } from "./drag-elements.ts";
import type { DragPartner } from "./drag-partner.ts";
import { DragPreviewMotion, prepareDragPreviewSurface } from "./motion/drag-preview.ts";
import { rowMotion } from "./motion/row-motion.ts";
import type { DropTarget } from "./move-dropped-row.ts";
import { type Hover, PlaceMarker } from "./place-marker.ts";

export class HeldRow {
  readonly preview: HTMLElement;
  /** Lies over the page, so that nothing in it answers to the pointer. */
  readonly cover: HTMLElement;
  readonly #row: HTMLElement;
  /** Plays the row in the lists. */
  readonly #place: PlaceMarker;
  readonly #motion: DragPreviewMotion;
  /** Its list has let go of it. */
  #isTaken = false;

  /** Shows the row in the hand. It leaves its list with `leaveList`. */
  constructor(row: HTMLElement, record: StackRecord | undefined, partner: DragPartner | undefined) {
    this.#row = row;
    const place = row.getBoundingClientRect();
    const { cover, marker, preview } = makeDragElements(row, record);
    this.preview = preview;
    this.#place = new PlaceMarker(marker, {
      mayGoInto: (folderId) => (!record || canMoveInto(record, folderId)) && partner?.mayGoInto?.(folderId) !== false,
      onVerdict: (isRefused) => preview.classList.toggle("invalid", isRefused),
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

  /** Takes the row out of its list, where its place stays open. That costs a layout of the list, so it has its own frame. */
  leaveList(): void {
    this.#isTaken = true;
    const { marker } = this;
    const row = this.#row;
    rowMotion()?.handoff(row, marker);
    row.classList.add("hidden");
    if (row.parentElement?.matches(".listPH")) row.before(marker);
  }

  get marker(): HTMLElement {
    return this.#place.element;
  }

  /** The row lies in no place that takes it. */
  get isNowhere(): boolean {
    return this.#place.isNowhere;
  }

  /** The folder's row into which it would go. */
  get folder(): HTMLElement | undefined {
    return this.#place.folder;
  }

  /** Where it would lie now. */
  get target(): DropTarget {
    return this.#place.target;
  }

  /** Goes along with the pointer. `isElsewhere`: the lists aren't meant. */
  follow(x: number, y: number, isElsewhere: boolean): Hover {
    this.#motion.move(x, y);
    if (!this.#isTaken) return { isOverList: false, isOverPlace: false };
    return isElsewhere ? this.#place.leave() : this.#place.seek(x, y);
  }

  /** Leaves the hand: it flies into its place, and the folder that would take it waits. */
  letGo(): void {
    // In a window that is left, it would still be on its way when somebody comes back.
    const place = document.hasFocus() ? this.#place.rect : null;
    this.#place.holdFolder();
    this.#motion.finish(place, () => this.preview.remove());
  }

  /** Ends what the lists show of it. In between, `layDown` may give the row another place. */
  end(layDown?: () => void): void {
    this.letGo();
    rowMotion()?.handoff(this.marker, this.#row);
    this.cover.remove();
    this.#place.clearFolder();
    layDown?.();
    this.marker.remove();
    this.#row.classList.remove("hidden");
  }
}

/** Whether an item may go into a folder: none into itself. */
export function canMoveInto(record: StackRecord, folderId: number): boolean {
  try {
    assertMoveKeepsTree(account.stack, record, folderId);
    return true;
  } catch {
    return false;
  }
}
