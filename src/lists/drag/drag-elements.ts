/** What a dragged row looks like: in the hand, and in the place where it would lie. */
import "./drag.css";
import "../../core/ui/folder-colors.css";
import { FOLDER, QUICK_BAR_ID, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { resolveAppLink } from "../../server/state/index.ts";
import { makeItem } from "../rows/row.ts";

/** What says in a row's classes what it shows. */
const KINDS = ["url", "meta-item", "feed-item", "sealed"];
const CONTENT = ":scope > :is(.icon, .webfeed_icon, .menuItemTitle)";

export interface DragElements {
  /** Plays the row among the others. */
  marker: HTMLElement;
  /** Follows the pointer. */
  preview: HTMLElement;
  /** Lies over the page, so that nothing in it answers to the pointer. */
  cover: HTMLElement;
}

/** Makes them for an item. What isn't a row of the lists, such as a shortcut, is dragged as one. */
export function makeDragElements(dragged: HTMLElement, item: StackRecord | undefined): DragElements {
  const record = item && standsFor(item);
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

/** A shortcut to a folder goes into the lists as the folder, under its own name. */
function standsFor(item: StackRecord): StackRecord {
  const folder = item.parent_id === QUICK_BAR_ID ? resolveAppLink(item.value)?.folder : null;
  return folder ? { ...folder, nickname: item.nickname } : item;
}
