/**
 * What lies on the quick bar, in its order, and the elements that show it. The bar's own list changes at once when somebody drops
 * something; `refresh` brings it back in line with the tree.
 */
import { childrenInOrder, LINK, QUICK_BAR_ID, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { account } from "../../server/state/index.ts";
import { dressPlaceholder, dressShortcut } from "./shortcut-look.ts";

/** Shortcuts stand so far apart, and the first one so far from the top, in pixels. */
export const STEP = 50;
export const TOP = 6;

export interface QuickBarItem {
  name: "bookmark" | "placeholder";
  /** The placeholder of what is held has none. */
  stack?: StackRecord;
  stack_id: number;
  /** Names its element. */
  id: number | string;
  /** The server hasn't made the shortcut yet. */
  pending: boolean;
  /** 0 leads to a folder. */
  is_url: 0 | 1;
  /** The place on the bar, from 0. */
  order: number;
  /** How a placeholder looks: a CSS image or "", a title, and a folder for its colour. */
  icon: string;
  nickname: string;
  folderId?: number | undefined;
  /** The icon that its element shows. */
  iconKey?: string;
}

export interface BarItemsOptions {
  /** A shortcut has a new element. Answers what ends the element's part. */
  bind(element: HTMLElement, item: QuickBarItem): () => void;
  /** Whether an element is being dragged: its part isn't over when it leaves the bar. */
  isHeld(element: HTMLElement): boolean;
  /** Everything stands in its place. */
  onRender(): void;
}

let pendingItems = 0;

/** The bar's entry for a record. A `pending` one stands for a shortcut that is still being made of it. */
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
  /** Something is held over the bar. Elements only move then: one that is taken out of the page would lose its way there. */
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

  /** The shortcuts' elements, from the top. */
  get elements(): HTMLElement[] {
    return this.#list.flatMap((item) => (item.stack && this.#elements.get(item)) || []);
  }

  /** Takes over what the tree has. Entries stay the same things as long as their shortcut is there. */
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

  /** Something else is held. */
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

  /** Ends the parts of all elements. */
  destroy(): void {
    for (const end of this.#bindings.values()) end();
    this.#bindings.clear();
  }

  #renderItem(item: QuickBarItem): HTMLElement {
    const element = this.#elements.get(item) ?? this.#makeElement(item);
    if (item.stack) dressShortcut(element, item as QuickBarItem & { stack: StackRecord });
    else dressPlaceholder(element, item);
    return element;
  }

  #makeElement(item: QuickBarItem): HTMLElement {
    // What somebody has stored is no way between our own screens.
    const element = makeElement(item.stack ? "a" : "div", `quick-bar-item ${item.name} norouter`);
    this.#elements.set(item, element);
    item.iconKey = undefined;
    if (item.stack) this.#bindings.set(element, this.#options.bind(element, item));
    return element;
  }
}
