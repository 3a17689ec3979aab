/**
 * The results below the search field, and the details of the active one beside them. The focus stays in the field while
 * the user moves through the results.
 */
import { LINK, locateStackItem, type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import { safeBookmarkHref } from "../../bookmarks/index.ts";
import { takesText } from "../../core/focus/index.ts";
import { isMotionReduced } from "../../core/preferences/index.ts";
import { lang } from "../../core/texts/index.ts";
import { AppState, account, resolveAppLink, type SearchResult } from "../../server/state/index.ts";
import { emptyContainer, loadLink } from "../panels/item-panel.ts";
import { focusContent, hasPanelFor } from "../panels/panel-kinds.ts";
import { rowId } from "../panels/panels.ts";
import { processIcon } from "../rows/item-icon.ts";
import { isFeedLink, titleOf } from "../rows/row.ts";
import { COMPACT_LAYOUT } from "../strip/index.ts";

const ACTIVE = "sudo";
/** In pixels from the top of the sheet. The line to the details can't begin above their title. */
const MIN_THREAD_TOP = 48;

/** What each row shows */
const contents = new WeakMap<Element, string>();

export class ResultList {
  /** Contains the list and the details */
  readonly element = document.createElement("section");
  readonly #list = document.createElement("div");
  readonly #details = document.createElement("div");
  readonly #field: HTMLInputElement;

  /** `open` is called when the user wants to go to a result. */
  constructor(field: HTMLInputElement, open: (record: StackRecord) => void) {
    this.#field = field;
    this.element.id = "searchContents";
    const list = this.#list;
    list.id = "searchList";
    list.className = "menuList";
    list.role = "listbox";
    this.#details.id = "searchDetails";
    this.element.append(list, this.#details);
    field.role = "combobox";
    field.ariaExpanded = "false";
    field.setAttribute("aria-controls", list.id);

    // The field keeps the focus, and code that ends the search on a press elsewhere must not see this one.
    list.addEventListener("mousedown", (event) => {
      event.preventDefault();
      event.stopPropagation();
    });
    for (const place of [list, this.#details]) {
      place.addEventListener("scroll", () => this.#updateThread(), { passive: true });
    }
    /** Whether the previous click has opened something. Another click of the same double-click is ignored then. */
    let hasOpened = false;
    list.addEventListener("click", (event) => {
      const row = (event.target as Element).closest<HTMLAnchorElement>(".searchRow");
      // As in the other lists, the browser opens the link in a background tab.
      if (!row || ((event.ctrlKey || event.metaKey) && /^https?:/i.test(row.getAttribute("href")!))) return;
      event.preventDefault();
      if (!AppState.touch) field.focus({ preventScroll: true });
      if (event.detail > 1 && hasOpened) return;
      const record = recordOf(row);
      // On a phone, the details of the active result are still beside the screen.
      const isBesideScreen = AppState.touch && matchMedia(COMPACT_LAYOUT).matches && record && hasPanelFor(record);
      hasOpened = row.classList.contains(ACTIVE) && !isBesideScreen;
      if (record && hasOpened) open(record);
      else if (record) void this.activate(record).then(() => AppState.touch && this.#revealDetails());
    });
  }

  /** The record of the active result */
  get active(): StackRecord | undefined {
    const row = this.#activeRow;
    return row ? recordOf(row) : undefined;
  }

  get #activeRow(): HTMLElement | null {
    return this.#list.querySelector<HTMLElement>(`.${ACTIVE}`);
  }

  /** Replaces the results. The active one stays active if it is still among them. */
  show(results: readonly SearchResult[]): void {
    const activeId = this.#activeRow && rowId(this.#activeRow);
    const rows = results.flatMap(({ parent_id, stack_id }) => {
      const record = account.stack[parent_id]?.[Number(stack_id)]?.[0];
      if (!record) return [];
      const row = this.#rowOf(record.stack_id);
      return row && contents.get(row) === contentOf(record) ? row : makeResultRow(record);
    });
    this.#setRows(rows);
    // The texts aren't loaded yet when the page starts.
    this.#list.ariaLabel = lang("[[Search results =lstsr1]]");
    this.#mark(rows.find((row) => rowId(row) === activeId));
    this.#updateThread();
  }

  /** Makes an item's row active and shows the item's details. */
  async activate(record: StackRecord, mediaAutoplay = false): Promise<void> {
    const row = this.#rowOf(record.stack_id);
    this.#mark(row);
    row?.scrollIntoView({ block: "nearest" });
    const details = this.#details;
    const shownId = Number(details.querySelector(":scope > .menuList")?.getAttribute("parent_id"));
    if (shownId === record.stack_id) return;
    if (!hasPanelFor(record)) emptyContainer(details);
    else await loadLink(record, details, undefined, { mediaAutoplay });
    details.dataset["folderId"] = String(record.parent_id);
    this.#updateThread();
  }

  /** Activates the next or previous result. After the last one follows the first. */
  step(isBack: boolean): void {
    const active = this.#activeRow;
    const { firstElementChild: first, lastElementChild: last } = this.#list;
    const next = isBack ? (active?.previousElementSibling ?? last) : (active?.nextElementSibling ?? first);
    const record = next && recordOf(next);
    if (record) void this.activate(record);
  }

  /** Moves the focus into the details of the active result. */
  enterDetails(): void {
    const panel = this.#activeRow && this.#details.querySelector(":scope > .menuList");
    if (panel) focusContent(panel);
  }

  /** Removes an item's row. If it was active, its neighbor becomes active. */
  remove(stackId: number): void {
    const row = this.#rowOf(stackId);
    if (!row) return;
    const neighbor = row.nextElementSibling ?? row.previousElementSibling;
    const isActive = row === this.#activeRow;
    const record = isActive && neighbor && recordOf(neighbor);
    row.remove();
    const focused = document.activeElement!;
    // If the result was deleted from its details, return to the search field. But text that was meant for a field of
    // the details must not become a search.
    if (isActive && this.#details.contains(focused) && !takesText(focused)) this.#field.focus();
    if (record) void this.activate(record);
    else if (isActive) emptyContainer(this.#details);
  }

  /** Removes all results whose items no longer exist. */
  removeMissing(): void {
    for (const row of [...this.#list.children]) if (!recordOf(row)) this.remove(rowId(row));
  }

  clear(): void {
    this.#list.replaceChildren();
    this.#mark();
    emptyContainer(this.#details);
  }

  /** Leaves rows that stay where they are, because a click is lost if its row is removed between press and release. */
  #setRows(rows: readonly HTMLElement[]): void {
    const { children } = this.#list;
    const staying = new Set<Element>(rows);
    for (const row of [...children]) if (!staying.has(row)) row.remove();
    for (const [place, row] of rows.entries()) {
      if (children[place] !== row) this.#list.insertBefore(row, children[place] ?? null);
    }
  }

  /** On a phone, they are beside the visible part of the page. */
  #revealDetails(): void {
    const behavior = isMotionReduced() ? "instant" : "smooth";
    this.#details.scrollIntoView({ behavior, block: "nearest", inline: "start" });
  }

  #rowOf(stackId: number): HTMLElement | undefined {
    return this.#list.getElementsByClassName(`search_stack_id_${stackId}`)[0] as HTMLElement | undefined;
  }

  #mark(row?: HTMLElement): void {
    const active = this.#activeRow;
    active?.classList.remove(ACTIVE);
    if (active) active.ariaSelected = "false";
    row?.classList.add(ACTIVE);
    if (row) row.ariaSelected = "true";
    this.#field.ariaExpanded = String(this.#list.childElementCount > 0);
    if (row) this.#field.setAttribute("aria-activedescendant", row.id);
    else this.#field.removeAttribute("aria-activedescendant");
  }

  /** Starts the thread to the details at the height of the active row. Without an active row there is no thread. */
  #updateThread(): void {
    const panel = this.#details.querySelector<HTMLElement>(":scope > .menuList");
    const row = this.#activeRow;
    if (!row) panel?.style.removeProperty("--thread-from");
    if (!panel || !row) return;
    const { height, top } = row.getBoundingClientRect();
    const middle = top + height / 2 - panel.getBoundingClientRect().top;
    const isDrawn = row === this.#list.firstElementChild || middle >= MIN_THREAD_TOP;
    panel.style.setProperty("--thread-from", isDrawn ? `${middle}px` : "");
  }
}

/** Returns the item of a row, undefined if it no longer exists. */
function recordOf(row: Element): StackRecord | undefined {
  return locateStackItem(account.stack, rowId(row), row.getAttribute("parent_id"))?.item;
}

function contentOf(record: StackRecord): string {
  const { icon, is_url, objWebFeed, parent_id, value } = record;
  return JSON.stringify([titleOf(record), is_url, parent_id, value, icon, objWebFeed?.thumbnail]);
}

function makeResultRow(record: StackRecord): HTMLElement {
  const { is_url, parent_id, stack_id, value } = record;
  const row = document.createElement("a");
  contents.set(row, contentOf(record));
  row.className = `searchRow search_stack_id_${stack_id}`;
  row.id = `searchResult${stack_id}`;
  row.role = "option";
  row.ariaSelected = "false";
  row.setAttribute("parent_id", String(parent_id));
  row.setAttribute("stack_id", String(stack_id));
  // The color of the item's folder
  row.dataset["folderId"] = String(parent_id);
  row.href = is_url === LINK ? safeBookmarkHref(value) : "#";
  row.rel = "nofollow noreferrer noopener";
  row.target = "_blank";
  row.tabIndex = -1;
  row.translate = false;
  const title = document.createElement("span");
  title.textContent = titleOf(record);
  row.append(title);
  showIcon(row, record);
  return row;
}

/** The icon is the row's background, and may load later. The styles have a default for rows without an icon. */
function showIcon(row: HTMLElement, record: StackRecord): void {
  const { icon, is_url, objWebFeed, value } = record;
  const isFeed = isFeedLink(record);
  const isAppLink = is_url === LINK && resolveAppLink(value) !== null;
  if (isAppLink) row.classList.add("app-link");
  else if (is_url === TEXT_DOCUMENT) row.classList.add("meta-item");
  else if (isFeed) row.classList.add("feed-item");
  const picture = isFeed ? objWebFeed?.thumbnail : icon;
  if (!picture || isAppLink) return;
  row.classList.add("hasIcon");
  processIcon(picture, row, isFeed ? undefined : record).catch((error: unknown) => {
    console.warn("An icon can't be shown.", error);
    row.classList.remove("hasIcon");
  });
}
