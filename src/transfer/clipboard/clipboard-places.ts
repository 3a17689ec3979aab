/** Determines what is copied, and where items are pasted, from the focus in the lists. */
import { childrenInOrder, isPublicItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { takesText } from "../../core/focus/index.ts";
import { canAddToList, objMultiSelect } from "../../lists/index.ts";
import { markedItems } from "../../quick-bar/index.ts";
import { account } from "../../server/state/index.ts";

const ROW = "#menuStack .menuItem";
const NEW_ITEM = "#menuStack input.new";

/** The items to copy, and the element above which copying is confirmed */
export interface CopySource {
  node: HTMLElement;
  items: StackRecord[];
}

export interface PasteTarget {
  parent_id: number;
  /** The position of the first item */
  order_id: number;
}

/** The focused element, or the row that the lists regard as focused if nothing else is */
export function resolveFocusTarget(element: Element | null | undefined): Element | null {
  const marked = document.querySelector(`${ROW}.focus`);
  const isNone = !element || element === document.body || element === document.documentElement;
  if (isNone || (marked && element.closest(ROW) && !takesText(element))) return marked ?? element ?? null;
  return element;
}

/** Whether pasting is left to a text field. Only the field for new items accepts bookmarks. */
export function handlesOwnPaste(element: Element | null): boolean {
  return takesText(element ?? undefined) && !element!.matches(NEW_ITEM);
}

function recordOf(row: Element): StackRecord | undefined {
  return account.stack[Number(row.getAttribute("parent_id"))]?.[Number(row.getAttribute("stack_id"))]?.[0];
}

/** What would be copied from an element; null if copying is left to the browser */
export function findCopySource(element: Element | null): CopySource | null {
  const target = resolveFocusTarget(element);
  // The user is copying text.
  if (!target || takesText(target) || window.getSelection()?.isCollapsed === false) return null;
  const marked = target.closest<HTMLElement>("#selectedItemsPanel");
  const node = marked ?? target.closest<HTMLElement>(ROW);
  if (!node) return null;
  if (marked) {
    const items = markedItems();
    return items.length ? { node, items } : null;
  }
  const record = recordOf(node);
  if (!record) return null;
  const chosen = [...objMultiSelect.values()];
  if (!objMultiSelect.has(record.stack_id)) return { node, items: [record] };
  // In the order of their lists
  chosen.sort((one, other) => one.parent_id - other.parent_id || one.order_id - other.order_id);
  return { node, items: chosen };
}

/** Where to paste items: after the focused row, or at the end of the list whose field is focused */
export function findPasteTarget(element: Element | null): PasteTarget | null {
  const panel = element?.isConnected && element.matches(`${ROW}, ${NEW_ITEM}`) ? element.closest(".menuList") : null;
  const parent = panel?.getAttribute("parent_id") ?? "";
  if (!/^\d+$/.test(parent) || !canAddToList(panel!.classList.contains("webfeed-list"))) return null;
  const parent_id = Number(parent);
  if (element instanceof HTMLInputElement) {
    if (element.disabled || element.readOnly) return null;
    const last = Math.max(0, ...childrenInOrder(account.stack, parent_id).map(({ order_id }) => Number(order_id) || 0));
    return { parent_id, order_id: last + 1 };
  }
  const record = account.stack[parent_id]?.[Number(element!.getAttribute("stack_id"))]?.[0];
  if (!record || isPublicItem(record) || !(record.order_id >= 0)) return null;
  return { parent_id, order_id: record.order_id + 1 };
}
