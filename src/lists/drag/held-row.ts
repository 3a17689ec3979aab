/** A row in somebody's hand: what follows the pointer, and what the lists show of where it would lie. */
import { assertMoveKeepsTree, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { isMotionTurnedOff } from "../../core/preferences/index.ts";
import { account } from "../../server/state/index.ts";
import { itemClick } from "../opening/opening.ts";
import { panelId, rowId } from "../panels/panels.ts";
import { canAddToList } from "../rows/new-item-input.ts";
import { makeDragElements } from "./drag-elements.ts";
import type { DragPartner } from "./drag-partner.ts";
import { type DropPlace, findDropPlace } from "./drop-place.ts";
import { DragPreviewMotion, prepareDragPreviewSurface } from "./motion/drag-preview.ts";
import { FolderDropPreview } from "./motion/folder-drop-preview.ts";
import { rowMotion } from "./motion/row-motion.ts";
import type { DropTarget } from "./move-dropped-row.ts";

/** Where the pointer is: over a list, and over a place in it. */
export interface Hover {
  isOverList: boolean;
  isOverPlace: boolean;
}

const NOWHERE: Hover = { isOverList: false, isOverPlace: false };

export class HeldRow {
  /** Plays the row in the lists. "hidden": the pointer is outside of them; "invalid": the row can't lie there. */
  readonly marker: HTMLElement;
  readonly preview: HTMLElement;
  /** Lies over the page, so that nothing in it answers to the pointer. */
  readonly cover: HTMLElement;
  readonly #row: HTMLElement;
  readonly #record: StackRecord | undefined;
  readonly #motion: DragPreviewMotion;
  /** Its list has let go of it. */
  #isTaken = false;
  #folder: FolderDropPreview | undefined;

  /** Shows the row in the hand. It leaves its list with `leaveList`. */
  constructor(row: HTMLElement, record: StackRecord | undefined, partner: DragPartner | undefined) {
    this.#row = row;
    this.#record = record;
    const place = row.getBoundingClientRect();
    const { cover, marker, preview } = makeDragElements(row, record);
    this.marker = marker;
    this.preview = preview;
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

  /** The row lies in no place that takes it. */
  get isNowhere(): boolean {
    rowMotion()?.drag?.settle();
    const { classList, isConnected } = this.marker;
    return !isConnected || classList.contains("hidden") || classList.contains("invalid");
  }

  /** The folder's row into which it would go. */
  get folder(): HTMLElement | undefined {
    return this.#folder?.folder;
  }

  /** Where it would lie now. */
  get target(): DropTarget {
    if (this.folder) return { folderId: rowId(this.folder) };
    return { folderId: panelId(this.marker.closest(".menuList")!), marker: this.marker };
  }

  /** Goes along with the pointer. `isElsewhere`: the lists aren't meant. */
  follow(x: number, y: number, isElsewhere: boolean): Hover {
    this.#motion.move(x, y);
    if (!this.#isTaken) return NOWHERE;
    return isElsewhere ? this.#leaveLists() : this.#seekPlace(x, y);
  }

  /** Leaves the hand: it flies into its place, and the folder that would take it waits. */
  letGo(): void {
    // In a window that is left, it would still be on its way when somebody comes back.
    const isSeen = !this.isNowhere && document.hasFocus();
    const place = isSeen ? (rowMotion()?.drag?.dropRect() ?? this.marker.getBoundingClientRect()) : null;
    this.#folder?.stop();
    this.#motion.finish(place, () => this.preview.remove());
  }

  /** Ends what the lists show of it. In between, `layDown` may give the row another place. */
  end(layDown?: () => void): void {
    this.letGo();
    rowMotion()?.handoff(this.marker, this.#row);
    this.cover.remove();
    this.#clearFolder();
    layDown?.();
    this.marker.remove();
    this.#row.classList.remove("hidden");
  }

  #seekPlace(x: number, y: number): Hover {
    const motion = rowMotion()?.drag;
    if (motion?.containsPoint(x, y)) {
      this.#change(() => {
        this.#clearFolder();
        if (motion.retainedGap) this.#put(motion.retainedGap.anchor, "before");
      });
      return { isOverList: true, isOverPlace: true };
    }
    const place = findDropPlace(x, y, { motion, folder: this.folder });
    if (!place) return this.#leaveLists();
    const { target } = place;
    // Beside the rows it stays where it was.
    this.#change(() => (target ? this.#goTo(place, target, x, y) : this.#clearFolder()));
    return { isOverList: true, isOverPlace: target !== undefined };
  }

  #change(change: () => void): void {
    const motion = rowMotion()?.drag;
    if (motion) motion.change(change);
    else change();
  }

  #goTo(place: DropPlace, target: HTMLElement, x: number, y: number): void {
    const isRefused = !this.#isWelcome(place, target);
    for (const element of [this.marker, this.preview]) element.classList.toggle("invalid", isRefused);
    this.marker.classList.remove("hidden");
    if (isRefused || place.zone !== "inside") {
      this.#clearFolder();
      // The row that says no is the one before it.
      this.#put(target, isRefused ? "after" : (place.zone as "before" | "after"));
      return;
    }
    if (this.folder !== target) {
      this.#clearFolder();
      const pointer = { clientX: x, clientY: y };
      this.#folder = new FolderDropPreview(target, this.marker, (folder) => void openFolder(folder), pointer);
    }
    this.#folder?.updatePointer(x, y);
  }

  #isWelcome({ panel, zone }: DropPlace, target: HTMLElement): boolean {
    if (!canAddToList(panel.matches(".webfeed-list"))) return false;
    return !this.#record || canMoveInto(this.#record, zone === "inside" ? rowId(target) : panelId(panel));
  }

  #put(target: HTMLElement, side: "before" | "after"): void {
    const neighbour = side === "before" ? target.previousElementSibling : target.nextElementSibling;
    // Each change of a list costs a layout of all its rows.
    if (neighbour !== this.marker) target[side](this.marker);
  }

  #leaveLists(): Hover {
    this.#change(() => {
      this.#clearFolder();
      for (const element of [this.marker, this.preview]) element.classList.remove("invalid");
      this.marker.classList.add("hidden");
    });
    return NOWHERE;
  }

  #clearFolder(): void {
    this.#folder?.clear();
    this.#folder = undefined;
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

/** Opens a folder whatever keys are held, and leaves an open one open. */
function openFolder(row: HTMLElement): Promise<void> {
  return itemClick({ currentTarget: row, shiftKey: false, altKey: false, preventDefault() {} });
}
