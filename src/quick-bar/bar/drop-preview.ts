/**
 * Dresses what is held, so that people see what letting go would do: over the bar and beside the lists it is a shortcut, over the
 * lists a row, with a sign beside it. The lists move it (`HeldRow`).
 */
import "./drop-preview.css";
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { RemovalPreview } from "../../lists/index.ts";
import { finishDropActionIcons, renderDropActionIcons, type ShownAction } from "./drop-action-icons.ts";
import type { DropAction } from "./save-drops.ts";
import { folderOf, lettersOf } from "./shortcut-look.ts";

/** The side of what is held as a shortcut, in pixels. */
const TILE = "44px";

/** How the thing looks as a shortcut. */
export interface HeldLook {
  /** A CSS image; "" for a folder with letters. */
  image: string;
  title: string;
  /** Gives a folder its colour. */
  folderId?: number | undefined;
}

interface Hand {
  isInLists: boolean;
  /** Over a place in them. */
  isOverPlace: boolean;
  /** By the keys that are held. */
  action: DropAction;
}

export interface ShownDrop {
  isOverBar: boolean;
  /** The shortcut that is held, if it is one. */
  shortcut: StackRecord | undefined;
  /** Letting go of the shortcut removes it. */
  isRemoval: boolean;
  /** A row is held beside the lists. */
  managerRemoval: RemovalPreview | undefined;
}

export class DropPreview {
  readonly #element: HTMLElement;
  readonly #isShortcut: boolean;
  #hand: Hand = { isInLists: false, isOverPlace: false, action: "move" };
  /** The element's size as a row. */
  #size: { width: string; height: string } | undefined;

  constructor(element: HTMLElement, { folderId, image, title }: HeldLook, isShortcut: boolean) {
    this.#element = element;
    this.#isShortcut = isShortcut;
    element.style.setProperty("--drag-preview-icon", image || "none");
    element.dataset["letters"] = image ? "" : lettersOf(title);
    if (folderId) element.dataset["folderId"] = String(folderId);
  }

  follow(hand: Partial<Hand>): void {
    Object.assign(this.#hand, hand);
  }

  show(drop: ShownDrop): void {
    const element = this.#element;
    const { classList, dataset, style } = element;
    const isExpanded = this.#isShortcut && !drop.isOverBar && this.#hand.isInLists;
    const isOutside = !drop.isOverBar && drop.managerRemoval?.outside === true;
    classList.toggle("expanded", isExpanded);
    classList.toggle("compact", this.#isShortcut && !isExpanded);
    classList.toggle("compact-shortcut", isOutside);
    classList.toggle("over-quick-bar", drop.isOverBar);

    this.#size ??= { width: style.width, height: style.height };
    const { height, width } = this.#size;
    const isTile = isOutside || drop.isOverBar || (this.#isShortcut && !isExpanded);
    style.width = isTile ? TILE : (isExpanded && dataset["dragPreviewExpandedWidth"]) || width;
    style.height = isTile ? TILE : height;
    renderDropActionIcons(element, this.#actionFor(drop));
  }

  /** It leaves the hand. `isRemoval`: its item is about to go. */
  finish(isRemoval: boolean): void {
    finishDropActionIcons(this.#element, isRemoval);
  }

  #actionFor({ isOverBar, isRemoval, managerRemoval, shortcut }: ShownDrop): ShownAction | undefined {
    if (isOverBar || this.#element.matches(".invalid")) return undefined;
    if (!shortcut) return managerRemoval?.armed ? "remove" : undefined;
    // Only folders can be taken along: their shortcut stands for them.
    if (this.#hand.isOverPlace) return folderOf(shortcut) ? this.#hand.action : "copy";
    return isRemoval ? "remove" : undefined;
  }
}
