/**
 * Shows in the lists where something would be dropped: a marker takes its place among the rows, or the folder that
 * would receive it fills with its color. Used for dragged rows, and when choosing a place for selected items.
 */
import { itemClick } from "../opening/opening.ts";
import { panelId, rowId } from "../panels/panels.ts";
import { canAddToList } from "../rows/new-item-input.ts";
import { type DropPlace, findDropPlace } from "./drop-place.ts";
import { LEAVING_WAY } from "./motion/drag-out-sampler.ts";
import { FolderDropPreview } from "./motion/folder-drop-preview.ts";
import { rowMotion } from "./motion/row-motion.ts";
import type { DropTarget } from "./move-dropped-row.ts";

/** The position of the pointer: over a list, and over a place in it */
export interface Hover {
  isOverList: boolean;
  isOverPlace: boolean;
}

const NOWHERE: Hover = { isOverList: false, isOverPlace: false };

export interface PlaceMarkerOptions {
  /** Whether the dragged row may go into a folder */
  mayGoInto?(folderId: number): boolean;
  /** Whether a folder's row is itself being dragged. Nothing can be dropped into it then. */
  isHeld?(row: HTMLElement): boolean;
  /** Called with whether a drop is refused at the pointer's position. */
  onDropRefused?(isRefused: boolean): void;
}

export class PlaceMarker {
  /** It has the class "hidden" outside the lists, and "invalid" where nothing can be dropped. */
  readonly element: HTMLElement;
  readonly #options: PlaceMarkerOptions;
  #folder: FolderDropPreview | undefined;
  /** The pointer's last position before the folder opened */
  #pointer = { x: 0, y: 0 };

  constructor(element: HTMLElement, options: PlaceMarkerOptions = {}) {
    this.element = element;
    this.#options = options;
  }

  /** Nothing can be dropped at the current position. */
  get isDropRefused(): boolean {
    rowMotion()?.drag?.settle();
    const { classList, isConnected } = this.element;
    return !isConnected || classList.contains("hidden") || classList.contains("invalid");
  }

  /** The row of the folder that a drop would go into */
  get folder(): HTMLElement | undefined {
    return this.#folder?.folder;
  }

  /** Where a drop would go now */
  get target(): DropTarget {
    if (this.folder) return { folderId: rowId(this.folder) };
    return { folderId: panelId(this.element.closest(".menuList")!), marker: this.element };
  }

  /** The position of the marker in the window, if it is visible */
  get rect(): Pick<DOMRectReadOnly, "left" | "top" | "width" | "height"> | null {
    return this.isDropRefused ? null : (rowMotion()?.drag?.dropRect() ?? this.element.getBoundingClientRect());
  }

  /** Moves the marker to the place under a point of the window. */
  seek(x: number, y: number): Hover {
    const motion = rowMotion()?.drag;
    if (motion?.containsPoint(x, y)) {
      this.#change(() => {
        this.clearFolder();
        if (motion.retainedGap) this.#put(motion.retainedGap.anchor, "before");
      });
      return { isOverList: true, isOverPlace: true };
    }
    const { isHeld } = this.#options;
    const place = findDropPlace(x, y, { motion, folder: this.folder, isHeld });
    if (!this.#folder?.opened) this.#pointer = { x, y };
    else if (!place?.target && Math.hypot(x - this.#pointer.x, y - this.#pointer.y) < LEAVING_WAY) {
      // The pointer rests, but the opening folder has moved the lists away. The drop still goes into the folder.
      return { isOverList: true, isOverPlace: true };
    }
    if (!place) return this.leave();
    const { target } = place;
    // Beside the rows the marker stays where it was.
    this.#change(() => (target ? this.#goTo(place, target, { clientX: x, clientY: y }) : this.clearFolder()));
    return { isOverList: true, isOverPlace: target !== undefined };
  }

  /** Puts the marker into a folder's row or before another element, for the keyboard. */
  show(panel: HTMLElement, target: HTMLElement, zone: "before" | "inside"): void {
    if (this.folder === target && this.#folder?.opened) return;
    this.#change(() => this.#goTo({ panel, target, zone }, target));
  }

  /** Call this when the pointer has left the lists. */
  leave(): Hover {
    this.#change(() => {
      this.clearFolder();
      this.#judge(false);
      this.element.classList.add("hidden");
    });
    return NOWHERE;
  }

  /** Keeps the highlighted folder from opening. */
  holdFolder(): void {
    this.#folder?.stop();
  }

  clearFolder(): void {
    this.#folder?.clear();
    this.#folder = undefined;
  }

  #change(change: () => void): void {
    const motion = rowMotion()?.drag;
    if (motion) motion.change(change);
    else change();
  }

  #judge(isRefused: boolean): void {
    this.element.classList.toggle("invalid", isRefused);
    this.#options.onDropRefused?.(isRefused);
  }

  #goTo(place: DropPlace, target: HTMLElement, pointer?: { clientX: number; clientY: number }): void {
    const isRefused = !this.#isWelcome(place, target);
    this.#judge(isRefused);
    this.element.classList.remove("hidden");
    if (isRefused || place.zone !== "inside") {
      this.clearFolder();
      // The marker shows the refusal behind the row that refuses.
      this.#put(target, isRefused ? "after" : (place.zone as "before" | "after"));
      return;
    }
    if (this.folder !== target) {
      this.clearFolder();
      this.#folder = new FolderDropPreview(target, this.element, (folder) => void openFolder(folder), pointer);
      // With the keyboard, a key opens the folder, not a pause.
      if (!pointer) this.#folder.stop();
    }
    if (pointer) this.#folder?.updatePointer(pointer.clientX, pointer.clientY);
  }

  #isWelcome({ panel, zone }: DropPlace, target: HTMLElement): boolean {
    if (!canAddToList(panel.matches(".webfeed-list") || (zone === "inside" && target.matches(".webfeed, .open-feed"))))
      return false;
    return this.#options.mayGoInto?.(zone === "inside" ? rowId(target) : panelId(panel)) !== false;
  }

  #put(target: HTMLElement, side: "before" | "after"): void {
    const neighbor = side === "before" ? target.previousElementSibling : target.nextElementSibling;
    // Every change of a list makes the browser lay out all of its rows again.
    if (neighbor !== this.element) target[side](this.element);
  }
}

/** Opens a folder regardless of the keys that are held down. An open folder stays open. */
function openFolder(row: HTMLElement): Promise<void> {
  return itemClick({ currentTarget: row, shiftKey: false, altKey: false, preventDefault() {} });
}
