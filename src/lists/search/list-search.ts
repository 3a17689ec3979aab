/**
 * The search of the manager page. It follows the search field, and shows the results in place of the lists, which stay
 * as they are behind them. It exists for one visit of the page; other code reaches it as `search` of
 * `BookmarksState.proc`.
 */
import "../../core/ui/folder-colors.css";
import "./search.css";
import { LINK, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { isOutsideDesktop } from "../../core/preferences/index.ts";
import { lang } from "../../core/texts/index.ts";
import { onDesktopOverlayHiding } from "../../desktop/index.ts";
import { isTreeDecrypting } from "../../encryption/index.ts";
import {
  AppState,
  account,
  onAccountChange,
  type SearchOperations,
  type SearchResult,
} from "../../server/state/index.ts";
import { openRecordUrl } from "../opening/opening.ts";
import { syncPublicRootClosedState } from "../panels/open-path.ts";
import { isFeedLink } from "../rows/row.ts";
import { announceMediaResults, MediaSearch } from "./media-search.ts";
import { followPlayerTagLink } from "./player-tag-links.ts";
import { ResultList } from "./result-list.ts";
import { scoreSearchQuery } from "./search-scores.ts";

/** The search runs after this long without typing, in milliseconds. */
const PAUSE = 100;
/** How many results are shown. The player also uses the others. */
const SHOWN = 30;

/**
 * A click on one of these doesn't return the focus to the search field: controls, results, anything on top of the page,
 * and file choosers.
 */
const OTHER_PLACES =
  "#header, #searchContents .menuList, :popover-open, [aria-modal='true'], #hard_message_backdrop, [type='file']";

/** Controls in the header. A click outside them closes the search. */
const CONTROLS = "a, button, input, label, :popover-open";

let current: ListSearch | undefined;

/** Starts the search for a visit. It uses the form in the page's header and adds its results beside the lists. */
export function installListSearch(visit: AbortSignal): void {
  const form = document.querySelector<HTMLFormElement>("#topForm")!;
  const search = new ListSearch(form, visit);
  current = search;
  const operations: Partial<SearchOperations> = {
    mediaResults: null,
    closeSearch: (options) => search.close(options),
    openQuery: (text) => search.openQuery(text),
    refreshSearch: () => search.refresh(),
    removeSearchResult: (stackId) => search.results.remove(stackId),
    showMediaResult: (record, autoplay) => search.results.activate(record, autoplay),
    externalMediaSearchActive: () => search.media.isActive,
    externalMediaResults: () => search.media.results,
    openPlayerTagSearch: isOutsideDesktop
      ? undefined
      : () => void followPlayerTagLink((text) => search.openQuery(text)),
  };
  Object.assign(account.proc.search, operations);
}

/** Called once the lists are there: runs a search that was typed or linked to in the meantime. */
export function beginSearching(): void {
  current?.run();
  account.proc.search.openPlayerTagSearch?.();
}

/** Whether there is a search text. If so, nothing may take the user elsewhere. */
export function isSearching(): boolean {
  return Boolean(current?.text);
}

/** Handles a key during a search: moves through the results, opens the active one, or ends the search. */
export function handleSearchKey(event: KeyboardEvent): boolean {
  return current?.handleKey(event) ?? false;
}

class ListSearch {
  readonly results: ResultList;
  readonly media: MediaSearch;
  readonly #field: HTMLInputElement;
  readonly #status = document.createElement("span");
  /** The field's text when it was last read. */
  #text: string;
  /** Set while a search waits for a pause in the typing. */
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(form: HTMLFormElement, visit: AbortSignal) {
    const field = form.querySelector<HTMLInputElement>("#searchAll")!;
    this.#field = field;
    this.#text = field.value;
    this.#status.className = "searchNothing";
    this.#status.role = "status";
    form.append(this.#status);
    this.results = new ResultList(field, (record) => this.#open(record));
    this.media = new MediaSearch(visit);
    document.body.append(this.results.element);
    form.hidden = false;

    field.addEventListener("input", () => this.#follow(), { signal: visit });
    document.addEventListener("click", ({ target }) => this.#holdFocus(target), { signal: visit });
    window.addEventListener("keydown", (event) => this.#leaveDetails(event), { signal: visit });
    const header = form.closest("#header");
    header?.addEventListener("mousedown", (event) => this.#leaveByHeader(event as MouseEvent), { signal: visit });
    onAccountChange(
      "items",
      () => {
        this.results.removeMissing();
        this.refresh();
      },
      visit,
    );
    window.addEventListener("hashchange", () => account.loaded && account.proc.search.openPlayerTagSearch?.(), {
      signal: visit,
    });
    // When the overlay is shown again, typing starts a new search.
    const stopMarking = onDesktopOverlayHiding(() => document.activeElement === field && field.select());
    visit.addEventListener("abort", () => {
      stopMarking();
      clearTimeout(this.#timer);
      this.results.clear();
      this.results.element.remove();
      if (current === this) current = undefined;
    });
  }

  /** The search text, or "". */
  get text(): string {
    return this.#text.trim();
  }

  /** Searches for the field's text. Does nothing before the account has loaded. */
  run({ keepsActive = false } = {}): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const { text } = this;
    if (!text || !account.loaded || isTreeDecrypting()) return;
    const found = scoreSearchQuery(text, account.stack, account.proc.search.mediaResults);
    this.#setResults(found);
    this.media.tell(text);
    this.#showNothing(!found.length);
    if (found.length) this.#setOpen(true);
    this.results.show(found.slice(0, SHOWN));
    const [first] = found;
    if (first && !keepsActive) void this.results.activate(account.stack[first.parent_id]![Number(first.stack_id)]![0]);
  }

  /** Searches again, after items have changed. */
  refresh(): void {
    this.media.expire();
    // A search that is already waiting will include the changes.
    if (account.proc.search.mediaResults && this.#timer === undefined) this.run({ keepsActive: true });
  }

  async openQuery(text: string | null): Promise<boolean> {
    const query = text?.trim();
    if (!query) return false;
    this.#text = this.#field.value = query;
    this.#field.focus();
    this.run();
    return true;
  }

  /** Ends the search: clears the field and shows the lists again. */
  close({ keepFocus = false } = {}): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#text = this.#field.value = "";
    this.media.tell(null);
    this.#setResults(null);
    this.#showNothing(false);
    this.results.clear();
    if (!keepFocus) this.#field.blur();
    this.#setOpen(false);
  }

  handleKey(event: KeyboardEvent): boolean {
    const { altKey, ctrlKey, key, metaKey, repeat, shiftKey } = event;
    const isInField = event.target === this.#field;
    const steps = ["ArrowUp", "ArrowDown", "Tab"].includes(key);
    // Don't wait for the pause: these keys apply to the results for the whole text.
    if (this.#timer !== undefined && (steps || key === "Enter") && !repeat) this.run();
    if (key === "Enter" && (account.boolSearchOpen || (isInField && this.text))) {
      event.preventDefault();
      if (repeat) return true;
      const record = this.results.active;
      if (record) this.#open(record);
      return true;
    }
    if (key === "Escape" && (account.boolSearchOpen || isInField)) {
      event.preventDefault();
      this.close({ keepFocus: isInField });
      return true;
    }
    if (!account.boolSearchOpen) return false;
    // Behind the last letter, the right arrow doesn't move the caret. As in the lists, it leads into the details.
    const isBehindText = isInField && this.#field.selectionStart === this.#text.length && this.#timer === undefined;
    if (key === "ArrowRight" && isBehindText && !(altKey || ctrlKey || metaKey || repeat || shiftKey)) {
      event.preventDefault();
      this.results.enterDetails();
    }
    if (!steps) return true;
    event.preventDefault();
    // Tab leads from the details to the header, or nowhere. From there, these keys return to the search field.
    if (isInField) this.results.step(key === "ArrowUp" || (key === "Tab" && shiftKey));
    else this.#field.focus();
    return true;
  }

  /** Follows the typing: the search runs after the next pause, and ends when the field is empty. */
  #follow(): void {
    const { value } = this.#field;
    if (value === this.#text) return;
    this.#text = value;
    if (!this.text) {
      this.close({ keepFocus: document.activeElement === this.#field });
      return;
    }
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.run(), PAUSE);
    this.#setResults([]);
  }

  #setResults(results: readonly SearchResult[] | null): void {
    const { search } = account.proc;
    const wasSearching = Boolean(search.mediaResults);
    search.mediaResults = results;
    if (wasSearching !== Boolean(results)) announceMediaResults();
  }

  #showNothing(isNothing: boolean): void {
    this.results.element.classList.toggle("nothingFound", isNothing);
    this.#status.textContent = isNothing ? lang("[[Nothing found =lstsr2]]") : "";
    const field = this.#field;
    // In a narrow window, the message would hide the letters that were just typed.
    if (isNothing && field.selectionEnd === field.value.length) field.scrollLeft = field.scrollWidth;
  }

  #setOpen(isOpen: boolean): void {
    if (account.boolSearchOpen === isOpen) return;
    account.boolSearchOpen = isOpen;
    document.body.classList.toggle("searchMode", isOpen);
    syncPublicRootClosedState();
    window.dispatchEvent(new Event("dovenix-search-mode-change"));
  }

  /** A click in the header outside its controls returns to the lists. */
  #leaveByHeader(press: MouseEvent): void {
    if (press.button || !account.boolSearchOpen || (press.target as Element).closest(CONTROLS)) return;
    press.preventDefault();
    this.close();
  }

  /** Escape returns from a result's details to the search field, unless something in the details has handled it. */
  #leaveDetails({ defaultPrevented, isComposing, key, target }: KeyboardEvent): void {
    const isInDetails = target instanceof Element && target.closest("#searchDetails");
    if (key === "Escape" && isInDetails && !defaultPrevented && !isComposing) this.#field.focus();
  }

  /**
   * Returns the focus to the search field after a click outside of everything else. An element that its own click has
   * removed, such as a suggestion, was in a menu and doesn't count. If the click has opened a menu, such as one of the
   * player's, that keeps the focus.
   */
  #holdFocus(target: EventTarget | null): void {
    const isSearching = account.boolSearchOpen && !account.settingsOpen;
    const isBeside = target instanceof Element && target.isConnected && !target.closest(OTHER_PLACES);
    const isInMenu = document.activeElement?.closest(":popover-open");
    if (isSearching && isBeside && !isInMenu && !AppState.touch) this.#field.focus();
  }

  /** Opens a result: a link's address, or anything else in its list. */
  #open(record: StackRecord): void {
    if (record.is_url === LINK && !isFeedLink(record)) openRecordUrl(record);
    else void account.proc.search.openStack!(record, false, { details: true });
  }
}
