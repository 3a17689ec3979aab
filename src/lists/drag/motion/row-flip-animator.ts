/**
 * Lets rows glide to their new places when a list changes, whoever has changed it. It looks just ahead of each picture, when
 * measuring costs nothing, and only at rows that somebody may see. While a row is dragged it leaves the lists to
 * `ListGapMotion`, and takes over again when the row is dropped.
 */
import { isMotionTurnedOff } from "../../../core/preferences/index.ts";
import { isPublicPage } from "../../../server/state/index.ts";
import { folderPanels, listOf } from "../../panels/panels.ts";
import { rowsInView } from "../../panels/rows-in-view.ts";
import type { PanelStrip } from "../../strip/index.ts";
import { originOf, type Place, seenIn, shiftOf } from "./geometry.ts";
import { ListGapMotion } from "./list-gap-motion.ts";

/** Play a row that is dragged: one of the lists, or several that were chosen. */
const MARKERS: readonly string[] = ["hover_marker", "multi_hover_marker"];
const MARKER = MARKERS.map((id) => `#menuStack .listPH > #${id}`).join();
/** What stands behind the rows goes along with them. */
const LAST = ".new, .creationMenuButton";
const GLIDING = `.menuItem, ${LAST}, ${MARKERS.map((id) => `#${id}`).join()}`;
/** Rows that others move, or that nobody sees. */
const LEFT_ALONE = ".hidden, [hidden], .editMode, .deleting";
/** Rows around the visible ones that may come into view with a change. */
const AHEAD = 30;
/** Milliseconds. */
const DURATION = 500;
/** Milliseconds after which nobody scrolls any more: then other rows are looked at. */
const SCROLL_REST = 150;
/** Pixels. Less is no difference. */
const LEAST = 0.5;

const NOWHERE: Place = { left: 0, top: 0 };

interface Position extends Place {
  readonly list: HTMLElement;
  /** Of the list: its place in the window, and how large a pixel of it is there. */
  readonly origin: number;
  readonly scale: number;
  /** How far the row is from there, while it glides. */
  readonly shift: Place;
  readonly width: number;
  readonly height: number;
  /** The row's size says nothing: until now, the marker has played it. */
  readonly isFromMarker?: boolean;
}

interface Glide {
  readonly animation: Animation;
  /** The end of the sheet goes along with what stands behind the last row. */
  readonly edge: Animation | undefined;
  /** How far from its end it has begun. */
  readonly way: Place;
  readonly end: Place;
  /** Whoever is sent there goes back. */
  readonly origin: Place;
  /** Its share of the full duration. */
  readonly share: number;
}

export class RowFlipAnimator {
  /** While a row is dragged. */
  drag: ListGapMotion | undefined;
  readonly #strip: PanelStrip;
  /** Where the rows were when somebody last saw them. */
  #positions = new Map<HTMLElement, Position>();
  readonly #glides = new Map<HTMLElement, Glide>();
  /** Lists that don't scroll along with their rows, and their own anchoring. */
  readonly #heldLists = new Map<HTMLElement, string>();
  readonly #changes = new MutationObserver((records) => this.#takeChanges(records));
  /** Calls back ahead of the next picture when a list has another size, or is observed anew. */
  readonly #beforePicture = new ResizeObserver((entries) => {
    // A list that is being built grows with each picture, and none of its rows moves.
    const isBuilding = entries.every(({ target }) => !target.closest(".fully-loaded"));
    if (isBuilding && !this.#isDue) this.#waitForRest();
    else this.#refresh();
  });
  /** Somebody has asked for a look. */
  #isDue = false;
  #rest: ReturnType<typeof setTimeout> | undefined;
  /** Rows have changed their places since the last picture. */
  #hasChanges = false;
  /** The lists have been scrolled since the rows were looked at. */
  #isScrolled = false;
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
      this.#isScrolled = true;
      this.#waitForRest();
    };
    window.addEventListener("dovenix-viewport-scroll", noteScrolling, { signal });
    this.#schedule();
  }

  /**
   * A drag begins when a row hands over to the marker: call it before the row is hidden. It ends when the marker hands over to
   * the row, which then flies from the marker's place to its own: call it before either is moved.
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
      const place = this.#positions.get(from);
      for (const row of [...this.#glides.keys()]) this.#stop(row);
      this.drag.destroy();
      this.drag = undefined;
      if (place) this.#positions.set(to, { ...place, isFromMarker: true });
    }
  }

  /** Ends every movement. */
  destroy(): void {
    this.#ended.abort();
    clearTimeout(this.#rest);
    this.drag?.destroy();
    this.drag = undefined;
    this.#changes.disconnect();
    this.#beforePicture.disconnect();
    for (const row of [...this.#glides.keys()]) this.#stop(row);
    this.#releaseLists(true);
  }

  #waitForRest(): void {
    clearTimeout(this.#rest);
    this.#rest = setTimeout(() => this.#schedule(), SCROLL_REST);
  }

  #schedule(): void {
    this.#isDue = true;
    this.#beforePicture.disconnect();
    for (const panel of folderPanels()) this.#beforePicture.observe(listOf(panel));
  }

  #takeChanges(records: readonly MutationRecord[]): void {
    const moving = records.filter((record) => movesRows(record, this.drag?.marker));
    if (!moving.length) return;
    if (!this.drag && !document.hidden) {
      this.#hasChanges = true;
      // The browser would scroll along with rows that have made room, and nobody would see them do so.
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
      // Somebody else's, from outside the lists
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
    // Lists that scroll as one can't each follow their rows.
    const panels = folderPanels().slice(this.#strip.places.isOn ? 0 : -1);
    const still = panels
      .filter((panel) => hasChanges && !this.#isScrolled && this.#keepReading(panel, places))
      .map(listOf);
    if (still.length) places = this.#measure();
    for (const [row, place] of places) this.#moveRow(row, place, animates && !still.includes(place.list));
    this.#positions = places;
    this.#isScrolled = false;
    this.#releaseLists();
  }

  /**
   * Others add and delete above what somebody reads in a list: then it scrolls along, and no row moves under the pointer. Browsers
   * do so by themselves, but not where lists are sticky. Answers whether the list has.
   */
  #keepReading(panel: HTMLElement, places: ReadonlyMap<HTMLElement, Position>): boolean {
    const { places: panelPlaces } = this.#strip;
    const scroller = this.#strip.verticalScrollElementFor(panel);
    // At its beginning, what is new there is to be seen.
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
      // Something has changed in view, and people are to see what. Or the page has scrolled already.
      const isAlike = Math.abs(moved - (way || moved)) < LEAST && Math.abs(seenAt(place) - top - moved) < LEAST;
      if (Math.abs(moved) < LEAST || !isAlike) return false;
      way = moved;
    }
    if (way) panelPlaces.scroll(panel, () => way);
    return way !== 0;
  }

  /** Lets a row glide from where it is seen to its place, unless it is on its way there. */
  #moveRow(row: HTMLElement, place: Position, animates: boolean): void {
    const before = this.#positions.get(row);
    const isSameRow = before !== undefined && isComparable(before, place);
    const way = isSameRow ? minus(before, place) : NOWHERE;
    if (isSameRow && isNothing(way)) return;
    const running = this.#glides.get(row);
    const rest = place.shift;
    this.#stop(row);
    const start = { left: way.left + rest.left, top: way.top + rest.top };
    if (!animates || !isSameRow || isNothing(start) || isOutOfSight(place, start.top)) return;
    // It would take the end of the list along, and with it the place that people have scrolled to.
    if (row.matches(LAST) && isAbove(place, start.top)) return;

    let origin: Place = { left: place.left + start.left, top: place.top + start.top };
    let share = 1;
    if (running && isNothing(minus(running.origin, place))) {
      // It goes back, and takes as long as it was on its way.
      const side = Math.abs(running.way.top) >= Math.abs(running.way.left) ? "top" : "left";
      const progress = 1 - rest[side] / running.way[side];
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

  /** Tells what is tied to an open row that it is on its way. */
  #followRow(row: HTMLElement, animation: Animation): void {
    this.#strip.dispatchEvent(new Event("panel-strip-rows-move"));
    if (this.#glides.get(row)?.animation === animation) requestAnimationFrame(() => this.#followRow(row, animation));
  }

  /** Where rows belong, or where they are `seen` on their way there. */
  #measure(seen = false): Map<HTMLElement, Position> {
    const positions = new Map<HTMLElement, Position>();
    for (const panel of folderPanels()) {
      const list = listOf(panel);
      const corner = originOf(list);
      const { scale, top: origin } = corner;
      for (const row of rowsInView(panel, AHEAD)) {
        if (!row.matches(GLIDING) || row.matches(LEFT_ALONE)) continue;
        const { height, width } = row.getBoundingClientRect();
        if (!height) continue;
        const shift = this.#glides.has(row) && !seen ? shiftOf(row) : NOWHERE;
        const place = minus(seenIn(corner, row), shift);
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

  /** Lets lists scroll along again, except those in which rows still move. */
  #releaseLists(all = false): void {
    const moving = new Set(all ? [] : [...this.#glides.keys()].map((row) => row.parentElement));
    for (const [list, anchoring] of this.#heldLists) {
      if (moving.has(list)) continue;
      list.style.setProperty("overflow-anchor", anchoring);
      this.#heldLists.delete(list);
    }
  }
}

/** Whether rows may have other places after a change that isn't the drag's own. */
function movesRows(record: MutationRecord, marker?: HTMLElement): boolean {
  const { addedNodes, nextSibling, oldValue, removedNodes, target, type } = record;
  const element = target as Element;
  if (element === marker) return false;
  if (type === "childList") {
    if (marker && [...addedNodes, ...removedNodes].every((node) => node === marker)) return false;
    if (!element.matches(".listPH")) return false;
    if ([...addedNodes].some((node) => MARKERS.includes((node as Element).id))) return true;
    // A list that is being built moves none of the rows that are there.
    if (!removedNodes.length && (nextSibling as Element | null)?.matches(".new")) return false;
    // Those that collapse have closed their gap by now.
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

/** Whether a row comes from above the window. */
function isAbove({ height, origin, scale, top }: Position, from: number): boolean {
  return origin + (top + from + height) * scale < 0;
}

/** Whether nobody sees a row that comes from so far above or below, neither before nor after. */
function isOutOfSight({ height, origin, scale, top }: Position, from: number): boolean {
  const edge = (place: number) => origin + place * scale;
  const bottom = edge(Math.max(top, top + from) + height);
  return bottom < 0 || edge(Math.min(top, top + from)) > window.innerHeight;
}
