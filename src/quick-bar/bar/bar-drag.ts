/**
 * How the bar takes part in drags of the lists: a row dropped on it becomes a shortcut. A shortcut can be moved,
 * dropped into the lists, or removed by dropping it outside both. The lists follow the pointer and call this class at
 * each step (`DragPartner`).
 */
import { FOLDER, locateStackItem, QUICK_BAR_ID, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { canMoveInto, type DragPartner, destinationFor, type RemovalPreview, titleOf } from "../../lists/index.ts";
import { account } from "../../server/state/index.ts";
import type { Destination } from "../../server/sync/index.ts";
import { type BarItems, newItem, type QuickBarItem, STEP, TOP } from "./bar-items.ts";
import { DropPreview, type HeldLook } from "./drop-preview.ts";
import { type DropAction, moveOrCopyShortcut, removeShortcut, reorderShortcut, saveItem } from "./save-drops.ts";
import type { SaveQueue } from "./save-queue.ts";
import { folderOf } from "./shortcut-look.ts";

/** The width of the area in which the bar accepts drops, in pixels from the window's left edge */
export const BAR_WIDTH = 56;

/** Dragging within this distance of an end scrolls the bar, by the second number of pixels per frame. */
const END = 28;
const SCROLL_STEP = 4;

/** What drags need to know about the bar */
export interface DraggedBar {
  readonly isOpen: boolean;
  readonly items: BarItems;
  readonly saves: SaveQueue;
  refresh(): void;
  /** Called when a shortcut is pressed that may be dragged. Ends other uses of the bar. */
  endAccess(): void;
  holdBarForTouchDrag(): void;
  releaseTouchDragHold(): void;
}

export class BarDrag implements DragPartner {
  /** The row or shortcut that is pressed or dragged */
  $startTarget: HTMLElement | undefined;
  /** The dragged shortcut, if it comes from the bar */
  fromSidebarDragItem: QuickBarItem | undefined;
  /** Stays set until the drag has ended, whatever happens to the shortcut. */
  pointerOverPartner = false;
  isDragOverSidebar = false;
  /** The item to place when it is dropped on the bar */
  dropStack: StackRecord | undefined;
  /** The drop was handled outside the bar, so nothing is placed on it. */
  skipNextSidebarMouseupSave = false;
  #startOrder = 0;
  #scrollFrame = 0;
  #action: DropAction = "move";
  #look: HeldLook | undefined;
  #preview: DropPreview | undefined;
  readonly #bar: DraggedBar;

  constructor(bar: DraggedBar) {
    this.#bar = bar;
  }

  get isDropFromSidebar(): boolean {
    return this.fromSidebarDragItem !== undefined;
  }

  get dragFromPartner(): boolean {
    return this.isDragOverSidebar;
  }

  /** Over the bar, dropping a row creates a shortcut, so it isn't shown as about to be deleted. */
  get removalPreviewEnabled(): boolean {
    return !this.isDragOverSidebar;
  }

  start(row: HTMLElement, press: MouseEvent): void {
    const { items } = this.#bar;
    this.#bar.holdBarForTouchDrag();
    this.#bar.endAccess();
    this.updateDragTarget(press);
    items.isDropTarget = false;
    items.renewPlaceholder();
    this.skipNextSidebarMouseupSave = false;
    this.dropStack = this.#look = this.#preview = undefined;
    this.#action = dropAction(press);
    this.$startTarget = row;
    this.fromSidebarDragItem = items.itemOf(row);
    this.pointerOverPartner = this.isDropFromSidebar;
    this.#startOrder = this.fromSidebarDragItem?.order ?? 0;
  }

  /**
   * A shortcut to a folder moves or copies the folder itself, unless a link is created. It can't be moved into itself.
   */
  mayGoInto(folderId: number): boolean {
    const shortcut = this.fromSidebarDragItem?.stack;
    const folder = shortcut && this.#action !== "link" ? folderOf(shortcut)?.record : undefined;
    return !folder || canMoveInto(folder, folderId);
  }

  decorateDragPreview(preview: HTMLElement): void {
    this.#look = this.#heldLook();
    this.#preview = new DropPreview(preview, this.#look, this.pointerOverPartner);
  }

  /**
   * Records whether the pointer is over the bar. Left of the window also counts, because it is easy to drag too far.
   */
  updateDragTarget({ clientX }: MouseEvent): void {
    this.isDragOverSidebar = this.#bar.isOpen && clientX < BAR_WIDTH;
  }

  drag(move: MouseEvent): void {
    const { items } = this.#bar;
    this.updateDragTarget(move);
    if (this.isDragOverSidebar) {
      if (!items.isDropTarget) this.#enterBar();
      this.#movePlaceholder(move.clientY);
    } else {
      if (items.isDropTarget) this.#leaveBar();
      // Close its gap until it returns.
      if (this.fromSidebarDragItem) items.removeItem(this.fromSidebarDragItem);
    }
  }

  setDropPreviewTarget(insideLists: boolean, overTarget: boolean): void {
    this.#preview?.follow({ isInLists: insideLists, isOverPlace: overTarget });
  }

  updateDropPreview(event?: MouseEvent | KeyboardEvent, { managerRemoval }: { managerRemoval?: RemovalPreview } = {}) {
    if (event) this.#action = dropAction(event);
    this.#preview?.follow({ action: this.#action });
    this.#preview?.show({
      isOverBar: this.isDragOverSidebar,
      shortcut: this.fromSidebarDragItem?.stack,
      isRemoval: this.isRemovalDrop(),
      managerRemoval: this.isDropFromSidebar ? undefined : managerRemoval,
    });
  }

  finishDropPreview(_preview: HTMLElement, { dropped = false, managerRemoval = false } = {}): void {
    this.#preview?.finish(dropped && (managerRemoval || this.isRemovalDrop()));
    this.#preview = undefined;
  }

  beforeDrop(release: MouseEvent): void {
    this.updateDragTarget(release);
  }

  releaseDraggedItem(record: StackRecord, release?: MouseEvent): void {
    this.drop(record, release);
  }

  completePartnerDrop(record: StackRecord): void {
    this.finishBarDrop(record);
  }

  drop(record: StackRecord | undefined, release?: MouseEvent): void {
    const item = this.fromSidebarDragItem;
    if (!this.isDragOverSidebar && !item) {
      this.cancel();
      return;
    }
    if (record) this.dropStack = record;
    // The row is still being returned to its list. `completePartnerDrop` then places it.
    if (!item?.stack || !release) return;
    if (this.isDragOverSidebar) {
      this.drag(release);
      this.finishBarDrop(item.stack);
      return;
    }
    if (dropMarker()?.matches(".invalid")) {
      this.cancel();
      return;
    }
    if (this.isRemovalDrop()) this.removeShortcut(item);
    else this.#dropIntoLists(item, item.stack, dropAction(release));
    this.skipNextSidebarMouseupSave = true;
  }

  /** Places the item that was dropped on the bar. After a drop elsewhere, only ends the drag. */
  finishBarDrop(record?: StackRecord): void {
    const { items, saves } = this.#bar;
    this.#bar.releaseTouchDragHold();
    if (record) this.dropStack = record;
    const { dropStack, fromSidebarDragItem: shortcut, skipNextSidebarMouseupSave: isHandled } = this;
    const isPlaced = items.isDropTarget && !isHandled && dropStack;
    const { placeholder } = items;
    items.isDropTarget = false;
    this.#forget();
    if (!isPlaced) {
      items.removeItem(placeholder);
      return;
    }
    const { order } = placeholder;
    const before = items.list[order - 1];
    // Evaluated later, because the previous shortcut may be created or removed by then.
    const follows = () => before?.stack_id ?? null;
    const destination: Destination = { parent_id: QUICK_BAR_ID, order_id: order + 1, follows };
    const item = shortcut ?? newItem(dropStack, true);
    items.replaceItem(placeholder, item);
    void saves.queueSave((isCurrent) =>
      shortcut ? reorderShortcut(dropStack, destination) : saveItem(item, dropStack, destination, isCurrent),
    );
  }

  /** Removes a shortcut from the bar and from the account. */
  removeShortcut(item: QuickBarItem): void {
    const { items, saves } = this.#bar;
    items.removeItem(item);
    void saves.queueSave(() => removeShortcut(item));
  }

  /** Whether dropping a shortcut here removes it, because it is outside the bar and all lists */
  isRemovalDrop(): boolean {
    if (this.isDragOverSidebar || !this.fromSidebarDragItem || highlightedFolder()) return false;
    const marker = dropMarker();
    return !marker || (marker.matches(".hidden") && !marker.matches(".invalid"));
  }

  cancel(): void {
    const { items } = this.#bar;
    this.#bar.releaseTouchDragHold();
    this.isDragOverSidebar = items.isDropTarget = false;
    items.removeItem(items.placeholder);
    if (this.fromSidebarDragItem) items.moveItemTo(this.fromSidebarDragItem, this.#startOrder);
    this.#forget();
    this.#bar.refresh();
  }

  endDragAccess(): void {
    this.#bar.releaseTouchDragHold();
  }

  resetDrag(): void {
    if (this.skipNextSidebarMouseupSave) {
      this.finishBarDrop();
      this.#bar.refresh();
    }
    this.pointerOverPartner = this.isDragOverSidebar = false;
  }

  destroy(): void {
    if (this.$startTarget) this.cancel();
  }

  #forget(): void {
    this.$startTarget = this.fromSidebarDragItem = this.dropStack = undefined;
    this.skipNextSidebarMouseupSave = false;
  }

  /** Its look as a shortcut: its own picture, or a folder's letters */
  #heldLook(): HeldLook {
    const item = this.fromSidebarDragItem;
    const picture = item ? this.$startTarget : this.$startTarget?.querySelector(":scope > :is(.icon, .webfeed_icon)");
    const image = picture ? getComputedStyle(picture).backgroundImage : "none";
    const record = item?.stack ?? this.#draggedRecord();
    const folderId = record?.is_url === FOLDER ? record.stack_id : record && folderOf(record)?.id;
    return { image: image === "none" ? "" : image, title: record ? titleOf(record) : "", folderId };
  }

  #draggedRecord(): StackRecord | undefined {
    return locateStackItem(account.stack, Number(this.$startTarget?.getAttribute("stack_id")))?.item;
  }

  #enterBar(): void {
    const { items } = this.#bar;
    if (!this.$startTarget || !this.#look) return;
    const { folderId, image, title } = this.#look;
    const { placeholder } = items;
    const look = { icon: image, nickname: title, folderId, is_url: image ? 1 : 0 } as const;
    Object.assign(placeholder, look);
    items.isDropTarget = true;
    const shortcut = this.fromSidebarDragItem;
    if (shortcut && items.list.includes(shortcut)) items.replaceItem(shortcut, placeholder);
    else items.appendItem(placeholder);
  }

  #leaveBar(): void {
    const { items } = this.#bar;
    items.isDropTarget = false;
    items.removeItem(items.placeholder);
  }

  #movePlaceholder(clientY: number): void {
    const { items } = this.#bar;
    if (!items.isDropTarget) return;
    const { top } = items.container.getBoundingClientRect();
    const place = Math.floor((clientY - top - TOP) / STEP);
    const index = Math.max(0, Math.min(place, items.list.length - 1));
    if (index !== items.placeholder.order) items.moveItemTo(items.placeholder, index);
    this.#scroll(clientY);
  }

  #scroll(clientY: number): void {
    cancelAnimationFrame(this.#scrollFrame);
    const view = this.#bar.items.container.parentElement!;
    const { bottom, top } = view.getBoundingClientRect();
    const step = clientY < top + END ? -SCROLL_STEP : clientY > bottom - END ? SCROLL_STEP : 0;
    const before = view.scrollTop;
    view.scrollTop += step;
    if (view.scrollTop !== before) this.#scrollFrame = requestAnimationFrame(() => this.#movePlaceholder(clientY));
  }

  #dropIntoLists(item: QuickBarItem, record: StackRecord, action: DropAction): void {
    const { items, saves } = this.#bar;
    const folder = highlightedFolder();
    const marker = dropMarker();
    const panel = marker?.closest(".menuList");
    items.moveItemTo(item, this.#startOrder);
    const folderId = Number(folder ? folder.getAttribute("stack_id") : panel?.getAttribute("parent_id"));
    if (!folder && !panel) return;
    // A moved folder leaves its old position, unlike a copied one.
    const leaving = action === "move" ? folderOf(record)?.id : undefined;
    const moved = new Set(leaving === undefined ? [] : [leaving]);
    const destination = destinationFor({ folderId, ...(!folder && { marker: marker! }) }, moved);
    void saves.queueSave((isCurrent) => moveOrCopyShortcut(record, destination, action, isCurrent));
  }
}

/** The action of a drop, depending on the pressed keys */
export function dropAction({ altKey, shiftKey }: MouseEvent | KeyboardEvent): DropAction {
  if (shiftKey) return "copy";
  return altKey ? "link" : "move";
}

function dropMarker(): HTMLElement | null {
  return document.querySelector<HTMLElement>("#hover_marker");
}

function highlightedFolder(): HTMLElement | null {
  return document.querySelector<HTMLElement>("#menuStack .menuItem.folderOver");
}
