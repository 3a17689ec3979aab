/**
 * The shortcuts on the quick bar in order, and their elements. The bar's own list changes immediately after a drop;
 * `refresh` updates it from the tree.
 */
import { childrenInOrder, LINK, QUICK_BAR_ID, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { account } from "../../server/state/index.ts";
import { renderPlaceholder, renderShortcut } from "./shortcut-look.ts";

/** The distance between shortcuts, and that of the first one from the top, in pixels */
export const STEP = 50;
export const TOP = 6;

export interface QuickBarItem {
  name: "bookmark" | "placeholder";
  /** Missing for the placeholder of a dragged item */
  stack?: StackRecord;
  stack_id: number;
  /** Identifies its element. */
  id: number | string;
  /** The server hasn't created the shortcut yet. */
  pending: boolean;
  /** 0 for a link to a folder */
  is_url: 0 | 1;
  /** The position on the bar, starting at 0 */
  order: number;
  /** The look of a placeholder: a CSS image or "", a title, and a folder for its color */
  icon: string;
  nickname: string;
  folderId?: number | undefined;
  /** The icon that its element currently shows */
  iconKey?: string;
}

export interface BarItemsOptions {
  /** Called when a shortcut has a new element. Returns a function that releases the element. */
  bind(element: HTMLElement, item: QuickBarItem): () => void;
  /** Whether an element is being dragged. In that case, it is still needed after it leaves the bar. */
  isHeld(element: HTMLElement): boolean;
  /** Called when everything is in its position. */
  onRender(): void;
}

let pendingItems = 0;

/** Creates the bar's entry for a record. A `pending` one represents a shortcut that is still being created from it. */
export function newItem(record: StackRecord, pending = false): QuickBarItem {
  const { stack_id } = record;
  const id = pending ? `pending_${++pendingItems}` : stack_id;
  return { name: "bookmark", stack: record, stack_id, id, pending, is_url: 1, order: 0, icon: "", nickname: "" };
}

function newPlaceholder(): QuickBarItem {
  const look = { is_url: 0, order: 0, icon: "", nickname: "" } as const;
  return { name: "placeholder", stack_id: 0, id: 0, pending: false, ...look };
}

export class BarItems {
  readonly container = makeElement("div", "quick-bar-items");
  /**
   * Set while something is dragged over the bar. Elements are then only moved, because removing them would interrupt
   * their transitions.
   */
  isDropTarget = false;
  placeholder = newPlaceholder();
  #list: QuickBarItem[] = [];
  readonly #elements = new Map<QuickBarItem, HTMLElement>();
  readonly #bindings = new Map<HTMLElement, () => void>();
  readonly #options: BarItemsOptions;

  constructor(options: BarItemsOptions) {
    this.#options = options;
  }

  get list(): readonly QuickBarItem[] {
    return this.#list;
  }

  elementOf(item: QuickBarItem | undefined): HTMLElement | undefined {
    return item && this.#elements.get(item);
  }

  itemOf(element: Element | null | undefined): QuickBarItem | undefined {
    return this.#list.find((item) => this.#elements.get(item) === element);
  }

  /** The shortcuts' elements, from top to bottom */
  get elements(): HTMLElement[] {
    return this.#list.flatMap((item) => (item.stack && this.#elements.get(item)) || []);
  }

  /** Updates the entries from the tree. An entry stays the same object as long as its shortcut exists. */
  refresh(): void {
    const known = new Map(this.#list.map((item) => [item.stack_id, item]));
    const records = childrenInOrder(account.stack, QUICK_BAR_ID).filter(({ is_url }) => is_url === LINK);
    this.#list = records.map((record) => {
      const item = known.get(record.stack_id);
      return item?.stack ? Object.assign(item, { stack: record, pending: false }) : newItem(record);
    });
    this.renderBookmarks();
  }

  appendItem(item: QuickBarItem): void {
    this.#list = [...this.#list.filter((each) => each !== item), item];
    this.renderBookmarks();
  }

  replaceItem(old: QuickBarItem, item: QuickBarItem): void {
    this.#list = this.#list.map((each) => (each === old ? item : each));
    this.renderBookmarks();
  }

  removeItem(item: QuickBarItem): void {
    const { length } = this.#list;
    this.#list = this.#list.filter((each) => each !== item);
    if (this.#list.length !== length) this.renderBookmarks();
  }

  moveItemTo(item: QuickBarItem, index: number): void {
    this.#list = this.#list.filter((each) => each !== item).toSpliced(index, 0, item);
    this.renderBookmarks();
  }

  /** Call this when another item is being dragged. */
  renewPlaceholder(): void {
    this.removeItem(this.placeholder);
    this.placeholder = newPlaceholder();
  }

  renderBookmarks(): void {
    const { container } = this;
    const elements = this.#list.map((item, order) => {
      item.order = order;
      return this.#renderItem(item);
    });
    const shown = new Set<Element>(elements);
    for (const element of [...container.children]) if (!shown.has(element)) element.remove();
    for (const [element, end] of this.#bindings) {
      if (shown.has(element) || this.#options.isHeld(element)) continue;
      end();
      this.#bindings.delete(element);
    }
    for (const item of this.#elements.keys()) if (!this.#list.includes(item)) this.#elements.delete(item);
    for (const [index, element] of elements.entries()) {
      element.style.top = `${TOP + STEP * index}px`;
      if (element.parentElement !== container) container.append(element);
      if (!this.isDropTarget && container.children[index] !== element) {
        container.insertBefore(element, container.children[index]!);
      }
    }
    container.style.setProperty("--count", String(elements.length));
    this.#options.onRender();
  }

  /** Ends everything attached to the elements. */
  destroy(): void {
    for (const end of this.#bindings.values()) end();
    this.#bindings.clear();
  }

  #renderItem(item: QuickBarItem): HTMLElement {
    const element = this.#elements.get(item) ?? this.#makeElement(item);
    if (item.stack) renderShortcut(element, item as QuickBarItem & { stack: StackRecord });
    else renderPlaceholder(element, item);
    return element;
  }

  #makeElement(item: QuickBarItem): HTMLElement {
    // The router must not follow this link, because its address comes from a user.
    const element = makeElement(item.stack ? "a" : "div", `quick-bar-item ${item.name} norouter`);
    this.#elements.set(item, element);
    item.iconKey = undefined;
    if (item.stack) this.#bindings.set(element, this.#options.bind(element, item));
    return element;
  }
}
