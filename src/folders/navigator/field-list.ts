/** The list below the field: folders to select, and names for new ones. The focus stays in the field. */
import { focusedElement } from "../../core/focus/index.ts";
import { isMotionReduced } from "../../core/preferences/index.ts";
import { lang } from "../../core/texts/index.ts";
import {
  AnchoredPopover,
  createNewFolderNameButton,
  createPopoverFrame,
  fill,
  makeElement,
  showOnTop,
} from "../../core/ui/index.ts";
import type { FolderMapEntry } from "./folder-map.ts";
import { fillWithRows, makeFolderRow, type NavigatorAction } from "./folder-rows.ts";
import { nextListIndexForKey } from "./list-keys.ts";
import { Motion } from "./motion.ts";
import { shouldHideForVisibility, visibleFraction } from "./path-geometry.ts";
import { REMOVE } from "./path-row.ts";
import { FOLDER_NAVIGATOR as BASE } from "./types.ts";

const LEAVING = "is-leaving";
const ENTERING = "is-entering";
/** In milliseconds. After this time, the list is removed even if its animation hasn't ended. */
const LEAVING_TIME = 300;
/** The option that Enter selects */
const ACTIVE = "focus";

export interface ListContent {
  folders: readonly FolderMapEntry[];
  chosenId: number;
  /** Names for new folders */
  names: readonly string[];
  /** The text in the field */
  typed: string;
  /** The reason why there are no folders */
  emptyText: string;
}

export class FieldList {
  readonly frame: HTMLElement;
  readonly #input: HTMLInputElement;
  readonly #row: HTMLElement;
  readonly #scroll: HTMLElement;
  readonly #popover: AnchoredPopover;
  readonly #leaving = new Motion();
  #content: ListContent | undefined;
  /** The content to show when the list has faded out */
  #next: ListContent | undefined;
  #filling = new AbortController();
  #active = -1;
  #isOutOfSight = false;
  #isScrolled = false;

  /** `row` is the element in which the field scrolls, if it does. */
  constructor(id: string, input: HTMLInputElement, row: HTMLElement) {
    const { frame, scroll } = createPopoverFrame(id, lang("[[Folders =fnvlst]]"));
    scroll.classList.add("menu");
    // Browsers would make the scroll area a tab stop. As the list closes with its field, the focus would be lost.
    scroll.tabIndex = -1;
    this.frame = frame;
    this.#input = input;
    this.#row = row;
    this.#scroll = scroll;
    this.#popover = new AnchoredPopover({ beforePosition: () => this.#mayBeSeen() });
    // Keeps the focus in the field when the list or its scrollbar is pressed.
    frame.addEventListener("mousedown", (event) => event.preventDefault());
    const noteScroll = () => {
      this.#isScrolled = scroll.scrollTop > 0;
    };
    scroll.addEventListener("scroll", noteScroll, { passive: true });
  }

  get isOpen(): boolean {
    return this.#popover.frame !== null && !this.#leaving.isRunning;
  }

  /** Whether the list is visible. It is hidden if its field is scrolled out of view. */
  get isInSight(): boolean {
    return this.isOpen && !this.#isOutOfSight;
  }

  /** The option that Enter selects; undefined until one is highlighted */
  get activeOption(): HTMLElement | undefined {
    return this.isInSight ? this.#options()[this.#active] : undefined;
  }

  /**
   * Shows the list with this content, replacing the previous one. With `enters`, waits until the old one has faded out.
   */
  show(content: ListContent, enters = false): void {
    if (this.#leaving.isRunning) {
      this.#next = enters ? content : undefined;
      if (enters) return;
      this.close();
    }
    this.#fill(content);
    if (this.isOpen) {
      this.#popover.queuePosition();
      return;
    }
    this.#isOutOfSight = false;
    this.frame.classList.toggle(ENTERING, enters);
    this.#input.ariaExpanded = "true";
    this.#popover.open(this.frame, this.#input);
  }

  close(): void {
    this.#leaving.cancel();
    this.#filling.abort();
    this.#popover.close();
    this.frame.classList.remove(LEAVING);
    this.frame.inert = false;
    this.choose(-1);
    this.#scroll.replaceChildren();
    this.#content = this.#next = undefined;
    this.#input.ariaExpanded = "false";
  }

  /** Fades out the list, which can't be used any more. */
  leave(): void {
    if (!this.isOpen) return;
    if (isMotionReduced()) {
      this.close();
      return;
    }
    this.choose(-1);
    this.#input.ariaExpanded = "false";
    this.frame.classList.add(LEAVING);
    this.frame.inert = true;
    const done = () => {
      const next = this.#next;
      this.close();
      if (next) this.show(next, true);
    };
    this.#leaving.start({ time: LEAVING_TIME, animations: [[this.frame, REMOVE]], done });
  }

  /** Updates the position in the next frame. Can be used as a listener for events that may have moved the field. */
  readonly follow = (event?: Event): void => this.#popover.queuePosition(event);

  /** Moves to another option. Returns false if there is none. */
  moveActive(key: string): boolean {
    const options = this.#options();
    this.choose(nextListIndexForKey(key, this.#active, options.length));
    const option = options[this.#active];
    if (option) this.#popover.revealOption(option);
    return option !== undefined;
  }

  choose(index: number): void {
    const options = this.#options();
    options[this.#active]?.classList.remove(ACTIVE);
    if (options[this.#active]) options[this.#active]!.ariaSelected = "false";
    this.#active = Math.min(index, options.length - 1);
    const option = options[this.#active];
    if (option) {
      option.id = `${this.frame.id}-${this.#active}`;
      option.classList.add(ACTIVE);
      option.ariaSelected = "true";
      this.#input.setAttribute("aria-activedescendant", option.id);
    } else this.#input.removeAttribute("aria-activedescendant");
  }

  #options(): NodeListOf<HTMLElement> {
    return this.#scroll.querySelectorAll<HTMLElement>('[role="option"]');
  }

  /**
   * Updates the list without replacing existing entries, so that names that arrive later don't disturb the scroll
   * position or the selection.
   */
  #fill(content: ListContent): void {
    const last = this.#content;
    this.#content = content;
    const hasSameFolders =
      last?.chosenId === content.chosenId &&
      last.emptyText === content.emptyText &&
      last.folders.length === content.folders.length &&
      last.folders.every((folder, index) => folder === content.folders[index]);
    if (!hasSameFolders) {
      this.choose(-1);
      this.#fillFolders(content);
    }
    const wordsOf = ({ names, typed }: ListContent) => JSON.stringify([typed, names]);
    if (!hasSameFolders || wordsOf(last) !== wordsOf(content)) this.#fillNames(content);
  }

  #fillFolders({ chosenId, emptyText, folders }: ListContent): void {
    this.#filling.abort();
    this.#filling = new AbortController();
    const end = document.createComment("");
    this.#scroll.replaceChildren(end);
    // Only if necessary, because it forces a layout
    if (this.#isScrolled) this.#scroll.scrollTop = 0;
    if (!folders.length) end.before(makeElement("p", `${BASE}-empty`, emptyText));
    const makeRow = (folder: FolderMapEntry) =>
      makeFolderRow(folder, "input-folder", "option", { meta: folder.path, selected: folder.id === chosenId });
    fillWithRows(end, folders, makeRow, this.#filling.signal);
  }

  #fillNames({ names, typed }: ListContent): void {
    this.#scroll.querySelector(`.${BASE}-names`)?.remove();
    if (!names.length) return;
    const group = makeElement("div", `${BASE}-names`);
    group.role = "group";
    group.ariaLabel = lang("[[Suggested new folders =fnvnew]]");
    for (const name of names) {
      const selected = name.toLocaleLowerCase() === typed.trim().toLocaleLowerCase();
      const button = createNewFolderNameButton({
        label: name,
        kind: lang("[[Suggested =b05926]]"),
        selected,
        className: selected ? "selected" : "",
      });
      const action: NavigatorAction = "suggest-name";
      button.tabIndex = -1;
      button.dataset["folderNavAction"] = action;
      button.dataset["folderName"] = name;
      button.ariaLabel = fill(lang("[[Create folder {name} =fnvmak]]"), { name });
      group.append(button);
    }
    this.#scroll.append(group);
  }

  /** The list is hidden with its field, and shown again while the user is typing in it. */
  #mayBeSeen(): boolean {
    const input = this.#input;
    if (!input.isConnected || !this.#row.contains(input)) return true;
    const { clientHeight, clientWidth } = document.documentElement;
    const viewport = { left: 0, top: 0, right: clientWidth, bottom: clientHeight };
    const share = visibleFraction(input.getBoundingClientRect(), this.#row.getBoundingClientRect(), viewport);
    const hides = shouldHideForVisibility(share, this.#isOutOfSight);
    if (hides === this.#isOutOfSight) return !hides;
    if (!hides && focusedElement() !== input) return false;
    this.#isOutOfSight = hides;
    input.ariaExpanded = String(!hides);
    if (hides) this.frame.hidePopover();
    else {
      this.frame.style.visibility = "hidden";
      showOnTop(this.frame);
    }
    return !hides;
  }
}
