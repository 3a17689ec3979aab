/**
 * The menu for several chosen items: how many there are, and what can be done with them. The lists own the choice; they load this
 * with the first one and tell it of every change.
 */
import "./selected-items.css";
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { takesText, topmostModal } from "../../core/focus/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { commandLetter } from "../../core/shortcuts/index.ts";
import { lang } from "../../core/texts/index.ts";
import { deselectItems, type SelectionActions as ListedActions, scrollRowIntoView } from "../../lists/index.ts";
import { account, canEditItems } from "../../server/state/index.ts";
import { copyTransfer } from "../copy-security/copy-transfer.ts";
import { makeTransferStrip } from "../copy-security/transfer-strip.ts";
import { askToDeleteSelection } from "./delete-selection.ts";
import { placeSelection } from "./place-selection.ts";
import { Placement } from "./placement.ts";
import { SelectedItemsPanel } from "./selected-items-panel.ts";
import { makeSelectionBar, type SelectionBar } from "./selection-bar.ts";

/** Until then somebody who goes on choosing finds the menu as it was, in milliseconds. */
const TAKEN_DOWN_AFTER = 350;

export class SelectionActions implements ListedActions {
  /** The live choice of the lists, in the order of choosing. */
  selection: ReadonlyMap<number, StackRecord> = new Map();
  /** The list of the chosen items. */
  selectedItems: SelectedItemsPanel | undefined;
  isClosed = true;
  #container: HTMLElement | undefined;
  #bar: SelectionBar | undefined;
  #placement: Placement | undefined;
  #isShown = false;
  #takingDown: ReturnType<typeof setTimeout> | undefined;
  /** Ends with the container. */
  #mounted = new AbortController();

  /** The items that look for a place; null when none do. */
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
    // What fades keeps its last word.
    const render = () => this.#isShown && strip.show(transfer.state);
    transfer.display = { renderCopyTransferState: render, remove: () => this.remove() };
    container.append(bar.element);
    this.selectedItems = new SelectedItemsPanel(this, container, bar.count);
    const { signal } = this.#mounted;
    document.body.addEventListener("unload", () => this.close(true), { signal });
    // A chosen row that is dragged takes the others along.
    window.addEventListener("dragstart", (event) => this.#dragRow(event), { signal });
  }

  /** Shows the menu, or how many items are chosen by now. */
  add(): void {
    const container = this.#container!;
    // Screen readers tell what changes in a place that they know.
    container.inert = false;
    this.#update();
    this.#bar?.element.classList.remove("transferOnly");
    if (this.#isShown) return;
    this.#isShown = true;
    copyTransfer().renderCopyTransferState();
    clearTimeout(this.#takingDown);
    // Its first style has to be known before it changes, or nothing moves.
    container.getBoundingClientRect();
    container.classList.add("open");
    // Where somebody chooses by keys, it may have come to stand over the row.
    const row = document.querySelector<HTMLElement>("#menuStack .menuItem.focus-visible");
    if (row) scrollRowIntoView(row);
  }

  /** Fewer items are chosen; without any, the menu goes. While copies are encrypted, it stays and shows how far that is. */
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
    if (hadFocus) focusLists();
  }

  close(immediate = false): void {
    if (this.isClosed) return;
    const container = this.#container!;
    const hadFocus = container.contains(document.activeElement);
    this.#isShown = false;
    clearTimeout(this.#takingDown);
    this.selectedItems?.close(false, immediate);
    this.stop_move();
    container.classList.remove("open");
    container.inert = true;
    if (immediate) this.#takeDown();
    else this.#takingDown = setTimeout(() => this.#takeDown(), TAKEN_DOWN_AFTER);
    if (hadFocus) focusLists();
  }

  /** Chooses nothing any more. */
  cancel(): void {
    deselectItems();
  }

  /** The chosen ones among these ids, in the order of their ids. */
  selectionFor(ids: Iterable<number> = this.selection.keys()): Map<number, StackRecord> {
    const chosen = [...new Set(ids)].sort((one, other) => one - other);
    return new Map(chosen.flatMap((id) => (this.selection.has(id) ? [[id, this.selection.get(id)!]] : [])));
  }

  deselect(ids: Iterable<number>): void {
    deselectItems(ids);
  }

  /** Asks, and deletes the chosen ones among these ids. `onClose` runs when the question has gone. */
  delete(ids?: Iterable<number>, onClose?: () => void): void {
    const records = [...this.selectionFor(ids).values()];
    if (records.length) askToDeleteSelection(records, onClose);
  }

  /** Looks for a place for the chosen ones among these ids, to which they move or are copied. */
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

  /** Ends the search for a place; safe to call when there is none. */
  stop_move(): void {
    const placement = this.#placement;
    this.#placement = undefined;
    placement?.end();
    this.#bar?.showPlacement(undefined);
  }

  /** Has the items go to the place that was found. Without one, nothing happens to them. */
  drop_move(release?: MouseEvent): void {
    const placement = this.#placement;
    if (!placement) return;
    const { copies, ids } = placement;
    const records = [...this.selectionFor(ids).values()];
    const found = placement.find(release);
    this.stop_move();
    if (found) void placeSelection(records, { ...found, copies });
  }

  /** Takes a key in the list of the chosen items. */
  handleKey(event: KeyboardEvent): boolean {
    return this.selectedItems?.handleKey(event) ?? false;
  }

  /** Takes a key that means the chosen items, or the place that is sought for them. */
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
    // Whoever has just placed them stands there.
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
    // Otherwise the browser drags, and no pointer moves any more.
    event.preventDefault();
    this.start_move(event);
  }

  #takeDown(): void {
    this.isClosed = true;
    this.#mounted.abort();
    this.selectedItems?.destroy();
    copyTransfer().display = undefined;
    this.#container?.remove();
    this.#container = this.#bar = undefined;
  }
}

/** Whoever was in the menu goes on in the lists. */
function focusLists(): void {
  const last = document.querySelector<HTMLElement>("#menuStack .last-focus");
  const place = last ?? document.querySelector<HTMLElement>("#searchAll");
  if (place) q(place).smartFocus({ preventScroll: true });
}
