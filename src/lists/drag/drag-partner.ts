/**
 * Who shares drags with the lists, such as the quick bar: it may take a row that is dropped on it, and its own items may be
 * dropped into a list. It puts itself into `listHooks.dragPartner`; without one, rows are dragged among the lists alone. A
 * finger that drags plays the mouse, so every event here is the mouse's.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";

/** A row that is held outside of all lists, where letting go removes its item. */
export interface RemovalPreview {
  /** It is held there. */
  outside: boolean;
  /** It has been there for long enough: letting go removes it. */
  armed: boolean;
  /** The row's icon as a CSS image, "none" without one. */
  icon: string;
  /** The row's title. */
  label: string;
}

export interface DragPartner {
  /** What is dragged is one of its items. */
  readonly isDropFromSidebar: boolean;
  /** The pointer is over it, so no list is meant. */
  readonly isDragOverSidebar?: boolean;
  /** The drag began on it; holds until the drag ends. */
  readonly pointerOverPartner?: boolean;
  /** The pointer is over it and it has taken what is dragged: the lists look for no place. */
  readonly dragFromPartner?: boolean;
  /** It shows what letting go outside of all lists would do. Without that, nothing is removed there. */
  readonly removalPreviewEnabled?: boolean;

  /** A row, or one of its items, is pressed. It may become a drag. */
  start(row: HTMLElement, press: MouseEvent): void;
  /** Whether one of its items may go into a folder, by the keys that are held. */
  mayGoInto?(folderId: number): boolean;
  /** Dresses what will be held, when it is one of its items. */
  decorateDragPreview?(preview: HTMLElement): void;
  /** Every move, awaited before the lists look for a place. */
  drag(move: MouseEvent): Promise<void> | void;
  /** Whether the pointer is over the lists, and over a place in them. */
  setDropPreviewTarget?(insideLists: boolean, overTarget: boolean): void;
  /** Shows what letting go would do. Also called without an event, and when keys are pressed that change that. */
  updateDropPreview?(event: MouseEvent | KeyboardEvent | undefined, shown: { managerRemoval: RemovalPreview }): void;
  /** Takes down what `updateDropPreview` has shown. `managerRemoval`: the item is about to be removed. */
  finishDropPreview?(preview: HTMLElement, how?: { dropped?: boolean; managerRemoval?: boolean }): void;

  /** The button is released, and nothing is decided yet. */
  beforeDrop?(release: MouseEvent): void;
  /** Takes a row of the lists that was dropped on it; without an event, the row was dropped in the lists. */
  releaseDraggedItem?(record: StackRecord, release?: MouseEvent): void;
  /** The row that it has taken is back in its list. */
  completePartnerDrop?(record: StackRecord): void;
  /** One of its own items was dropped, wherever that was. */
  drop(record: undefined, release: MouseEvent): void;
  /** An item is about to move within the lists. */
  endDragAccess?(): void;
  /** The drag has ended, and nothing was dropped. */
  cancel(): void;
  /** The drag has ended, however it did. */
  resetDrag?(): void;
  /** The account is being left. */
  destroy(): void;
}
