/**
 * Looks for a place for chosen items: what is held follows the pointer, a marker shows in the lists where they would go, and with
 * the keyboard they go where the focus is. It ends with a press in the lists, with Enter, or when the window is left.
 */

import { isMotionTurnedOff } from "../../core/preferences/index.ts";
import { q } from "../../core/q/index.ts";
import { currentLanguage, lang } from "../../core/texts/index.ts";
import { fill, makeElement } from "../../core/ui/index.ts";
import { onDesktopOverlayHiding } from "../../desktop/index.ts";
import {
  DragPreviewMotion,
  destinationFor,
  EdgeScroll,
  folderPanels,
  markRows,
  newItemSlot,
  PlaceMarker,
  playFolderSwell,
  rowIn,
  rowsIn,
  scrollRowIntoView,
} from "../../lists/index.ts";
import type { Destination } from "../../server/sync/index.ts";

const LISTS = "#menuStack";
const MENU = "#multiSelectWidget";
/** On the rows of the items. */
const DRAGGED = "multiSelectDragging";

export interface PlacementOptions {
  ids: readonly number[];
  copies: boolean;
  /** They are dragged from the list of the chosen items: let go there, they stay where they are. */
  isFromPanel: boolean;
  /** Somebody has let go over the page. */
  onDrop(release: MouseEvent): void;
  /** They stay where they are. */
  onStop(): void;
}

export interface FoundPlace {
  destination: Destination;
  /** Plays that the folder has taken them. */
  onPlaced?: (() => unknown) | undefined;
}

export class Placement {
  readonly ids: readonly number[];
  readonly copies: boolean;
  /** What happens to how many items. */
  readonly words: string;
  readonly #held: ReadonlySet<number>;
  readonly #options: PlacementOptions;
  readonly #ghost: HTMLElement;
  readonly #motion: DragPreviewMotion;
  readonly #place: PlaceMarker;
  readonly #scroll = new EdgeScroll();
  /** Those of the items. */
  readonly #rows: readonly HTMLElement[];
  readonly #ended = new AbortController();
  /** Where the pointer was last: a page that moves below it isn't meant. */
  #pointer: { x: number; y: number } | undefined;

  constructor(start: Event, options: PlacementOptions) {
    const { copies, ids } = options;
    this.#options = options;
    this.ids = ids;
    this.copies = copies;
    this.#held = new Set(ids);
    const text = lang(copies ? "[[Copying {count} =qscop1]]" : "[[Moving {count} =qsmov1]]");
    this.words = fill(text, { count: ids.length.toLocaleString(currentLanguage()) });
    this.#rows = folderPanels()
      .flatMap(rowsIn)
      .filter((row) => this.#holds(row));
    markRows(this.#rows, DRAGGED, () => true);

    const marker = makeElement("div", "", this.words);
    marker.id = "multi_hover_marker";
    marker.ariaHidden = "true";
    this.#place = new PlaceMarker(marker, { isHeld: (row) => !copies && this.#holds(row) });
    this.#ghost = makeGhost(this.words, ids.length);
    document.body.append(this.#ghost);
    document.body.classList.add("placingSelection");
    const origin = start.target instanceof Element ? start.target.closest(".menuItem, .selectedItemsRow") : null;
    const source = (origin ?? document.querySelector(".multiSelectDragging") ?? this.#ghost).getBoundingClientRect();
    this.#motion = new DragPreviewMotion(this.#ghost, source, isMotionTurnedOff);
    this.#listen();
    const isByPointer = start instanceof MouseEvent && (start.detail > 0 || start.type === "dragstart");
    if (isByPointer) this.#motion.move(start.clientX, start.clientY);
    else this.#beginInLists();
  }

  /** The place that the marker shows; nothing outside of the lists and where nothing may lie. */
  find(release?: MouseEvent): FoundPlace | undefined {
    if (this.#place.isNowhere) return undefined;
    const moved: ReadonlySet<number> = this.copies ? new Set() : this.#held;
    const swell = playFolderSwell(this.#place.folder, release);
    return {
      destination: destinationFor(this.#place.target, moved),
      // Once the lists are laid out: before, it would have that done twice.
      onPlaced: swell && (() => requestAnimationFrame(() => setTimeout(swell))),
    };
  }

  /** Goes where the keyboard's focus is. Answers whether items can go there. */
  follow(element: Element): boolean {
    const panel = element.closest<HTMLElement>(`${LISTS} > .menuList:not(.bookmark)`);
    if (!panel || !element.matches(".menuItem, .new")) return false;
    this.#ghost.classList.add("hidden");
    const row = element as HTMLElement;
    const isFolder = row.matches(".menuItem:not(.url, .meta-item, .feed-item)") && !(!this.copies && this.#holds(row));
    this.#place.show(panel, row, isFolder ? "inside" : "before");
    return true;
  }

  /** Leaves nothing in the page; what was held flies to the marker. */
  end(): void {
    if (this.#ended.signal.aborted) return;
    const place = document.hasFocus() && !this.#ghost.matches(".hidden") ? this.#place.rect : null;
    this.#ended.abort();
    this.#scroll.stop();
    // As long as nothing else has changed: it looks where rows are.
    markRows(this.#rows, DRAGGED, () => false);
    this.#motion.finish(place, () => this.#ghost.remove());
    this.#place.clearFolder();
    this.#place.element.remove();
    document.body.classList.remove("placingSelection");
  }

  #holds(row: Element): boolean {
    return this.#held.has(Number(row.getAttribute("stack_id")));
  }

  #listen(): void {
    const { signal } = this.#ended;
    const stop = () => this.#options.onStop();
    window.addEventListener("mousemove", (event) => this.#move(event), { signal });
    window.addEventListener("mouseup", (event) => this.#release(event), { signal, capture: true });
    // A press in the lists says where the items go, and nothing else: it opens no row, and drags none.
    window.addEventListener("mousedown", (event) => isInLists(event) && swallow(event), { signal, capture: true });
    window.addEventListener("focusin", ({ target }) => target instanceof Element && this.follow(target), { signal });
    window.addEventListener("blur", ({ target }) => target === window && stop(), { signal });
    document.addEventListener("visibilitychange", () => document.hidden && stop(), { signal });
    // Escape hides the overlay, and the page never hears of that key.
    const unfollow = onDesktopOverlayHiding(stop);
    // The bridge takes no event.
    signal.addEventListener("abort", () => unfollow());
  }

  #move(event: MouseEvent): void {
    const { buttons, clientX: x, clientY: y } = event;
    if (this.#pointer?.x === x && this.#pointer.y === y) return;
    this.#pointer = { x, y };
    this.#ghost.classList.remove("hidden");
    this.#motion.move(x, y);
    if (buttons & 1) this.#scroll.follow(x, y);
    if (event.target instanceof Element && event.target.closest(MENU)) this.#place.leave();
    else this.#place.seek(x, y);
  }

  #release(event: MouseEvent): void {
    if (event.button) return;
    if (event.target instanceof Element && event.target.closest(MENU)) {
      if (this.#options.isFromPanel) this.#options.onStop();
      return;
    }
    if (isInLists(event)) swallowClick();
    this.#options.onDrop(event);
  }

  /** From there the arrow keys lead everywhere. */
  #beginInLists(): void {
    this.#ghost.classList.add("hidden");
    const panel = [...document.querySelectorAll<HTMLElement>(`${LISTS} > .menuList:not(.bookmark)`)].at(-1);
    const slot = panel && newItemSlot(panel);
    const row = panel && (rowIn(panel, this.ids[0]!) ?? panel.querySelector<HTMLElement>(".menuItem"));
    const first = slot instanceof HTMLInputElement && !slot.inert ? slot : row;
    if (!first) return;
    q(first).smartFocus({ keyboard: true, preventScroll: true });
    scrollRowIntoView(first);
  }
}

function isInLists({ target }: Event): boolean {
  return target instanceof Element && target.closest(LISTS) !== null;
}

function swallow(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** The click that follows a release has nothing to do with the row under it. */
function swallowClick(): void {
  window.addEventListener("click", swallow, { capture: true, once: true });
  setTimeout(() => window.removeEventListener("click", swallow, { capture: true }));
}

/** A sheet for each item, three at most. */
function makeGhost(words: string, count: number): HTMLElement {
  const ghost = makeElement("div", "multiSelectGhost");
  ghost.ariaHidden = "true";
  for (const name of ["third", "second"].slice(Math.max(0, 3 - count))) {
    ghost.append(makeElement("div", `${name} floating`));
  }
  ghost.append(makeElement("div", "withText floating", words));
  return ghost;
}
