/** Lets the user drag a new folder to another position among the new ones. */
import { edgeAutoScrollStep } from "./path-geometry.ts";
import { maxScroll } from "./path-scroll.ts";
import { moveTargetIndex } from "./pending-names.ts";
import { FOLDER_NAVIGATOR as BASE } from "./types.ts";

const REORDERING = "is-reordering-virtual-folders";
const DRAGGING = "is-dragging";
const INDICATED = "is-drop-indicator";
const SCROLLING = "is-virtual-drag-auto-scrolling";
const DRAGGING_PATH = "is-path-drag-scrolling";

export interface PendingDragOptions {
  navigator: HTMLElement;
  /** The element that scrolls automatically while something is dragged near its ends */
  scroll: HTMLElement;
  /** The number of new folders */
  count(): number;
  /** Called when a folder was dropped at another position. */
  onMove(from: number, to: number): void;
}

const indexIn = (element: Element | null | undefined, name: string): number | undefined => {
  const value = element instanceof HTMLElement ? element.dataset[name] : undefined;
  return value === undefined ? undefined : Number(value);
};

export class PendingDrag {
  readonly #options: PendingDragOptions;
  #dragged: number | undefined;
  #slot: number | undefined;
  #pointerX = 0;
  #scrolling = 0;

  constructor(options: PendingDragOptions) {
    this.#options = options;
    const { navigator } = options;
    navigator.addEventListener("dragstart", (event) => this.#start(event));
    navigator.addEventListener("dragover", (event) => this.#follow(event));
    navigator.addEventListener("drop", (event) => this.#drop(event));
    navigator.addEventListener("dragend", () => this.end());
  }

  /** Ends a drag without moving anything. */
  end(): void {
    this.#stopScrolling();
    this.#indicate(undefined);
    const { navigator } = this.#options;
    navigator.classList.remove(REORDERING);
    for (const dragged of navigator.querySelectorAll(`.${DRAGGING}`)) dragged.classList.remove(DRAGGING);
    this.#dragged = this.#slot = undefined;
  }

  #start(event: DragEvent): void {
    const segment = (event.target as Element).closest?.(`.${BASE}-virtual-segment`);
    const index = indexIn(segment, "virtualIndex");
    if (index === undefined || !event.dataTransfer) return;
    this.end();
    this.#dragged = index;
    const { navigator, scroll } = this.#options;
    navigator.classList.add(REORDERING);
    scroll.parentElement?.classList.remove(DRAGGING_PATH);
    segment!.classList.add(DRAGGING);
    event.dataTransfer.effectAllowed = "move";
    event.dataTransfer.setData("text/plain", String(index));
  }

  #follow(event: DragEvent): void {
    if (this.#dragged === undefined) return;
    this.#slot = this.#slotAt(event);
    if (this.#slot === undefined) {
      this.#stopScrolling();
      this.#indicate(undefined);
      return;
    }
    event.preventDefault();
    if (event.dataTransfer) event.dataTransfer.dropEffect = "move";
    this.#pointerX = event.clientX;
    this.#scrolling ||= requestAnimationFrame(() => this.#autoScroll());
    const moves = moveTargetIndex(this.#dragged, this.#slot, this.#options.count()) !== this.#dragged;
    this.#indicate(moves ? this.#slot : undefined);
  }

  #drop(event: DragEvent): void {
    const from = this.#dragged;
    const slot = this.#slotAt(event) ?? this.#slot;
    if (from === undefined || slot === undefined) return;
    event.preventDefault();
    const to = moveTargetIndex(from, slot, this.#options.count());
    this.end();
    if (to !== from) this.#options.onMove(from, to);
  }

  /** The slot under the pointer. A slash has one slot, the field the last one, and a new folder one on either side. */
  #slotAt({ clientX, target }: DragEvent): number | undefined {
    const { count, navigator } = this.#options;
    if (!(target instanceof Element) || !navigator.contains(target)) return undefined;
    const slot = indexIn(target.closest(`.${BASE}-virtual-drop-separator`), "folderNavVirtualInsertionIndex");
    if (slot !== undefined) return slot;
    if (target.closest(`.${BASE}-input-group`)) return count();
    const segment = target.closest(`.${BASE}-virtual-segment`);
    const index = indexIn(segment, "virtualIndex");
    if (index === undefined) return undefined;
    const { left, width } = segment!.getBoundingClientRect();
    return clientX >= left + width / 2 ? index + 1 : index;
  }

  #indicate(slot: number | undefined): void {
    for (const separator of this.#options.scroll.querySelectorAll(`.${BASE}-virtual-drop-separator`)) {
      separator.classList.toggle(INDICATED, indexIn(separator, "folderNavVirtualInsertionIndex") === slot);
    }
  }

  #autoScroll(): void {
    this.#scrolling = 0;
    const { scroll } = this.#options;
    if (this.#dragged === undefined || !scroll.isConnected) return;
    const { left, right } = scroll.getBoundingClientRect();
    const step = edgeAutoScrollStep(this.#pointerX, left, right);
    const target = Math.min(Math.max(0, scroll.scrollLeft + step), maxScroll(scroll));
    const moves = step !== 0 && target !== scroll.scrollLeft;
    scroll.parentElement?.classList.toggle(SCROLLING, moves);
    if (!moves) return;
    scroll.scrollLeft = target;
    this.#scrolling = requestAnimationFrame(() => this.#autoScroll());
  }

  #stopScrolling(): void {
    cancelAnimationFrame(this.#scrolling);
    this.#scrolling = 0;
    this.#options.scroll.parentElement?.classList.remove(SCROLLING);
  }
}
