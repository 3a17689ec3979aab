/**
 * The menu for selected items: their number, and the available actions. The selection belongs to the lists, which load
 * this when the first item is selected and report every change.
 */
import "./selected-items.css";
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { takesText, topmostModal } from "../../core/focus/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { commandLetter } from "../../core/shortcuts/index.ts";
import { lang } from "../../core/texts/index.ts";
import {
  deselectItems,
  focusLists,
  type SelectionActions as ListedActions,
  scrollRowIntoView,
} from "../../lists/index.ts";
import { account, canEditItems } from "../../server/state/index.ts";
import { copyTransfer } from "../copy-security/copy-transfer.ts";
import { makeTransferStrip } from "../copy-security/transfer-strip.ts";
import { askToDeleteSelection } from "./delete-selection.ts";
import { placeSelection } from "./place-selection.ts";
import { Placement } from "./placement.ts";
import { SelectedItemsPanel } from "./selected-items-panel.ts";
import { makeSelectionBar, type SelectionBar } from "./selection-bar.ts";

/**
 * The closing animation, in milliseconds. If the user selects another item before it ends, the same menu is shown
 * again.
 */
const REMOVAL_DELAY = 350;

export class SelectionActions implements ListedActions {
  /** The current selection of the lists, in the order of selecting */
  selection: ReadonlyMap<number, StackRecord> = new Map();
  /** The list of selected items */
  selectedItems: SelectedItemsPanel | undefined;
  isClosed = true;
  #container: HTMLElement | undefined;
  #bar: SelectionBar | undefined;
  #placement: Placement | undefined;
  #isShown = false;
  #removal: ReturnType<typeof setTimeout> | undefined;
  /** Aborted when the container is removed */
  #mounted = new AbortController();

  /** The items for which a position is being chosen; null if there are none */
  get actionSelectionIds(): readonly number[] | null {
    return this.#placement?.ids ?? null;
  }

  get isPlacing(): boolean {
    return this.#placement !== undefined;
  }

  /** Prepares the menu in an empty container of the page. */
  mount(container: HTMLElement): void {
    this.isClosed = false;
    this.#isShown = false;
    this.#container = container;
    this.#mounted = new AbortController();
    container.id = "multiSelectWidget";
    container.inert = true;
    const bar = makeSelectionBar(canEditItems(), {
      showItems: () => this.#toggleItems(),
      move: (event) => this.#toggleMove(event, false),
      copy: (event) => this.#toggleMove(event, true),
      delete: () => void this.delete(),
      clear: () => this.cancel(),
    });
    this.#bar = bar;
    const strip = makeTransferStrip();
    bar.element.append(strip.element);
    const transfer = copyTransfer();
    // The text doesn't change while the menu fades out.
    const render = () => this.#isShown && strip.show(transfer.state);
    transfer.display = { renderCopyTransferState: render, remove: () => this.remove() };
    container.append(bar.element);
    this.selectedItems = new SelectedItemsPanel(this, container, bar.count);
    const { signal } = this.#mounted;
    document.body.addEventListener("unload", () => this.close(true), { signal });
    // Dragging a selected row also moves the other ones.
    window.addEventListener("dragstart", (event) => this.#dragRow(event), { signal });
  }

  /** Shows the menu, or updates the number of selected items. */
  add(): void {
    const container = this.#container!;
    // Screen readers only announce changes in an element that already exists.
    container.inert = false;
    this.#update();
    this.#bar?.element.classList.remove("transferOnly");
    if (this.#isShown) return;
    this.#isShown = true;
    copyTransfer().renderCopyTransferState();
    clearTimeout(this.#removal);
    // Makes the transition start from the initial style.
    container.getBoundingClientRect();
    container.classList.add("open");
    // When selecting with the keyboard, the menu may cover the focused row.
    const row = document.querySelector<HTMLElement>("#menuStack .menuItem.focus-visible");
    if (row) scrollRowIntoView(row);
  }

  /** Call this when an item was deselected. If none is left, the menu closes, unless copies are being encrypted. */
  remove(): void {
    this.#update();
    if (this.selection.size) return;
    if (!copyTransfer().isBusy) {
      this.close();
      return;
    }
    const hadFocus = this.#container?.contains(document.activeElement);
    this.stop_move();
    this.selectedItems?.close();
    this.#bar?.element.classList.add("transferOnly");
    if (hadFocus) leaveMenu();
  }

  close(immediate = false): void {
    if (this.isClosed) return;
    const container = this.#container!;
    const hadFocus = container.contains(document.activeElement);
    this.#isShown = false;
    clearTimeout(this.#removal);
    this.selectedItems?.close(false, immediate);
    this.stop_move();
    container.classList.remove("open");
    container.inert = true;
    if (immediate) this.#unmount();
    else this.#removal = setTimeout(() => this.#unmount(), REMOVAL_DELAY);
    if (hadFocus) leaveMenu();
  }

  /** Clears the selection. */
  cancel(): void {
    deselectItems();
  }

  /** The selected items among these ids, sorted by id */
  selectionFor(ids: Iterable<number> = this.selection.keys()): Map<number, StackRecord> {
    const chosen = [...new Set(ids)].sort((one, other) => one - other);
    return new Map(chosen.flatMap((id) => (this.selection.has(id) ? [[id, this.selection.get(id)!]] : [])));
  }

  deselect(ids: Iterable<number>): void {
    deselectItems(ids);
  }

  /**
   * Deletes the selected items among these ids after a confirmation. `onClose` is called when the question has closed.
   */
  delete(ids?: Iterable<number>, onClose?: () => void): void {
    const records = [...this.selectionFor(ids).values()];
    if (records.length) askToDeleteSelection(records, onClose);
  }

  /** Starts choosing a position to which the selected items among these ids are moved or copied. */
  start_move(event: Event, copies = false, ids?: Iterable<number>, isFromPanel = false): void {
    this.stop_move();
    const records = this.selectionFor(ids);
    if (!records.size || !canEditItems()) return;
    this.#placement = new Placement(event, {
      ids: [...records.keys()],
      copies,
      isFromPanel,
      onDrop: () => this.drop_move(),
      onStop: () => this.stop_move(),
    });
    this.#bar?.showPlacement(copies ? "copy" : "move", this.#placement.words);
  }

  /** Ends choosing a position, if it is active. */
  stop_move(): void {
    const placement = this.#placement;
    this.#placement = undefined;
    placement?.end();
    this.#bar?.showPlacement(undefined);
  }

  /** Moves or copies the items to the chosen position. Does nothing if there is none. */
  drop_move(release?: MouseEvent): void {
    const placement = this.#placement;
    if (!placement) return;
    const { copies, ids } = placement;
    const records = [...this.selectionFor(ids).values()];
    const found = placement.find(release);
    this.stop_move();
    if (!found) return;
    const onPlaced = () => {
      found.onPlaced?.();
      this.#bar?.announcePlaced(copies ? "copy" : "move");
    };
    void placeSelection(records, { ...found, copies, onPlaced });
  }

  /** Handles a key in the list of selected items. */
  handleKey(event: KeyboardEvent): boolean {
    return this.selectedItems?.handleKey(event) ?? false;
  }

  /** Handles a key for the selected items, or for choosing their position. */
  handlePlacementKey(event: KeyboardEvent): boolean {
    const { altKey, ctrlKey, key, metaKey, repeat, shiftKey } = event;
    const target = event.target as HTMLElement;
    if (topmostModal()) return false;
    const take = (action: () => unknown) => {
      event.preventDefault();
      if (!repeat) action();
      return true;
    };
    if (this.#placement) {
      if (key === "Escape") return take(() => this.#giveUp());
      if (key !== "Enter" || !this.#placement.follow(target)) return false;
      return take(() => this.drop_move());
    }
    // The focus is there after the items have been placed.
    const isEmptyField = target.matches("#menuStack .new") && !(target as HTMLInputElement).value;
    const isInText = takesText(target) && !(key === "Escape" && isEmptyField);
    if (!this.#isShown || !this.selection.size || isInText || account.settingsOpen) return false;
    if (key === " " && target.matches("#multiSelect a")) return take(() => target.click());
    if (altKey || shiftKey) return false;
    if (ctrlKey || metaKey) {
      return commandLetter(event) === "x" && canEditItems() && take(() => this.start_move(event));
    }
    if (key === "Escape") return take(() => this.cancel());
    return key === "Delete" && canEditItems() && take(() => this.delete());
  }

  #giveUp(): void {
    this.stop_move();
    if (this.#bar) q(this.#bar.count).smartFocus();
  }

  #update(): void {
    this.#bar?.showCount(this.selection.size);
    this.selectedItems?.refreshSoon();
  }

  #toggleMove(event: Event, copies: boolean): void {
    const isRunning = this.#placement?.copies === copies;
    if (isRunning) this.stop_move();
    else this.start_move(event, copies);
  }

  #toggleItems(): void {
    const panel = this.selectedItems!;
    this.stop_move();
    if (panel.isOpen) {
      panel.close();
      return;
    }
    try {
      panel.open();
    } catch (error) {
      console.error("The selected items can't be listed.", error);
      showHardMessage(lang("[[The selected items could not be shown. =qsopen]]"));
    }
  }

  #dragRow(event: DragEvent): void {
    const row = event.target instanceof Element && event.target.closest("#menuStack .menuItem.multiSelect");
    if (!row) return;
    // Otherwise the browser would start its own drag, which captures the pointer.
    event.preventDefault();
    this.start_move(event);
  }

  #unmount(): void {
    this.isClosed = true;
    this.#mounted.abort();
    this.selectedItems?.destroy();
    copyTransfer().display = undefined;
    this.#container?.remove();
    this.#container = this.#bar = undefined;
  }
}

/** Returns the focus from the menu to the lists. */
function leaveMenu(): void {
  const last = document.querySelector<HTMLElement>("#menuStack .last-focus");
  if (last) q(last).smartFocus({ preventScroll: true });
  else focusLists();
}
