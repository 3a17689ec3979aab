/** The field for finding a bookmark to add to a document, with the results below */
import "./picker.css";
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { buildPathButton, makeElement } from "../../core/ui/index.ts";
import { BookmarkPickerIndex, type PickerRow } from "./bookmark-picker-index.ts";

/** How many rows are rendered at a time, and how close to the end of the list the next ones are added, in pixels */
const PAGE = 50;
const NEAR = 20;

export interface BookmarkPickerOptions {
  /** The picker is inserted after this element, and returns the focus to it. */
  anchor: HTMLElement;
  labels: Readonly<Record<"choose" | "search" | "empty" | "untitled" | "cancel", string>>;
  /** The available items; undefined once choosing is no longer allowed */
  source(): { items: readonly StackRecord[]; root: number } | undefined;
  /** Returns false if the bookmark no longer exists. */
  onSelect(id: number): boolean;
  /**
   * Runs once, however the picker gets closed.
   */
  onClose(): void;
}

/**
 * Keeps the ids of lists and rows different between pickers, as aria-controls and
 * aria-activedescendant refer to elements by id.
 */
let lastId = 0;

/**
 * Every search replaces the whole list and renders only its first page; scrolling or moving the
 * active row adds more. A row has the same position in the list as in #rows, which clicks and
 * arrow keys rely on. The focus stays in the field while the active row changes.
 */
export class BookmarkPicker {
  readonly element = makeElement("div", "document-bookmark-picker");
  readonly #options: BookmarkPickerOptions;
  readonly #field = makeElement("input", "reset-kbd document-bookmark-search");
  readonly #list = makeElement("div", "document-bookmark-list");
  readonly #listId = `document-bookmarks-${++lastId}`;
  /**
   * An empty index, which reload replaces before the first search.
   */
  #index = new BookmarkPickerIndex([], 0, "");
  /**
   * The words typed before a path, kept so that opening a folder doesn't lose them
   */
  #prefix = "";
  #rows: readonly PickerRow[] = [];
  /**
   * Place of the active row in #rows; -1 while there is none, as after a search without results
   */
  #active = -1;
  #isClosed = false;

  constructor(options: BookmarkPickerOptions) {
    this.#options = options;
    const { anchor, labels } = options;
    this.element.role = "region";
    this.element.ariaLabel = this.#list.ariaLabel = labels.choose;
    this.#field.type = "search";
    this.#field.placeholder = this.#field.ariaLabel = labels.search;
    this.#field.autocomplete = "off";
    this.#field.spellcheck = false;
    this.#field.role = "combobox";
    this.#field.ariaExpanded = "true";
    this.#field.setAttribute("aria-controls", this.#listId);
    this.#list.id = this.#listId;
    this.#list.role = "listbox";
    const cancel = makeElement("button", "button plain document-bookmark-cancel", labels.cancel);
    cancel.type = "button";
    cancel.addEventListener("click", () => this.#cancel());
    this.element.append(this.#field, cancel, this.#list);
    this.#listen();
    anchor.after(this.element);
    this.reload();
    // If reload has closed the picker, the anchor has the focus and must keep it.
    if (!this.#isClosed) this.#field.focus({ preventScroll: true });
    this.element.scrollIntoView({ block: "nearest" });
  }

  /** Updates the available items. */
  reload(): void {
    // The source is called apart from its options object, so it can't rely on "this".
    const { labels, source } = this.#options;
    const found = source();
    if (!found) {
      this.#cancel();
      return;
    }
    // An index takes names and addresses from the records when it is built, so changed data needs
    // a new one. The query in the field stays and runs again, which makes the first row active.
    this.#index = new BookmarkPickerIndex(found.items, found.root, labels.untitled);
    this.#search();
  }

  /**
   * Further calls do nothing. That matters when onSelect closes the picker itself, because #choose
   * closes it again afterwards.
   */
  close(): void {
    if (this.#isClosed) return;
    this.#isClosed = true;
    this.element.remove();
    this.#options.onClose();
  }

  /**
   * Returns the focus to the anchor, which close alone doesn't do.
   */
  #cancel(): void {
    this.close();
    this.#options.anchor.focus({ preventScroll: true });
  }

  #listen(): void {
    this.#field.addEventListener("input", () => this.#search());
    this.#list.addEventListener("scroll", () => this.#fillToScroll(), { passive: true });
    // Keep the focus in the field.
    this.#list.addEventListener("mousedown", (event) => event.preventDefault());
    // A click beside the rows or on the message for an empty result leads to no row and changes
    // nothing.
    this.#list.addEventListener("click", ({ target }) => {
      const row = (target as Element).closest("button");
      if (row) this.#choose(Array.prototype.indexOf.call(this.#list.children, row));
    });
    this.element.addEventListener("keydown", (event) => {
      event.stopPropagation();
      const { altKey, ctrlKey, isComposing, key, metaKey, target } = event;
      // While text is being composed, Enter and Escape belong to the input method.
      if (isComposing) return;
      if (key === "Escape") {
        event.preventDefault();
        this.#cancel();
        return;
      }
      // Enter on the cancel button has to press that button, so only keys from the field control
      // the list.
      if (target !== this.#field || ctrlKey || metaKey || altKey) return;
      const step = { ArrowDown: 1, ArrowUp: -1 }[key];
      if (!step && key !== "Enter") return;
      event.preventDefault();
      // Stops at both ends instead of wrapping around: with 3 rows, a step down from place 2 stays
      // at 2. Without rows the result is -1, which #activate ignores.
      if (step) this.#activate(Math.min(Math.max(this.#active + step, 0), this.#rows.length - 1));
      else this.#choose(this.#active);
    });
  }

  #search(): void {
    const { prefix, rows } = this.#index.search(this.#field.value);
    this.#prefix = prefix;
    this.#rows = rows;
    this.#active = -1;
    // If nothing is found, no row becomes active, and the attribute would go on naming a row that
    // is gone.
    this.#field.removeAttribute("aria-activedescendant");
    this.#list.replaceChildren();
    this.#list.scrollTop = 0;
    this.#fill();
    if (rows.length) this.#activate(0);
    else this.#list.append(makeElement("p", "document-bookmark-empty", this.#options.labels.empty));
  }

  /**
   * Appends the next page, counting the rendered rows to know where it starts. 120 rows arrive as
   * 0 to 49, 50 to 99 and 100 to 119.
   */
  #fill(): void {
    const shown = this.#list.childElementCount;
    const more = this.#rows.slice(shown, shown + PAGE);
    this.#list.append(...more.map((row, index) => this.#makeRow(row, shown + index)));
  }

  /**
   * With a visible height of 300 and a content height of 2000, rows are added from a scrollTop of
   * 1680 on.
   */
  #fillToScroll(): void {
    const { clientHeight, scrollHeight, scrollTop } = this.#list;
    const isNear = scrollTop + clientHeight >= scrollHeight - NEAR;
    if (isNear && this.#list.childElementCount < this.#rows.length) this.#fill();
  }

  #makeRow({ folder, id, item, name, parent }: PickerRow, place: number): HTMLButtonElement {
    // A bookmark shows the path of its folder and its address, which tells apart bookmarks of the
    // same name.
    const meta = folder ? this.#index.path(id) : `${this.#index.path(parent)} · ${item.value}`;
    const row = buildPathButton({ label: name, meta, ...(!folder && { iconClass: false }) });
    row.id = `${this.#listId}-${place}`;
    // The Tab key skips the rows, since the arrow keys reach them from the field.
    row.tabIndex = -1;
    // Gives the icon the folder's color.
    if (folder) row.dataset["folderId"] = `${id}`;
    return row;
  }

  #activate(place: number): void {
    if (place < 0) return;
    // A row further down may not be rendered yet. The place must be less than the number of rows,
    // or this loop would never end; both callers ensure that.
    while (this.#list.childElementCount <= place) this.#fill();
    // A place of -1 gives no row, so the first call after a search has nothing to unmark.
    const mark = (at: number, isOn: boolean) => {
      const row = this.#list.children[at];
      row?.classList.toggle("focus", isOn);
      if (row) row.ariaSelected = `${isOn}`;
      return row;
    };
    mark(this.#active, false);
    this.#active = place;
    const row = mark(place, true)!;
    this.#field.setAttribute("aria-activedescendant", row.id);
    // Scrolls the list by just the part of the row that sticks out: 12 pixels if the row ends at
    // 412 and the list at 400. The page around the list doesn't move.
    const list = this.#list.getBoundingClientRect();
    const { bottom, top } = row.getBoundingClientRect();
    if (top < list.top) this.#list.scrollTop -= list.top - top;
    else if (bottom > list.bottom) this.#list.scrollTop += bottom - list.bottom;
  }

  /**
   * A place without a row, such as -1, is ignored, so Enter does nothing when the list is empty.
   */
  #choose(place: number): void {
    const row = this.#rows[place];
    if (!row) return;
    if (row.folder) {
      // With the prefix "amt" and a folder "Umzug" at the top, the field gets "amt /Umzug/". The
      // slash at the end makes the search list what is in the folder.
      this.#field.value = `${this.#prefix && `${this.#prefix} `}${this.#index.path(row.id)}`;
      this.#field.focus({ preventScroll: true });
      // Setting the value from code fires no input event, so the search has to be started here.
      this.#search();
    } else if (this.#options.onSelect(row.id)) this.close();
    // The bookmark has been deleted in the meantime.
    else this.reload();
  }
}
