/**
 * What people see of a search: the results below the search field, the details of the active one beside them. The field keeps
 * the focus while somebody goes through the results.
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

const ACTIVE = "sudo";
/** A thread can't begin above the name that it leads to, in pixels from its sheet's top. */
const HIGHEST_THREAD = 48;

export class ResultList {
  /** Holds everything. */
  readonly element = document.createElement("section");
  readonly #list = document.createElement("div");
  readonly #details = document.createElement("div");
  readonly #field: HTMLInputElement;

  /** `open`: somebody wants to go to a result. */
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

    // The field keeps the focus, also from those who end it with a press elsewhere.
    list.addEventListener("mousedown", (event) => {
      event.preventDefault();
      event.stopPropagation();
    });
    for (const place of [list, this.#details]) {
      place.addEventListener("scroll", () => this.#tieThread(), { passive: true });
    }
    /** The click before has opened something: another one of the same double click is no second wish. */
    let hasOpened = false;
    list.addEventListener("click", (event) => {
      const row = (event.target as Element).closest<HTMLAnchorElement>(".searchRow");
      // As everywhere else, the browser opens it in the background.
      if (!row || ((event.ctrlKey || event.metaKey) && /^https?:/i.test(row.getAttribute("href")!))) return;
      event.preventDefault();
      if (!AppState.touch) field.focus({ preventScroll: true });
      if (event.detail > 1 && hasOpened) return;
      hasOpened = row.classList.contains(ACTIVE);
      const record = recordOf(row);
      if (record && hasOpened) open(record);
      else if (record) void this.activate(record).then(() => AppState.touch && this.#leadToDetails());
    });
  }

  /** The record of the active result. */
  get active(): StackRecord | undefined {
    const row = this.#activeRow;
    return row ? recordOf(row) : undefined;
  }

  get #activeRow(): HTMLElement | null {
    return this.#list.querySelector<HTMLElement>(`.${ACTIVE}`);
  }

  /** Shows results in place of those before. The active one stays so, if it is among them. */
  show(results: readonly SearchResult[]): void {
    const activeId = this.#activeRow && rowId(this.#activeRow);
    const rows = results.flatMap(({ parent_id, stack_id }) => {
      const record = account.stack[parent_id]?.[Number(stack_id)]?.[0];
      return record ? makeResultRow(record) : [];
    });
    this.#list.replaceChildren(...rows);
    // The texts aren't there yet when the page starts.
    this.#list.ariaLabel = lang("[[Search results =lstsr1]]");
    this.#mark(rows.find((row) => rowId(row) === activeId));
    this.#tieThread();
  }

  /** Makes an item's row the active one and shows the item's details. */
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
    this.#tieThread();
  }

  /** Makes the next result the active one, or the one before; behind the last comes the first. */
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

  /** Takes an item's row away. When it was the active one, its neighbour is it now. */
  remove(stackId: number): void {
    const row = this.#rowOf(stackId);
    if (!row) return;
    const neighbour = row.nextElementSibling ?? row.previousElementSibling;
    const isActive = row === this.#activeRow;
    const record = isActive && neighbour && recordOf(neighbour);
    row.remove();
    const focused = document.activeElement!;
    // Whoever has just deleted it there goes on searching. Letters that were meant for its fields are no search.
    if (isActive && this.#details.contains(focused) && !takesText(focused)) this.#field.focus();
    if (record) void this.activate(record);
    else if (isActive) emptyContainer(this.#details);
  }

  /** The same for everything that is gone from the account. */
  removeMissing(): void {
    for (const row of [...this.#list.children]) if (!recordOf(row)) this.remove(rowId(row));
  }

  clear(): void {
    this.#list.replaceChildren();
    this.#mark();
    emptyContainer(this.#details);
  }

  /** On a telephone they lie beside the screen. */
  #leadToDetails(): void {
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

  /** Keeps the thread from the active row to its details at the height of that row. Details that outlast their row have none. */
  #tieThread(): void {
    const panel = this.#details.querySelector<HTMLElement>(":scope > .menuList");
    const row = this.#activeRow;
    if (!row) panel?.style.removeProperty("--thread-from");
    if (!panel || !row) return;
    const { height, top } = row.getBoundingClientRect();
    const middle = top + height / 2 - panel.getBoundingClientRect().top;
    const isDrawn = row === this.#list.firstElementChild || middle >= HIGHEST_THREAD;
    panel.style.setProperty("--thread-from", isDrawn ? `${middle}px` : "");
  }
}

/** The item behind a row, while it is there. */
function recordOf(row: Element): StackRecord | undefined {
  return locateStackItem(account.stack, rowId(row), row.getAttribute("parent_id"))?.item;
}

function makeResultRow(record: StackRecord): HTMLElement {
  const { is_url, parent_id, stack_id, value } = record;
  const row = document.createElement("a");
  row.className = `searchRow search_stack_id_${stack_id}`;
  row.id = `searchResult${stack_id}`;
  row.role = "option";
  row.ariaSelected = "false";
  row.setAttribute("parent_id", String(parent_id));
  row.setAttribute("stack_id", String(stack_id));
  // In the colour of the folder in which it lies
  row.dataset["folderId"] = String(parent_id);
  row.href = is_url === LINK ? safeBookmarkHref(value) : "#";
  row.rel = "nofollow noreferrer noopener";
  row.target = "_blank";
  row.tabIndex = -1;
  row.translate = false;
  row.textContent = titleOf(record);
  showIcon(row, record);
  return row;
}

/** The icon is the row's background, and may arrive later. The styles know what a row without one shows. */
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
