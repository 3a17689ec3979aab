/**
 * The popup beside a shortcut: the details of a link or the preview of a folder, and below them a link to its location.
 * The bar has one of them.
 */
import "./shortcut-popup.css";
import { resolveQuickBarOrigin, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { topmostModal } from "../../core/focus/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement, makeGlyph } from "../../core/ui/index.ts";
import { LinkDetails } from "../../details/view/index.ts";
import { goToItem, titleOf } from "../../lists/index.ts";
import { createReadGuard } from "../../server/requests/index.ts";
import { account } from "../../server/state/index.ts";
import type { QuickBarItem } from "../bar/bar-items.ts";
import { folderOf } from "../bar/shortcut-look.ts";
import { FolderView } from "./folder-view.ts";
import { PopupKeys } from "./popup-keys.ts";

/** In milliseconds */
const CLOSE_DELAY = 250;
const FADE_TIME = 220;
/** The distance to the shortcut and to the window's edges, in pixels */
const GAP = 8;

const LOCATION = "M12 5a7 7 0 1 0 0 14 7 7 0 1 0 0-14M12 2v3M12 19v3M2 12h3M19 12h3";
/** The control focused when the popup is opened with a key: the one that opens the link or the folder */
const FIRST = ".linkDetailsBar > .primary:not(.hidden), .quick-bar-open-location, button:not(:disabled)";

export interface ShortcutPopupOptions {
  onClose(how: { restoreFocus: boolean }): void;
  onRemove(item: QuickBarItem): void;
  /** Called when Tab leaves the popup, to its shortcut (0) or to the next one (1). */
  onNavigate(anchor: HTMLElement, direction: 0 | 1): void;
  /** Called when the page shows something else, so the bar should close. */
  onOpenLocation(): void;
  /** Called when a folder's picture has changed. */
  onIconChange(): void;
}

export interface OpenPopupOptions {
  /** Keeps the popup open when the pointer leaves. */
  sticky?: boolean;
  /** Focuses the popup's first control, or the title. */
  focus?: boolean | "nickname";
}

export class ShortcutPopup {
  root: HTMLElement | undefined;
  anchor: HTMLElement | undefined;
  item: QuickBarItem | undefined;
  #isSticky = false;
  #details: LinkDetails | undefined;
  #folder: FolderView | undefined;
  /** Aborted when the open popup closes */
  #ended = new AbortController();
  #closeTimer: ReturnType<typeof setTimeout> | undefined;
  readonly #options: ShortcutPopupOptions;

  constructor(options: ShortcutPopupOptions) {
    this.#options = options;
  }

  get isOpen(): boolean {
    return this.root !== undefined;
  }

  get hasFocus(): boolean {
    return this.root?.contains(document.activeElement) === true;
  }

  /** Whether an element is inside the popup or its shortcut */
  contains(element: Element): boolean {
    return Boolean(this.root?.contains(element) || this.anchor?.contains(element));
  }

  open(item: QuickBarItem, anchor: HTMLElement, { focus = false, sticky = false }: OpenPopupOptions = {}): void {
    this.keepOpen();
    if (this.item !== item) {
      this.close();
      this.#isSticky = false;
      this.#build(item, anchor);
    }
    this.#isSticky ||= sticky;
    if (focus) this.#focus(focus);
  }

  keepOpen(): void {
    clearTimeout(this.#closeTimer);
    this.#closeTimer = undefined;
  }

  /** Closes the popup after a moment, unless the user returns or is typing in it. */
  scheduleClose(): void {
    if (!this.root || this.#isSticky || this.hasFocus) return;
    // Keep the first timer, because the pointer left when that was started.
    this.#closeTimer ??= setTimeout(() => {
      this.#closeTimer = undefined;
      // Questions opened from the popup cover it.
      if (!this.root?.matches(":hover") && !this.hasFocus && !topmostModal()) this.close();
    }, CLOSE_DELAY);
  }

  /** Saves unsaved text, unless `discardChanges` is set because the shortcut was deleted. */
  close({ discardChanges = false, restoreFocus = false } = {}): void {
    const { anchor, root } = this;
    this.keepOpen();
    if (!root || !anchor) return;
    this.root = this.anchor = this.item = this.#folder = undefined;
    this.#ended.abort();
    anchor.ariaExpanded = "false";
    const details = this.#details;
    this.#details = undefined;
    if (discardChanges) details?.destroyDetails({ preserveContent: true });
    else details?.close({ preserveContent: true });
    root.inert = true;
    root.classList.remove("open");
    setTimeout(() => root.remove(), FADE_TIME);
    if (restoreFocus && anchor.isConnected) q(anchor).smartFocus({ keyboard: true, preventScroll: true });
    this.#options.onClose({ restoreFocus });
  }

  /** Shows an item in its folder. */
  async openLocation(record: StackRecord, { closeBar = true } = {}): Promise<void> {
    this.close();
    if (closeBar) this.#options.onOpenLocation();
    const guard = createReadGuard();
    try {
      await goToItem(record, () => guard.isCurrent());
    } catch (error) {
      if (codeOf(error) === REQUEST_CANCELED) return;
      console.error("Could not open quick-bar bookmark location.", error);
      showHardMessage(lang("[[This item could not be shown in its folder. =qspjmf]]"));
    }
  }

  /** Call this when a folder's picture may have changed. */
  refreshFolderIcon(): void {
    this.#folder?.refreshFolderIcon();
  }

  #build(item: QuickBarItem, anchor: HTMLElement): void {
    const record = item.stack!;
    const root = makeElement("section", "quick-bar-preview floating");
    root.role = "dialog";
    root.tabIndex = -1;
    root.ariaLabel = titleOf(record) || lang("[[Link details =lbdetails1]]");
    Object.assign(this, { root, anchor, item });
    this.#ended = new AbortController();
    anchor.ariaExpanded = "true";
    this.#listen(root, anchor);

    const body = makeElement("div", "quick-bar-preview-body");
    root.append(body);
    document.body.append(root);
    try {
      this.#fill(body, item, record);
      root.append(this.#makeActions(item, record));
    } catch (error) {
      console.error("A shortcut could not be shown.", error);
      body.className = "quick-bar-preview-body quick-bar-preview-failed";
      body.textContent = lang("[[This shortcut could not be shown. =qbfail]]");
    }
    this.#place(root, anchor);
    void root.offsetWidth;
    root.classList.add("open");
  }

  #fill(body: HTMLElement, item: QuickBarItem, record: StackRecord): void {
    if (folderOf(record)) {
      this.#folder = new FolderView(body, item, this.#ended.signal, {
        onBookmark: (bookmark) => void this.openLocation(bookmark),
        onIconChange: this.#options.onIconChange,
        onKeyword: (term) => this.openTagSearch(term),
      });
      return;
    }
    this.#details = new LinkDetails({ shortcut: true });
    this.#details.openDetails(body, record);
  }

  /** Searches for one of a folder's keywords. It may be a tag, or only occur in titles. */
  openTagSearch(term: string): void {
    this.close();
    this.#options.onOpenLocation();
    void account.proc.search.openQuery?.(term);
  }

  #makeActions(item: QuickBarItem, record: StackRecord): HTMLElement {
    const actions = makeElement("div", "quick-bar-preview-actions");
    const folder = folderOf(record);
    const place = folder ? folder.record : resolveQuickBarOrigin(account.stack, account.settings, record.stack_id);
    if (place) {
      const open = makeButton(lang("[[Open location =f76894]]"), "quick-bar-open-location stackOpenLocationButton");
      open.prepend(makeGlyph(LOCATION));
      open.addEventListener("click", () => {
        // Another user may have moved it in the meantime.
        const now = folder
          ? folderOf(record)?.record
          : resolveQuickBarOrigin(account.stack, account.settings, record.stack_id);
        if (now) void this.openLocation(now);
        else this.close();
      });
      actions.append(open);
    }
    const remove = makeButton(lang("[[Remove =qbremv]]"), "quick-bar-preview-remove stackDeleteButton");
    remove.addEventListener("click", () => {
      this.close();
      this.#options.onRemove(item);
    });
    actions.append(remove);
    return actions;
  }

  #listen(root: HTMLElement, anchor: HTMLElement): void {
    const { signal } = this.#ended;
    root.addEventListener("pointerenter", () => this.keepOpen(), { signal });
    root.addEventListener("pointerleave", () => this.scheduleClose(), { signal });
    // In the next microtask, the newly focused element is known.
    root.addEventListener("focusout", () => queueMicrotask(() => this.scheduleClose()), { signal });
    const keys = new PopupKeys(root, {
      onEscape: () => this.close({ restoreFocus: true }),
      onLeave: (direction) => this.#options.onNavigate(anchor, direction),
      onMove: () => this.keepOpen(),
    });
    root.addEventListener("keydown", (event) => keys.handleKey(event), { signal });

    const place = () => this.#place(root, anchor);
    const observer = new ResizeObserver(place);
    observer.observe(root);
    signal.addEventListener("abort", () => observer.disconnect());
    window.addEventListener("resize", place, { signal });
  }

  #place(root: HTMLElement, anchor: HTMLElement): void {
    if (!root.isConnected || !anchor.isConnected) {
      this.close();
      return;
    }
    const { right, top } = anchor.getBoundingClientRect();
    const within = (place: number, room: number) => `${Math.max(GAP, Math.min(place, room - GAP))}px`;
    root.style.left = within(right + GAP, innerWidth - root.offsetWidth);
    root.style.top = within(top, innerHeight - root.offsetHeight);
  }

  #focus(focus: true | "nickname"): void {
    const title = focus === "nickname" ? this.#details?.linkDetailsEditor.textFields.find(isTitle) : undefined;
    const control =
      title ??
      FIRST.split(", ")
        .map((each) => this.root?.querySelector<HTMLElement>(each))
        .find(Boolean);
    if (control) q(control as HTMLElement).smartFocus({ keyboard: true, preventScroll: true });
  }
}

function isTitle({ name }: { name: string }): boolean {
  return name === "nickname";
}

function makeButton(name: string, className: string): HTMLButtonElement {
  const button = makeElement("button", `button plain captureFocus ${className}`, name);
  button.type = "button";
  return button;
}
