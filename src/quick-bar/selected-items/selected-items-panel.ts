/**
 * The list of selected items above their menu. Items can be marked there, to deselect them, delete them, or drag them
 * into the lists.
 */
import { FOLDER, LINK, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { topmostModal } from "../../core/focus/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { attachInlineScrollbar, visibleViewportRect } from "../../core/scroll/index.ts";
import { commandLetter } from "../../core/shortcuts/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fill, makeElement, makeGlyph } from "../../core/ui/index.ts";
import { processIcon, showInFolder, titleOf } from "../../lists/index.ts";

const HEIGHT = 320;
/** The minimum space above the panel, in pixels */
const MARGIN = 20;
/** The duration of the closing animation, in milliseconds */
const FADE_TIME = 250;
/** How many rows are created at first, enough to fill the panel, and in each following frame */
const FIRST = 12;
const SLICE = 40;

const TARGET = "M12 5a7 7 0 1 0 0 14 7 7 0 1 0 0-14M12 2v3M12 19v3M2 12h3M19 12h3";
const CROSS = "M18 6 6 18M6 6l12 12";

/** The menu that the panel belongs to */
interface Owner {
  readonly selection: ReadonlyMap<number, StackRecord>;
  readonly actionSelectionIds: readonly number[] | null;
  readonly isClosed: boolean;
  selectionFor(ids?: Iterable<number>): Map<number, StackRecord>;
  deselect(ids: Iterable<number>): void;
  delete(ids: Iterable<number>, onClose?: () => void): void;
  start_move(event: Event, copies: boolean, ids: Iterable<number>, isFromPanel: boolean): void;
  handlePlacementKey(event: KeyboardEvent): boolean;
}

export class SelectedItemsPanel {
  isOpen = false;
  readonly #owner: Owner;
  readonly #container: HTMLElement;
  readonly #count: HTMLButtonElement;
  /** The marked items, remembered while the panel is closed */
  readonly #chosen = new Set<number>();
  /** The rows by item, in displayed order */
  readonly #rows = new Map<number, HTMLElement>();
  #panel: HTMLElement | undefined;
  #pattern: HTMLElement | undefined;
  #list!: HTMLElement;
  #status!: HTMLElement;
  #disposing: ReturnType<typeof setTimeout> | undefined;
  #isWaiting = false;
  #building = 0;
  /** Aborted when the panel's elements are removed */
  #shown = new AbortController();

  constructor(owner: Owner, container: HTMLElement, count: HTMLButtonElement) {
    this.#owner = owner;
    this.#container = container;
    this.#count = count;
  }

  open(): void {
    if (this.#owner.isClosed) return;
    clearTimeout(this.#disposing);
    const known = this.#panel;
    const panel = known ?? this.#build();
    this.isOpen = true;
    this.#count.ariaExpanded = "true";
    panel.inert = false;
    try {
      this.refresh();
      this.#resize();
      // Makes the transition start from the initial style.
      panel.getBoundingClientRect();
      panel.classList.add("open");
      if (!known)
        q(this.#rows.values().next().value?.querySelector("button") ?? panel).smartFocus({ preventScroll: true });
    } catch (error) {
      this.close(false, true);
      throw error;
    }
  }

  close(focusBack = true, immediate = false): void {
    const panel = this.#panel;
    if (!panel) return;
    clearTimeout(this.#disposing);
    this.isOpen = false;
    panel.inert = true;
    panel.classList.remove("open");
    this.#count.ariaExpanded = "false";
    const next = this.#count.isConnected ? this.#count : document.querySelector<HTMLElement>("#searchAll");
    if (focusBack && next) q(next).smartFocus();
    if (immediate) this.#dispose();
    else this.#disposing = setTimeout(() => this.#dispose(), FADE_TIME);
  }

  destroy(): void {
    this.close(false, true);
  }

  /** Updates the panel once per frame, because a thousand items may be deselected one by one. */
  refreshSoon(): void {
    if (this.#isWaiting || !this.#panel) return;
    this.#isWaiting = true;
    const refresh = () => {
      this.#isWaiting = false;
      this.refresh();
    };
    // After the frame itself, in which the lists are laid out
    requestAnimationFrame(() => setTimeout(refresh));
  }

  /** Updates rows, marks and counts for the current selection. */
  refresh(): void {
    const { selection } = this.#owner;
    for (const id of this.#chosen) if (!selection.has(id)) this.#chosen.delete(id);
    const panel = this.#panel;
    if (!panel) return;
    const active = document.activeElement;
    const place = [...this.#rows.values()].findIndex((row) => row.contains(active));
    for (const [id, row] of this.#rows) {
      if (selection.has(id)) continue;
      row.remove();
      this.#rows.delete(id);
    }
    for (const [id, row] of this.#rows) this.#show(row, id);
    this.#buildRows(FIRST);
    const text = "[[{chosen} of {count} marked =qspst1]]";
    this.#status.textContent = fill(lang(text), { chosen: this.#chosen.size, count: selection.size });
    if (place >= 0 && !active?.isConnected) {
      const rows = [...this.#rows.values()];
      const next = rows[Math.min(place, rows.length - 1)]?.querySelector<HTMLElement>(".selectedItemsEntry");
      q(next ?? panel).smartFocus({ preventScroll: true });
    }
  }

  /** The marked items that are still selected, sorted by id */
  ids(): number[] {
    return [...this.#owner.selectionFor(this.#chosen).keys()];
  }

  /** Marks all items or none. */
  chooseAll(all: boolean): void {
    this.#chosen.clear();
    if (all) for (const id of this.#owner.selection.keys()) this.#chosen.add(id);
    this.refresh();
  }

  /** Marks or unmarks an item. */
  toggleChosen(id: number, on = !this.#chosen.has(id)): void {
    if (!this.#owner.selection.has(id)) return;
    if (on) this.#chosen.add(id);
    else this.#chosen.delete(id);
    this.refresh();
  }

  /** Handles all keys while the focus is in the panel. */
  handleKey(event: KeyboardEvent): boolean {
    const { altKey, ctrlKey, key, metaKey, repeat, shiftKey } = event;
    const target = event.target as HTMLElement;
    if (!this.isOpen || !this.#panel?.contains(target) || topmostModal()) return false;
    const isCommand = (ctrlKey || metaKey) && !altKey;
    const take = (action: () => unknown) => {
      event.preventDefault();
      if (!repeat) action();
      return true;
    };
    if (isCommand && commandLetter(event) === "a") return take(() => this.chooseAll(!shiftKey));
    if (isCommand && key === "Backspace") return take(() => this.#deleteChosen(target));
    if ((key === "Delete" || key === "Backspace") && !isCommand && !altKey) {
      return take(() => this.#owner.deselect(this.ids()));
    }
    if (key === "Escape") {
      return this.#owner.actionSelectionIds ? this.#owner.handlePlacementKey(event) : take(() => this.close());
    }
    if (repeat && (key === "Enter" || key === " ")) event.preventDefault();
    this.#navigate(event, target);
    return true;
  }

  #build(): HTMLElement {
    const panel = makeElement("section", "selectedItemsPanel floating");
    panel.id = "selectedItemsPanel";
    panel.ariaLabel = lang("[[Selected items =qspnam]]");
    panel.tabIndex = -1;
    this.#status = makeElement("p", "selectedItemsStatus");
    this.#status.role = "status";
    const body = makeElement("div", "selectedItemsBody");
    this.#list = makeElement("div", "selectedItemsList");
    this.#list.role = "list";
    body.append(this.#list);
    panel.append(this.#status, body);
    this.#container.append(panel);
    this.#panel = panel;

    this.#shown = new AbortController();
    const { signal } = this.#shown;
    panel.addEventListener("click", (event) => this.#click(event), { signal });
    panel.addEventListener("dragstart", (event) => this.#startDrag(event), { signal });
    signal.addEventListener("abort", attachInlineScrollbar(this.#list, "y"));
    const resize = () => this.#resize();
    const observer = new ResizeObserver(resize);
    observer.observe(this.#container);
    signal.addEventListener("abort", () => observer.disconnect());
    window.addEventListener("resize", resize, { signal });
    for (const type of ["resize", "scroll"]) window.visualViewport?.addEventListener(type, resize, { signal });
    return panel;
  }

  /** Extends the panel upwards from the menu, as far as there is room. */
  #resize(): void {
    if (!this.#panel) return;
    const room = this.#container.getBoundingClientRect().top - visibleViewportRect().top - MARGIN;
    this.#panel.style.maxHeight = `${Math.max(0, Math.min(HEIGHT, room))}px`;
  }

  #dispose(): void {
    this.#shown.abort();
    cancelAnimationFrame(this.#building);
    this.#building = 0;
    this.#panel?.remove();
    this.#panel = undefined;
    this.#rows.clear();
  }

  /** Creates missing rows, at most `most` at a time. The rest follow in the next frames. */
  #buildRows(most: number): void {
    const missing = [...this.#owner.selectionFor().keys()].filter((id) => !this.#rows.has(id));
    const rows = missing.slice(0, most).map((id) => {
      const row = this.#makeRow(id);
      this.#rows.set(id, row);
      return row;
    });
    this.#list.append(...rows);
    if (missing.length <= most || this.#building) return;
    this.#building = requestAnimationFrame(() => {
      this.#building = 0;
      this.#buildRows(SLICE);
    });
  }

  #makeRow(id: number): HTMLElement {
    // Cloning is faster than creating every element.
    this.#pattern ??= makePattern();
    const row = this.#pattern.cloneNode(true) as HTMLElement;
    row.dataset["id"] = String(id);
    this.#show(row, id);
    return row;
  }

  #show(row: HTMLElement, id: number): void {
    const record = this.#owner.selection.get(id)!;
    const [entry] = row.children as unknown as [HTMLElement];
    const [icon, title] = entry.children as unknown as [HTMLElement, HTMLElement];
    const text = titleOf(record);
    if (title.textContent !== text) title.textContent = text;
    const isChosen = this.#chosen.has(id);
    if (entry.ariaPressed !== String(isChosen)) entry.ariaPressed = String(isChosen);
    row.classList.toggle("chosen", isChosen);
    const isFolder = record.is_url === FOLDER;
    icon.classList.toggle("folder", isFolder);
    if (isFolder) row.dataset["folderId"] = String(id);
    icon.classList.toggle("document", !isFolder && record.is_url !== LINK);
    const address = record.icon ?? "";
    if (record.is_url !== LINK || icon.dataset["icon"] === address) return;
    icon.dataset["icon"] = address;
    processIcon(address, icon, record).catch((error: unknown) => console.warn("An icon can't be shown.", error));
  }

  #click(event: MouseEvent): void {
    event.stopPropagation();
    const button = (event.target as Element).closest("button");
    const id = Number(button?.closest<HTMLElement>(".selectedItemsRow")?.dataset["id"]);
    if (!button || !id) return;
    if (button.matches(".selectedItemsEntry")) this.toggleChosen(id);
    else if (button.querySelector(".selectedItemsControlIcon-jump")) void this.#jumpTo(id);
    // The second click of a double click would deselect the next item.
    else if (event.detail !== 2) this.#owner.deselect([id]);
  }

  #navigate(event: KeyboardEvent, target: HTMLElement): void {
    const { key } = event;
    const row = target.closest<HTMLElement>(".selectedItemsRow");
    if (!row || !["ArrowUp", "ArrowDown", "Home", "End"].includes(key)) return;
    event.preventDefault();
    // These keys move to the last row, which may not have been created yet.
    if (key === "End" || key === "ArrowUp") this.#buildRows(Number.POSITIVE_INFINITY);
    const rows = [...this.#rows.values()];
    const place = rows.indexOf(row) + (key === "ArrowDown" ? 1 : -1);
    const next = key === "Home" ? rows[0] : key === "End" ? rows.at(-1) : rows.at(place % rows.length);
    const column = [...row.querySelectorAll("button")].indexOf(target as HTMLButtonElement);
    const button = next?.querySelectorAll("button")[Math.max(0, column)];
    if (!button) return;
    q(button).smartFocus({ preventScroll: true });
    next!.scrollIntoView({ block: "nearest" });
  }

  #deleteChosen(element: HTMLElement): void {
    const ids = this.ids();
    if (ids.length) this.#owner.delete(ids, () => element.isConnected && q(element).smartFocus());
  }

  async #jumpTo(id: number): Promise<void> {
    const record = this.#owner.selection.get(id);
    if (!record) return;
    try {
      await showInFolder(record);
    } catch (error) {
      console.error("A selected item can't be shown in its folder.", error);
      showHardMessage(lang("[[This item could not be shown in its folder. =qspjmf]]"));
    }
  }

  /** Drags a marked item together with all other marked ones, or an unmarked item alone. */
  #startDrag(event: DragEvent): void {
    event.preventDefault();
    event.stopPropagation();
    const id = Number((event.target as Element).closest<HTMLElement>(".selectedItemsRow")?.dataset["id"]);
    if (!id || topmostModal()) return;
    this.#owner.start_move(event, false, this.#chosen.has(id) ? this.ids() : [id], true);
  }
}

/** An empty row to clone */
function makePattern(): HTMLElement {
  const row = makeElement("div", "selectedItemsRow");
  row.role = "listitem";
  const entry = makeElement("button", "selectedItemsEntry captureFocus");
  entry.type = "button";
  entry.draggable = true;
  const icon = makeElement("span", "icon");
  icon.ariaHidden = "true";
  const title = makeElement("span", "selectedItemsTitle");
  title.translate = false;
  entry.append(icon, title);
  const controls = makeElement("div", "selectedItemsControls");
  controls.append(
    makeControl(lang("[[Open location =qspjmp]]"), "jump", TARGET),
    makeControl(lang("[[Remove from selection =qspout]]"), "deselect", CROSS),
  );
  row.append(entry, controls);
  return row;
}

/** Creates a button for a single item of the list. */
function makeControl(label: string, kind: "jump" | "deselect", lines: string): HTMLButtonElement {
  const button = makeElement("button", "iconButton small basic-tooltip captureFocus");
  button.type = "button";
  button.dataset["title"] = button.ariaLabel = label;
  const icon = makeElement("span", `selectedItemsControlIcon selectedItemsControlIcon-${kind}`);
  icon.ariaHidden = "true";
  icon.append(makeGlyph(lines));
  button.append(icon);
  return button;
}
