/**
 * Changes the look of a dragged item to show what a drop would do. Over the bar and outside the lists, it looks like a
 * shortcut; over the lists like a row, with an icon beside it. The lists move the element (`HeldRow`).
 */
import "./drop-preview.css";
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { RemovalPreview } from "../../lists/index.ts";
import { finishDropActionIcons, renderDropActionIcons, type ShownAction } from "./drop-action-icons.ts";
import type { DropAction } from "./save-drops.ts";
import { folderOf, lettersOf } from "./shortcut-look.ts";

/** The size of a dragged item as a shortcut */
const TILE = "44px";

/** The look of the item as a shortcut */
export interface HeldLook {
  /** A CSS image; "" for a folder with letters */
  image: string;
  title: string;
  /** The folder that determines the color */
  folderId?: number | undefined;
}

interface Hand {
  isInLists: boolean;
  /** Whether the item is over a valid position in the lists */
  isOverPlace: boolean;
  /** The action for the pressed keys */
  action: DropAction;
}

export interface ShownDrop {
  isOverBar: boolean;
  /** The dragged shortcut, if it is one */
  shortcut: StackRecord | undefined;
  /** Whether dropping the shortcut would remove it */
  isRemoval: boolean;
  /** Set while a row is dragged outside the lists */
  managerRemoval: RemovalPreview | undefined;
}

export class DropPreview {
  readonly #element: HTMLElement;
  readonly #isShortcut: boolean;
  #hand: Hand = { isInLists: false, isOverPlace: false, action: "move" };
  /** The element's size as a row */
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

  /** The item was dropped. `isRemoval`: it is about to be deleted. */
  finish(isRemoval: boolean): void {
    finishDropActionIcons(this.#element, isRemoval);
  }

  #actionFor({ isOverBar, isRemoval, managerRemoval, shortcut }: ShownDrop): ShownAction | undefined {
    if (isOverBar || this.#element.matches(".invalid")) return undefined;
    if (!shortcut) return managerRemoval?.armed ? "remove" : undefined;
    // Only folders can be moved, because their shortcut represents them. Links are copied.
    if (this.#hand.isOverPlace) return folderOf(shortcut) ? this.#hand.action : "copy";
    return isRemoval ? "remove" : undefined;
  }
}
