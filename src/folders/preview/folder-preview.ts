/**
 * Shows the first links of a folder: small icons for recognizing it, or buttons that open them, with the folder's
 * keywords. Used for choosing a folder and by the quick bar.
 */
import "./preview.css";
import type { StackMap, StackRecord } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { firstFolderBookmarks } from "./folder-contents.ts";
import { initialsOf } from "./initials.ts";
import { extractFolderKeywords } from "./keywords.ts";
import { applyIconWithFallback, type IconRenderer } from "./show-icon.ts";

export interface FolderPreviewOptions {
  stacks: StackMap;
  folderId: number | string;
  /** If omitted, initials are shown. */
  iconRenderer?: IconRenderer | null;
  /** The number of links; 20 by default */
  limit?: number;
  /** Turns the links into buttons. */
  onBookmark?(record: StackRecord): void;
  /** Adds the folder's keywords as buttons. */
  onKeyword?(term: string): void;
}

const ITEM = "folderPreviewItem";
const SHOWS_INITIALS = "show-initials";

/**
 * Adds the preview of a folder to the end of a container. With `onKeyword`, returns a function that ends the search for
 * keywords; call it when the preview is removed.
 */
export function renderFolderPreview(container: HTMLElement, options: FolderPreviewOptions): (() => void) | undefined {
  const { folderId, iconRenderer, limit, onBookmark, onKeyword, stacks } = options;
  const keywords = makeElement("div", "folderPreviewKeywords");
  keywords.hidden = true;
  if (onKeyword) container.append(keywords);

  const records = firstFolderBookmarks(stacks, Number(folderId), limit);
  if (records.length) {
    const list = makeElement(onBookmark ? "div" : "ul", "folderPreviewList");
    const make = (record: StackRecord) =>
      onBookmark ? makeButton(record, iconRenderer, onBookmark) : makePicture(record, iconRenderer);
    list.append(...records.map(make));
    container.append(list);
  } else if (onBookmark) {
    const words = lang("[[This folder has no bookmarks yet. =lbfolderempty1]]");
    container.append(makeElement("p", "folderPreviewEmpty", words));
  }

  if (!onKeyword) return undefined;
  return extractFolderKeywords(stacks, folderId, (terms) => {
    keywords.replaceChildren(...terms.map((term) => makeKeyword(term, onKeyword)));
    keywords.hidden = terms.length === 0;
  });
}

function labelOf({ nickname, title, value }: StackRecord): string {
  return nickname || title || value || "";
}

function makeButton(
  record: StackRecord,
  renderer: IconRenderer | null | undefined,
  onBookmark: (record: StackRecord) => void,
): HTMLElement {
  const button = makeElement("button", `${ITEM} basic-tooltip`);
  button.type = "button";
  button.ariaLabel = labelOf(record);
  button.dataset["title"] = labelOf(record);
  button.addEventListener("click", () => onBookmark(record));
  if (renderer?.processIcon) void applyIconWithFallback(renderer, record.icon, button, record);
  return button;
}

function makePicture(record: StackRecord, renderer: IconRenderer | null | undefined): HTMLElement {
  const label = labelOf(record);
  const item = makeElement("li", ITEM);
  item.title = label;
  const badge = makeElement("span", "", initialsOf(label));
  badge.role = "img";
  badge.ariaLabel = label;
  item.append(badge);
  const showInitials = () => item.classList.add(SHOWS_INITIALS);
  if (record.icon && renderer?.processIcon) {
    void applyIconWithFallback(renderer, record.icon, item, record, showInitials);
  } else showInitials();
  return item;
}

function makeKeyword(term: string, onKeyword: (term: string) => void): HTMLElement {
  const button = makeElement("button", "button", term);
  button.type = "button";
  button.addEventListener("click", () => onKeyword(term));
  return button;
}
