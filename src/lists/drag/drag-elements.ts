/** The elements of a drag: the preview at the pointer and the placeholder in the list. */
import "./drag.css";
import "../../core/ui/folder-colors.css";
import { FOLDER, QUICK_BAR_ID, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { resolveAppLink } from "../../server/state/index.ts";
import { makeItem } from "../rows/row.ts";

/** The classes that describe the type of a row */
const KINDS = ["url", "meta-item", "feed-item", "sealed"];
const CONTENT = ":scope > :is(.icon, .webfeed_icon, .menuItemTitle)";

export interface DragElements {
  /** The placeholder for the row in the list */
  marker: HTMLElement;
  /** Follows the pointer */
  preview: HTMLElement;
  /** Covers the page, so that nothing in it reacts to the pointer */
  cover: HTMLElement;
}

/** Creates the elements for an item. Shortcuts and other elements are dragged in the form of a row. */
export function makeDragElements(dragged: HTMLElement, item: StackRecord | undefined): DragElements {
  const record = item && droppedItem(item);
  const row = dragged.matches(".menuItem") || !record ? dragged : makeItem(record, { plain: true });
  const play = (id: string) => {
    const element = document.createElement("div");
    element.id = id;
    element.ariaHidden = "true";
    element.classList.add(...KINDS.filter((kind) => row.classList.contains(kind)));
    if (record?.is_url === FOLDER) element.dataset["folderId"] = String(record.stack_id);
    element.append(...[...row.querySelectorAll(CONTENT)].map((part) => part.cloneNode(true)));
    return element;
  };
  const marker = play("hover_marker");
  const preview = play("hover_marker_display");
  preview.classList.add("floating");
  const cover = document.createElement("div");
  cover.className = "transparent-overlay grabbing";
  return { marker, preview, cover };
}

/** A shortcut to a folder is dropped into a list as that folder, with its own name. */
function droppedItem(item: StackRecord): StackRecord {
  const folder = item.parent_id === QUICK_BAR_ID ? resolveAppLink(item.value)?.folder : null;
  return folder ? { ...folder, nickname: item.nickname } : item;
}
