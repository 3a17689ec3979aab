/**
 * Lets the user choose a position for selected items. A preview follows the pointer, and a marker in the lists shows
 * the position; with the keyboard, the focus determines it. Ends with a click in the lists, with Enter, or when the
 * window is left.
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
  ignoreRelease,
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
/** The class of the items' rows */
const DRAGGED = "multiSelectDragging";

export interface PlacementOptions {
  ids: readonly number[];
  copies: boolean;
  /** The items are dragged from the list of selected items. Dropping them there changes nothing. */
  isFromPanel: boolean;
  /** Called when the user releases the pointer over the page. */
  onDrop(release: MouseEvent): void;
  /** Called when the items should stay where they are. */
  onStop(): void;
}

export interface FoundPlace {
  destination: Destination;
  /** Plays the animation of the folder that receives the items. */
  onPlaced?: (() => unknown) | undefined;
}

export class Placement {
  readonly ids: readonly number[];
  readonly copies: boolean;
  /** Describes the action and the number of items. */
  readonly words: string;
  readonly #held: ReadonlySet<number>;
  readonly #options: PlacementOptions;
  readonly #ghost: HTMLElement;
  readonly #motion: DragPreviewMotion;
  readonly #place: PlaceMarker;
  readonly #scroll = new EdgeScroll();
  /** The rows of the items */
  readonly #rows: readonly HTMLElement[];
  readonly #ended = new AbortController();
  /** The mouse button is down, or was just released in the lists. */
  #isPressed: boolean;
  /** The last position of the pointer, to ignore events caused by a page that scrolls below it */
  #pointer: { x: number; y: number } | undefined;

  constructor(start: Event, options: PlacementOptions) {
    const { copies, ids } = options;
    this.#options = options;
    this.#isPressed = start.type === "dragstart";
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

  /** The position that the marker shows; undefined outside the lists and where nothing can be placed */
  find(release?: MouseEvent): FoundPlace | undefined {
    if (this.#place.isDropRefused) return undefined;
    const moved: ReadonlySet<number> = this.copies ? new Set() : this.#held;
    const swell = playFolderSwell(this.#place.folder, release);
    return {
      destination: destinationFor(this.#place.target, moved),
      // Only when the lists have been laid out, to avoid a second layout
      onPlaced: swell && (() => requestAnimationFrame(() => setTimeout(swell))),
    };
  }

  /** Moves the place to the element with the keyboard focus. Returns false if items can't be placed there. */
  follow(element: Element): boolean {
    const panel = element.closest<HTMLElement>(`${LISTS} > .menuList:not(.bookmark)`);
    if (!panel || !element.matches(".menuItem, .new")) return false;
    this.#ghost.classList.add("hidden");
    const row = element as HTMLElement;
    const isFolder = row.matches(".menuItem:not(.url, .meta-item, .feed-item)") && !(!this.copies && this.#holds(row));
    this.#place.show(panel, row, isFolder ? "inside" : "before");
    return true;
  }

  /** Removes all elements from the page. The preview flies to the marker. */
  end(): void {
    if (this.#ended.signal.aborted) return;
    const place = document.hasFocus() && !this.#ghost.matches(".hidden") ? this.#place.rect : null;
    this.#ended.abort();
    if (this.#isPressed) ignoreRelease();
    this.#scroll.stop();
    // Must come before all other changes, because it reads the positions of the rows.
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
    // A click in the lists only chooses the position. It opens no row and starts no drag.
    window.addEventListener("mousedown", (event) => isInLists(event) && swallow(event), { signal, capture: true });
    window.addEventListener("focusin", ({ target }) => target instanceof Element && this.follow(target), { signal });
    window.addEventListener("blur", ({ target }) => target === window && stop(), { signal });
    document.addEventListener("visibilitychange", () => document.hidden && stop(), { signal });
    // Escape hides the overlay without reaching the page.
    const unfollow = onDesktopOverlayHiding(stop);
    // The bridge refuses a call with an event as argument.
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
    this.#isPressed ||= isInLists(event);
    this.#options.onDrop(event);
  }

  /** Focuses the lists. From there, the arrow keys reach every position. */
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

/** A sheet for each item, three at most */
function makeGhost(words: string, count: number): HTMLElement {
  const ghost = makeElement("div", "multiSelectGhost");
  ghost.ariaHidden = "true";
  for (const name of ["third", "second"].slice(Math.max(0, 3 - count))) {
    ghost.append(makeElement("div", `${name} floating`));
  }
  ghost.append(makeElement("div", "withText floating", words));
  return ghost;
}
