/**
 * An element that takes part in the drags of the lists, such as the quick bar: it can accept a dropped row, and its own
 * items can be dropped into a list. It registers itself as `listHooks.dragPartner`. Touches are converted to mouse
 * events, so all events here are mouse events.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";

/** A row that is held outside of all lists, where releasing it removes its item */
export interface RemovalPreview {
  /** The row is outside all lists. */
  outside: boolean;
  /** It has been there long enough, so releasing it removes the item. */
  armed: boolean;
  /** The row's icon as a CSS image, "none" if it has none */
  icon: string;
  label: string;
}

export interface DragPartner {
  /** One of the partner's own items is being dragged. */
  readonly isDropFromSidebar: boolean;
  /** The pointer is over the partner, so that no list is meant. */
  readonly isDragOverSidebar?: boolean;
  /** The drag started on the partner. Stays true until the drag ends. */
  readonly pointerOverPartner?: boolean;
  /** The pointer is over the partner, which has taken the dragged row. The lists don't look for a place then. */
  readonly dragFromPartner?: boolean;
  /**
   * The partner shows what would happen to a row that is released outside all lists. Otherwise nothing is removed
   * there.
   */
  readonly removalPreviewEnabled?: boolean;

  /** A row, or one of the partner's items, is pressed. This may become a drag. */
  start(row: HTMLElement, press: MouseEvent): void;
  /** Whether one of the partner's items may go into a folder, given the keys that are held down */
  mayGoInto?(folderId: number): boolean;
  /** Styles the drag preview if it shows one of the partner's items. */
  decorateDragPreview?(preview: HTMLElement): void;
  /** Called for every movement, and awaited before the lists look for a place. */
  drag(move: MouseEvent): Promise<void> | void;
  /** Whether the pointer is over the lists, and whether it is over a possible place in them */
  setDropPreviewTarget?(insideLists: boolean, overTarget: boolean): void;
  /**
   * Shows what releasing the row would do. Also called without an event, and when a key that changes the effect is
   * pressed.
   */
  updateDropPreview?(event: MouseEvent | KeyboardEvent | undefined, shown: { managerRemoval: RemovalPreview }): void;
  /** Ends what `updateDropPreview` has shown. `managerRemoval`: the item is about to be removed. */
  finishDropPreview?(preview: HTMLElement, how?: { dropped?: boolean; managerRemoval?: boolean }): void;

  /** The button was released, but nothing is decided yet. */
  beforeDrop?(release: MouseEvent): void;
  /** Called when a row of the lists was dropped on the partner or, without an event, in the lists. */
  releaseDraggedItem?(record: StackRecord, release?: MouseEvent): void;
  /** The row that the partner had taken is back in its list. */
  completePartnerDrop?(record: StackRecord): void;
  /** One of the partner's own items was dropped anywhere. */
  drop(record: undefined, release: MouseEvent): void;
  /** An item is about to be moved within the lists. */
  endDragAccess?(): void;
  /** The drag has ended without a drop. */
  cancel(): void;
  /** The drag has ended, with or without a drop. */
  resetDrag?(): void;
  /** The account is being left. */
  destroy(): void;
}
