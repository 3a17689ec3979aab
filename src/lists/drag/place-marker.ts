/**
 * Shows in the lists where something that is held would lie: a marker plays it among the rows, and the folder that would take it
 * fills with its colour. For a dragged row, and for a selection that looks for a place.
 */
import { itemClick } from "../opening/opening.ts";
import { panelId, rowId } from "../panels/panels.ts";
import { canAddToList } from "../rows/new-item-input.ts";
import { type DropPlace, findDropPlace } from "./drop-place.ts";
import { FolderDropPreview } from "./motion/folder-drop-preview.ts";
import { rowMotion } from "./motion/row-motion.ts";
import type { DropTarget } from "./move-dropped-row.ts";

/** Where the pointer is: over a list, and over a place in it. */
export interface Hover {
  isOverList: boolean;
  isOverPlace: boolean;
}

const NOWHERE: Hover = { isOverList: false, isOverPlace: false };

export interface PlaceMarkerOptions {
  /** Whether what is held may go into a folder. */
  mayGoInto?(folderId: number): boolean;
  /** Whether a folder's row is held itself: then it takes nothing in. */
  isHeld?(row: HTMLElement): boolean;
  /** Whether the place under the pointer says no. */
  onVerdict?(isRefused: boolean): void;
}

export class PlaceMarker {
  /** Its classes say more: "hidden" outside of the lists, "invalid" where nothing may lie. */
  readonly element: HTMLElement;
  readonly #options: PlaceMarkerOptions;
  #folder: FolderDropPreview | undefined;

  constructor(element: HTMLElement, options: PlaceMarkerOptions = {}) {
    this.element = element;
    this.#options = options;
  }

  /** It stands in no place that takes anything. */
  get isNowhere(): boolean {
    rowMotion()?.drag?.settle();
    const { classList, isConnected } = this.element;
    return !isConnected || classList.contains("hidden") || classList.contains("invalid");
  }

  /** The folder's row into which a drop would go. */
  get folder(): HTMLElement | undefined {
    return this.#folder?.folder;
  }

  /** Where a drop would go now. */
  get target(): DropTarget {
    if (this.folder) return { folderId: rowId(this.folder) };
    return { folderId: panelId(this.element.closest(".menuList")!), marker: this.element };
  }

  /** Where the marker is seen, as long as it stands anywhere. */
  get rect(): Pick<DOMRectReadOnly, "left" | "top" | "width" | "height"> | null {
    return this.isNowhere ? null : (rowMotion()?.drag?.dropRect() ?? this.element.getBoundingClientRect());
  }

  /** Goes to the place under a point of the window. */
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
    if (!place) return this.leave();
    const { target } = place;
    // Beside the rows it stays where it was.
    this.#change(() => (target ? this.#goTo(place, target, { clientX: x, clientY: y }) : this.clearFolder()));
    return { isOverList: true, isOverPlace: target !== undefined };
  }

  /** Goes into a folder's row, or before what else stands in a list: what has the keyboard's focus. */
  show(panel: HTMLElement, target: HTMLElement, zone: "before" | "inside"): void {
    if (this.folder === target && this.#folder?.opened) return;
    this.#change(() => this.#goTo({ panel, target, zone }, target));
  }

  /** The pointer has left the lists. */
  leave(): Hover {
    this.#change(() => {
      this.clearFolder();
      this.#judge(false);
      this.element.classList.add("hidden");
    });
    return NOWHERE;
  }

  /** The folder that would take what is held stays as it is. */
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
    this.#options.onVerdict?.(isRefused);
  }

  #goTo(place: DropPlace, target: HTMLElement, pointer?: { clientX: number; clientY: number }): void {
    const isRefused = !this.#isWelcome(place, target);
    this.#judge(isRefused);
    this.element.classList.remove("hidden");
    if (isRefused || place.zone !== "inside") {
      this.clearFolder();
      // The row that says no is the one before it.
      this.#put(target, isRefused ? "after" : (place.zone as "before" | "after"));
      return;
    }
    if (this.folder !== target) {
      this.clearFolder();
      this.#folder = new FolderDropPreview(target, this.element, (folder) => void openFolder(folder), pointer);
      // Whoever uses the keyboard has a key for that.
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
    const neighbour = side === "before" ? target.previousElementSibling : target.nextElementSibling;
    // Each change of a list costs a layout of all its rows.
    if (neighbour !== this.element) target[side](this.element);
  }
}

/** Opens a folder whatever keys are held, and leaves an open one open. */
function openFolder(row: HTMLElement): Promise<void> {
  return itemClick({ currentTarget: row, shiftKey: false, altKey: false, preventDefault() {} });
}
