/**
 * Animates rows to their new places when a list changes, no matter who changed it. It measures just before each frame
 * is drawn, when measuring costs nothing, and only rows in or near the window. During a drag, `ListGapMotion` takes
 * over until the row is dropped.
 */
import { isMotionTurnedOff } from "../../../core/preferences/index.ts";
import { isPublicPage } from "../../../server/state/index.ts";
import { folderPanels, listOf } from "../../panels/panels.ts";
import { rowsInView } from "../../panels/rows-in-view.ts";
import type { PanelStrip } from "../../strip/index.ts";
import { originOf, type Place, shiftOf, visiblePlaceIn } from "./geometry.ts";
import { ListGapMotion } from "./list-gap-motion.ts";

/** Placeholders for what is being dragged: a row of the lists, or several selected ones. */
const MARKERS: readonly string[] = ["hover_marker", "multi_hover_marker"];
const MARKER = MARKERS.map((id) => `#menuStack .listPH > #${id}`).join();
/** These elements follow the last row, and move with it. */
const LAST = ".new, .creationMenuButton";
const GLIDING = `.menuItem, ${LAST}, ${MARKERS.map((id) => `#${id}`).join()}`;
/** Rows that other code animates, or that are hidden. */
const NOT_ANIMATED = ".hidden, [hidden], .editMode, .deleting";
/** How many rows above and below the window are included, because a change may bring them into view. */
const AHEAD = 30;
/** In milliseconds */
const DURATION = 500;
/** In milliseconds. After this long without scrolling, the rows are measured again. */
const SCROLL_PAUSE = 150;
/** In pixels. Smaller differences are ignored. */
const LEAST = 0.5;

const NOWHERE: Place = { left: 0, top: 0 };

interface Position extends Place {
  readonly list: HTMLElement;
  /** Position of the list in the window, and its scale. */
  readonly origin: number;
  readonly scale: number;
  /** How far an animated row currently is from its place. */
  readonly shift: Place;
  readonly width: number;
  readonly height: number;
  /** The size can't be compared, because it was measured on the drag's placeholder. */
  readonly isFromMarker?: boolean;
}

interface Glide {
  readonly animation: Animation;
  /** Animates the end of the sheet together with the element behind the last row. */
  readonly edge: Animation | undefined;
  /** The distance from its end at which the animation started. */
  readonly way: Place;
  readonly end: Place;
  /** A row that is sent back here returns the way it came. */
  readonly origin: Place;
  /** The fraction of the full duration that it takes. */
  readonly share: number;
}

export class RowFlipAnimator {
  /** Set while a row is being dragged */
  drag: ListGapMotion | undefined;
  readonly #strip: PanelStrip;
  /** Where the rows were last drawn. */
  #positions = new Map<HTMLElement, Position>();
  readonly #glides = new Map<HTMLElement, Glide>();
  /** Lists whose scroll anchoring is switched off at the moment, with its original value. */
  readonly #heldLists = new Map<HTMLElement, string>();
  readonly #changes = new MutationObserver((records) => this.#handleChanges(records));
  /** Runs before the next frame when a list has changed its size, or is observed again. */
  readonly #beforePicture = new ResizeObserver((entries) => {
    // While a list is being built, it grows with each frame, but none of its rows move.
    const isBuilding = entries.every(({ target }) => !target.closest(".fully-loaded"));
    if (isBuilding && !this.#isDue) this.#waitForRest();
    else this.#refresh();
  });
  /** Another measurement was requested. */
  #isDue = false;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** Rows have changed their places since the last frame. */
  #hasChanges = false;
  /** Since the rows were last measured, the user has scrolled the lists or ended a drag. They stay as they are now. */
  #keepsScroll = false;
  readonly #ended = new AbortController();

  constructor(strip: PanelStrip) {
    this.#strip = strip;
    const { signal } = this.#ended;
    this.#changes.observe(strip, {
      attributeFilter: ["class"],
      attributeOldValue: true,
      childList: true,
      subtree: true,
    });
    window.addEventListener("dovenix-motion-change", () => this.#schedule(), { signal });
    const noteScrolling = () => {
      this.#keepsScroll = true;
      this.#waitForRest();
    };
    window.addEventListener("dovenix-viewport-scroll", noteScrolling, { signal });
    this.#schedule();
  }

  /**
   * Hands a row over to the drag's placeholder, which starts a drag: call it before the row is hidden. Handing the
   * placeholder over to the row ends the drag, and the row flies from there to its place: call it before either is
   * moved.
   */
  handoff(from: HTMLElement, to: HTMLElement): void {
    if (MARKERS.includes(to.id)) {
      this.drag?.destroy();
      this.#releaseLists(true);
      const isInList = from.parentElement?.matches(".listPH");
      this.drag = isInList ? new ListGapMotion(this.#strip, from, to, isMotionTurnedOff) : undefined;
      this.#stop(from);
    } else if (this.drag?.marker === from) {
      this.#positions = this.#measure(true);
      this.#keepsScroll = true;
      const place = this.#positions.get(from);
      for (const row of [...this.#glides.keys()]) this.#stop(row);
      this.drag.destroy();
      this.drag = undefined;
      if (place) this.#positions.set(to, { ...place, isFromMarker: true });
    }
  }

  /** Ends all animations. */
  destroy(): void {
    this.#ended.abort();
    clearTimeout(this.#timer);
    this.drag?.destroy();
    this.drag = undefined;
    this.#changes.disconnect();
    this.#beforePicture.disconnect();
    for (const row of [...this.#glides.keys()]) this.#stop(row);
    this.#releaseLists(true);
  }

  #waitForRest(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.#schedule(), SCROLL_PAUSE);
  }

  #schedule(): void {
    this.#isDue = true;
    this.#beforePicture.disconnect();
    for (const panel of folderPanels()) this.#beforePicture.observe(listOf(panel));
  }

  #handleChanges(records: readonly MutationRecord[]): void {
    const moving = records.filter((record) => movesRows(record, this.drag?.marker));
    if (!moving.length) return;
    if (!this.drag && !document.hidden) {
      this.#hasChanges = true;
      // Otherwise the browser would scroll to keep the rows in place, and the animation wouldn't be visible.
      for (const { target } of moving) this.#holdList((target as HTMLElement).closest<HTMLElement>(".listPH"));
    }
    this.#schedule();
  }

  #refresh(): void {
    this.#isDue = false;
    const hasChanges = this.#hasChanges;
    const animates = hasChanges && !isMotionTurnedOff() && !isPublicPage();
    this.#hasChanges = false;
    if (!this.drag) {
      // The drag started outside the lists.
      const marker = document.querySelector<HTMLElement>(MARKER);
      if (marker) {
        this.#releaseLists(true);
        this.drag = new ListGapMotion(this.#strip, marker, marker, isMotionTurnedOff);
      }
    }
    if (this.drag?.marker.isConnected) {
      this.drag.update();
      return;
    }
    this.drag?.destroy();
    this.drag = undefined;

    let places = this.#measure();
    for (const row of [...this.#glides.keys()]) if (!places.has(row) || isMotionTurnedOff()) this.#stop(row);
    // Only sticky lists can each be scrolled to follow their rows.
    const panels = folderPanels().slice(this.#strip.places.isOn ? 0 : -1);
    const still = panels
      .filter((panel) => hasChanges && !this.#keepsScroll && this.#keepReading(panel, places))
      .map(listOf);
    if (still.length) places = this.#measure();
    for (const [row, place] of places) this.#moveRow(row, place, animates && !still.includes(place.list));
    this.#positions = places;
    this.#keepsScroll = false;
    this.#releaseLists();
  }

  /**
   * When others add or delete items above what the user is reading, scrolls the list along, so that no row moves under
   * the pointer. Browsers do this by themselves, but not in sticky lists. Returns whether the list was scrolled.
   */
  #keepReading(panel: HTMLElement, places: ReadonlyMap<HTMLElement, Position>): boolean {
    const { places: panelPlaces } = this.#strip;
    const scroller = this.#strip.verticalScrollElementFor(panel);
    // At the top of a list, new rows should be visible.
    if (!scroller || !panelPlaces.topOf(panel)) return false;
    const list = listOf(panel);
    const view = scroller.getBoundingClientRect();
    const seenAt = ({ origin, scale, top }: Position) => origin + top * scale;
    let way = 0;
    for (const [row, before] of this.#positions) {
      const top = seenAt(before);
      if (before.list !== list || top + before.height * before.scale <= view.top || top >= view.bottom) continue;
      const place = places.get(row);
      if (!place || !isComparable(before, place)) return false;
      const moved = (place.top - before.top) * place.scale;
      // Either something has changed in view and should be seen, or the page has scrolled already.
      const isAlike = Math.abs(moved - (way || moved)) < LEAST && Math.abs(seenAt(place) - top - moved) < LEAST;
      if (Math.abs(moved) < LEAST || !isAlike) return false;
      way = moved;
    }
    if (way) panelPlaces.scroll(panel, () => way);
    return way !== 0;
  }

  /** Animates a row from where it is drawn to its place, unless it is already on its way. */
  #moveRow(row: HTMLElement, place: Position, animates: boolean): void {
    const before = this.#positions.get(row);
    const isSameRow = before !== undefined && isComparable(before, place);
    const way = isSameRow ? minus(before, place) : NOWHERE;
    if (isSameRow && isNothing(way)) return;
    const running = this.#glides.get(row);
    const shift = place.shift;
    this.#stop(row);
    const start = { left: way.left + shift.left, top: way.top + shift.top };
    if (!animates || !isSameRow || isNothing(start) || isOutOfSight(place, start.top)) return;
    // Moving the last row would change the height of the list, and so its scroll position.
    const isCut = start.top < 0 && this.#strip.places.topOf(row) > 0;
    if (row.matches(LAST) && (isCut || isAbove(place, start.top))) return;

    let origin: Place = { left: place.left + start.left, top: place.top + start.top };
    let share = 1;
    if (running && isNothing(minus(running.origin, place))) {
      // It turns back, and takes as long as it has taken so far.
      const side = Math.abs(running.way.top) >= Math.abs(running.way.left) ? "top" : "left";
      const progress = 1 - shift[side] / running.way[side];
      share = Math.min(1, Math.abs(progress * running.share + 1 - running.share));
      origin = running.end;
    }
    this.#holdList(place.list);
    const options: KeyframeAnimationOptions = { duration: DURATION * share, easing: "ease" };
    const animation = row.animate({ transform: [`translate(${start.left}px, ${start.top}px)`, "none"] }, options);
    const edge = row.matches(".new")
      ? place.list.animate({ marginBottom: [`${start.top}px`, "0px"] }, options)
      : undefined;
    animation.addEventListener("finish", () => {
      if (this.#glides.get(row)?.animation !== animation) return;
      this.#stop(row);
      this.#releaseLists();
    });
    this.#glides.set(row, { animation, edge, way: start, end: place, origin, share });
    if (row.matches(".selected")) this.#followRow(row, animation);
  }

  /** Tells elements that are attached to an open row that it is moving. */
  #followRow(row: HTMLElement, animation: Animation): void {
    this.#strip.dispatchEvent(new Event("panel-strip-rows-move"));
    if (this.#glides.get(row)?.animation === animation) requestAnimationFrame(() => this.#followRow(row, animation));
  }

  /** The final positions of the rows or, with `seen`, where they are drawn right now. */
  #measure(seen = false): Map<HTMLElement, Position> {
    const positions = new Map<HTMLElement, Position>();
    for (const panel of folderPanels()) {
      const list = listOf(panel);
      const corner = originOf(list);
      const { scale, top: origin } = corner;
      for (const row of rowsInView(panel, AHEAD)) {
        if (!row.matches(GLIDING) || row.matches(NOT_ANIMATED)) continue;
        const { height, width } = row.getBoundingClientRect();
        if (!height) continue;
        const shift = this.#glides.has(row) && !seen ? shiftOf(row) : NOWHERE;
        const place = minus(visiblePlaceIn(corner, row), shift);
        positions.set(row, { ...place, shift, list, origin, scale, width: width / scale, height: height / scale });
      }
    }
    return positions;
  }

  #stop(row: HTMLElement): void {
    const glide = this.#glides.get(row);
    this.#glides.delete(row);
    glide?.animation.cancel();
    glide?.edge?.cancel();
  }

  #holdList(list: HTMLElement | null): void {
    if (!list || this.#heldLists.has(list)) return;
    this.#heldLists.set(list, list.style.getPropertyValue("overflow-anchor"));
    list.style.setProperty("overflow-anchor", "none");
  }

  /** Switches the scroll anchoring of lists on again, except where rows are still moving. */
  #releaseLists(all = false): void {
    const moving = new Set(all ? [] : [...this.#glides.keys()].map((row) => row.parentElement));
    for (const [list, anchoring] of this.#heldLists) {
      if (moving.has(list)) continue;
      list.style.setProperty("overflow-anchor", anchoring);
      this.#heldLists.delete(list);
    }
  }
}

/** Whether a change that isn't part of the drag may move rows. */
function movesRows(record: MutationRecord, marker?: HTMLElement): boolean {
  const { addedNodes, nextSibling, oldValue, removedNodes, target, type } = record;
  const element = target as Element;
  if (element === marker) return false;
  if (type === "childList") {
    if (marker && [...addedNodes, ...removedNodes].every((node) => node === marker)) return false;
    if (!element.matches(".listPH")) return false;
    if ([...addedNodes].some((node) => MARKERS.includes((node as Element).id))) return true;
    // Rows added at the end, while a list is being built, move no others.
    if (!removedNodes.length && (nextSibling as Element | null)?.matches(".new")) return false;
    // Deleted rows have collapsed before they are removed.
    const isLeaving = (node: Node) => (node as Element).matches?.(".deleting");
    return addedNodes.length > 0 || ![...removedNodes].every(isLeaving);
  }
  const isRow = element.matches(".menuItem") || MARKERS.includes(element.id);
  return isRow && / hidden /.test(` ${oldValue} `) !== element.classList.contains("hidden");
}

function isComparable(before: Position, after: Position): boolean {
  if (before.list !== after.list || Math.abs(before.scale - after.scale) >= 0.001) return false;
  const isSameSize = Math.abs(before.width - after.width) < LEAST && Math.abs(before.height - after.height) < LEAST;
  return before.isFromMarker || isSameSize;
}

function minus(one: Place, other: Place): Place {
  return { left: one.left - other.left, top: one.top - other.top };
}

function isNothing({ left, top }: Place): boolean {
  return Math.abs(left) < LEAST && Math.abs(top) < LEAST;
}

/** Whether a row comes from above the window */
function isAbove({ height, origin, scale, top }: Position, from: number): boolean {
  return origin + (top + from + height) * scale < 0;
}

/** Whether a row stays outside the window for the whole animation. */
function isOutOfSight({ height, origin, scale, top }: Position, from: number): boolean {
  const edge = (place: number) => origin + place * scale;
  const bottom = edge(Math.max(top, top + from) + height);
  return bottom < 0 || edge(Math.min(top, top + from)) > window.innerHeight;
}
