/**
 * Makes room in the lists while a row is dragged through them. The row's old place stays open as a gap, a new gap opens where
 * the row would lie, and the marker, which plays the row there, flies from one to the other. `RowFlipAnimator` makes one for
 * each drag. Whoever drags puts the marker among the rows with `change`.
 */
import { dampToward } from "../../strip/index.ts";
import { DragSpring } from "./drag-spring.ts";
import { playFolderSwell, type Swell } from "./folder-swell.ts";
import { originOf, type Place, placeIn } from "./geometry.ts";

/** Seconds. A page that was busy goes on from where it was. */
const LONGEST_STEP = 0.05;
const GAP_RATE = 18;
const MARKER_RATE = 24;
/** How much of the marker shows while its gap only waits for a folder below it to be passed. */
const WAITING_VISIBILITY = 0.24;
/** After so many milliseconds of rest in a gap, the marker says that something would lie well there. */
const REST = 500;
/** The browser counts in parts of a pixel, so many of them. */
const UNITS = 64;
/** On the marker while it is moved from here. */
const MOVED = "marker-motion";

/** Room above a row, or above what stands behind the last one. */
interface Gap {
  readonly list: HTMLElement;
  readonly anchor: HTMLElement;
  height: number;
  /** Pixels a second. */
  velocity: number;
  /** The height of a row, or 0 while the gap closes. */
  target: number;
  /** The anchor's own margin, and its inline style. */
  readonly base: number;
  readonly inline: { value: string; priority: string };
}

export class ListGapMotion {
  readonly marker: HTMLElement;
  /** The folder into which a drop would go. */
  folder: HTMLElement | null = null;
  /** The gap stays while the pointer is over a folder below it, which would otherwise be pulled away. */
  retainedGap: Gap | null = null;
  readonly #strip: HTMLElement;
  readonly #isReduced: () => boolean;
  readonly #gaps = new Map<HTMLElement, Gap>();
  /** The lists that were claimed, with the anchoring that their inline style says. */
  readonly #lists = new Map<HTMLElement, string>();
  /** The room that a row takes. */
  readonly #rowHeight: number;
  /** The list that the marker is in, or was in last. */
  #list: HTMLElement;
  /** The gap in which the row would lie. */
  #active: Gap | null;
  /** The row over which the marker says no. */
  #refusal: HTMLElement | null = null;
  #isOutside: boolean;
  /** Where the marker has come from elsewhere: it is there at once. */
  #entrySlot: Gap | HTMLElement | null = null;
  #flight: DragSpring;
  /** Where the marker's list was in the window: a list that is scrolled leaves the marker where it is seen. */
  #listTop: { list: HTMLElement; top: number } | undefined;
  #isOverRows = false;
  #visibility: [value: number, velocity: number] = [1, 0];
  #desaturation: [value: number, velocity: number] = [0, 0];
  /** The gap that the marker has told of, or will tell of once it has rested there. */
  #pulseSlot: Gap | null;
  #isPulseDue = false;
  #restsSince: number | null = null;
  #pulse: Swell | undefined;
  #change: (() => void) | undefined;
  #time = performance.now();
  #frame = 0;
  #isDestroyed = false;

  /**
   * The row stands in a list. Its room is kept from now on, so that nothing moves when it is hidden. A marker that has come
   * from outside the lists is given in the row's place.
   */
  constructor(strip: HTMLElement, row: HTMLElement, marker: HTMLElement, isReduced: () => boolean) {
    this.#strip = strip;
    this.marker = marker;
    this.#isReduced = isReduced;
    this.#list = row.parentElement!;
    const origin = originOf(this.#list);
    const { left, top } = placeIn(origin, row);
    const { marginBottom, marginTop } = getComputedStyle(row);
    const margins = Number.parseFloat(marginTop) + Number.parseFloat(marginBottom);
    this.#rowHeight = row.getBoundingClientRect().height / origin.scale + (margins || 0);
    this.#flight = new DragSpring(left, top);
    this.#claim(this.#list);
    this.#isOutside = row === marker;
    this.#active = this.#pulseSlot = this.#isOutside ? null : this.#gapBehind(row);
    if (this.#active) {
      this.#active.height = this.#active.target = this.#rowHeight;
      applyGap(this.#active);
    }
    marker.classList.add(MOVED);
    this.#draw();
    this.#requestFrame();
  }

  /**
   * Lets the marker stand elsewhere, or mean something else. That happens with the next frame, which then lays out the list
   * once for all; a later change takes its place.
   */
  change(change: () => void): void {
    this.#change = change;
  }

  /** Makes the change that waits. */
  settle(): void {
    const change = this.#change;
    this.#change = undefined;
    if (!change) return;
    change();
    this.update();
  }

  /** The marker stands elsewhere, or means something else by now. */
  update(): void {
    const { classList, parentElement } = this.marker;
    const previous = this.marker.previousElementSibling as HTMLElement | null;
    const isShown = !classList.contains("hidden") && !classList.contains("folderOver");
    const list = isShown && parentElement?.matches(".listPH") ? parentElement : null;
    const isRefused = classList.contains("invalid");
    for (const gap of this.#gaps.values()) gap.target = 0;
    const hadEnteredFolder = this.folder !== null && this.folder === this.#entrySlot;
    this.#refusal = list && isRefused ? previous : null;
    this.#setFolder(list && !isRefused && classList.contains("into-folder") ? previous : null, list);
    if (!list || isRefused) {
      this.#isOutside = true;
      this.#active = null;
      this.#entrySlot = this.#refusal;
    } else {
      this.#claim(list);
      const isEntering = this.#isOutside || list !== this.#list || hadEnteredFolder;
      this.#isOutside = false;
      this.#list = list;
      this.#active = this.folder ? null : this.#gapBehind(this.marker);
      for (const gap of [this.retainedGap, this.#active]) if (gap) gap.target = this.#rowHeight;
      if (isEntering) this.#entrySlot = this.#slot;
      else if (this.#entrySlot !== this.#slot) this.#entrySlot = null;
    }
    this.#followPulseSlot();
  }

  /** How far an element of a list is from where it belongs, because gaps above it are still opening or closing. */
  restShift(element: Element): number {
    let shift = 0;
    for (const { anchor, height, list, target } of this.#gaps.values()) {
      const isAbove = anchor === element || anchor.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING;
      if (isAbove && list.contains(element)) shift += target - height;
    }
    return shift;
  }

  /** Whether a point of the window lies in the gap that is open for the row, once that has come to rest. */
  containsPoint(x: number, y: number): boolean {
    const gap = this.retainedGap ?? this.#active;
    if (!gap) return false;
    const { height, left, top, width } = this.#roomOf(gap);
    return x >= left && x <= left + width && y >= top && y < top + height;
  }

  /** Where in the window the row will lie when it is dropped now. */
  dropRect(): Pick<DOMRectReadOnly, "left" | "top" | "width" | "height"> {
    if (this.folder) return this.folder.getBoundingClientRect();
    return this.#active ? this.#roomOf(this.#active) : this.marker.getBoundingClientRect();
  }

  /** Ends it. Everything that it has written is as it was. */
  destroy(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    cancelAnimationFrame(this.#frame);
    this.#stopPulse();
    for (const gap of this.#gaps.values()) this.#releaseGap(gap);
    for (const [list, anchoring] of this.#lists) list.style.setProperty("overflow-anchor", anchoring);
    this.#lists.clear();
    this.marker.classList.remove(MOVED);
    for (const property of ["transform", "z-index", "--gap-marker-visibility", "--gap-marker-desaturation"]) {
      this.marker.style.removeProperty(property);
    }
  }

  get #slot(): Gap | HTMLElement | null {
    return this.retainedGap ?? this.#active ?? this.folder ?? this.#refusal;
  }

  #requestFrame(): void {
    this.#frame = requestAnimationFrame((time) => this.#tick(time));
  }

  #tick(now: number): void {
    this.settle();
    if (!this.marker.isConnected || !this.#strip.isConnected) {
      this.destroy();
      return;
    }
    if (this.folder && this.folder.parentElement !== this.#list) {
      if (this.retainedGap) this.retainedGap.target = 0;
      this.folder = this.retainedGap = null;
    }
    const time = Math.max(0, Math.min((now - this.#time) / 1000, LONGEST_STEP));
    this.#time = now;
    const isReduced = this.#isReduced();
    const isMakingRoom = [...this.#gaps.values()].some(({ height, target }) => height !== target);
    for (const gap of this.#gaps.values()) this.#moveGap(gap, isReduced ? null : time);
    this.#keepSum();
    for (const gap of this.#gaps.values()) applyGap(gap);
    if (isMakingRoom) this.#strip.dispatchEvent(new Event("panel-strip-rows-move"));
    this.#followPulseSlot();
    this.#moveMarker(isReduced ? null : time);
    this.#draw();
    this.#checkPulse(now);
    this.#requestFrame();
  }

  /** Without a time, it is there at once. */
  #moveGap(gap: Gap, time: number | null): void {
    if (gap.anchor.parentElement !== gap.list || !gap.list.isConnected) {
      if (this.#active === gap) this.#active = null;
      if (this.retainedGap === gap) this.retainedGap = null;
      this.#releaseGap(gap);
      return;
    }
    const { height, target, velocity } = gap;
    [gap.height, gap.velocity] = time === null ? [target, 0] : dampToward(height, velocity, target, time, GAP_RATE);
    // A gap that stands needs no layout any more.
    if (Math.abs(gap.height - target) < 0.05 && Math.abs(gap.velocity) < 0.5) [gap.height, gap.velocity] = [target, 0];
    gap.height = Math.round(gap.height * UNITS) / UNITS;
    if (!gap.height && !target) this.#releaseGap(gap);
  }

  /** While one gap takes the room of another, what lies below both stays exactly where it is: thousands of rows, perhaps. */
  #keepSum(): void {
    const open = this.retainedGap ?? this.#active;
    if (!open) return;
    let others = 0;
    for (const gap of this.#gaps.values()) if (gap !== open && gap.list === open.list) others += gap.height;
    if (others && Math.abs(open.height + others - open.target) < 1) open.height = open.target - others;
  }

  #moveMarker(time: number | null): void {
    const slot = this.#slot;
    const isWaiting = this.retainedGap !== null;
    const place = slot && this.#destination();
    if (slot) this.#stayInWindow();
    if (place && (time === null || slot === this.#entrySlot)) this.#flight = new DragSpring(place.left, place.top);
    else if (place) this.#flight.step(place.left, place.top, time!);

    // On its way into a folder it fades as it arrives.
    let visibility = isWaiting ? WAITING_VISIBILITY : 1;
    if (this.folder && !isWaiting && place) {
      visibility = Math.min(1, Math.abs(place.top - this.#flight.y) / this.#rowHeight);
    }
    const desaturation = isWaiting ? 1 : 0;
    if (time === null) {
      this.#visibility = [visibility, 0];
      this.#desaturation = [desaturation, 0];
      return;
    }
    this.#visibility = dampToward(...this.#visibility, visibility, time, MARKER_RATE);
    this.#desaturation = dampToward(...this.#desaturation, desaturation, time, MARKER_RATE);
    const [value, velocity] = this.#visibility;
    if (Math.abs(value - visibility) < 0.001 && Math.abs(velocity) < 0.01) this.#visibility = [visibility, 0];
  }

  #draw(): void {
    const { vy, x, y } = this.#flight;
    const [visibility] = this.#visibility;
    const [desaturation] = this.#desaturation;
    // Upwards it passes above the rows, and into a folder it stays there until it has faded.
    const staysAbove = this.folder && !this.retainedGap && visibility > 0 && this.#isOverRows;
    this.#isOverRows = !this.#isReduced() && (Boolean(staysAbove) || vy < 0);
    const { style } = this.marker;
    style.transform = `translate(${x}px, ${y}px)`;
    style.zIndex = this.#isOverRows ? "2" : "0";
    style.setProperty("--gap-marker-visibility", String(visibility));
    style.setProperty("--gap-marker-desaturation", String(Math.max(0, Math.min(desaturation, 1))));
  }

  #stayInWindow(): void {
    const { scale, top } = originOf(this.#list);
    const before = this.#listTop;
    if (before?.list === this.#list) this.#flight.y += (before.top - top) / scale;
    this.#listTop = { list: this.#list, top };
  }

  /** Where the marker belongs, in the pixels of its list. */
  #destination(): Place {
    const gap = this.retainedGap ?? this.#active;
    const row = gap?.anchor ?? this.folder ?? this.#refusal!;
    const { left, top } = placeIn(originOf(row.parentElement!), row);
    return gap ? { left: 0, top: top - gap.base - gap.height } : { left, top };
  }

  /** The room in a gap that has come to rest, in the window. */
  #roomOf({ anchor, base, list, target }: Gap): { left: number; top: number; width: number; height: number } {
    const origin = originOf(list);
    const top = placeIn(origin, anchor).top + this.restShift(anchor) - base - target;
    const { right } = list.getBoundingClientRect();
    const padding = origin.left - list.getBoundingClientRect().left;
    return {
      left: origin.left,
      top: origin.top + top * origin.scale,
      width: right - padding - origin.left,
      height: target * origin.scale,
    };
  }

  #setFolder(folder: HTMLElement | null, list: HTMLElement | null): void {
    if (folder === this.folder && (!this.retainedGap || this.retainedGap.list === list)) return;
    const previous = this.folder;
    const gap = this.retainedGap ?? this.#active;
    this.folder = folder;
    this.retainedGap = null;
    if (!folder || gap?.list !== list) return;
    // Only a gap above the folder would move it, and only one that the pointer has passed on its way.
    let isPassed = !previous;
    for (let row: Element | null = folder; row; row = row.previousElementSibling) {
      isPassed ||= row === previous;
      if (row !== gap.anchor) continue;
      if (isPassed) this.retainedGap = gap;
      return;
    }
  }

  /** The gap for what stands at an element's place in its list; a new one opens from nothing. */
  #gapBehind(element: HTMLElement): Gap | null {
    let anchor = element.nextElementSibling as HTMLElement | null;
    while (anchor && (anchor === this.marker || anchor.classList.contains("hidden"))) {
      anchor = anchor.nextElementSibling as HTMLElement | null;
    }
    // What stands behind the last row is always there.
    if (!anchor) return null;
    const known = this.#gaps.get(anchor);
    if (known) return known;
    const { style } = anchor;
    const gap = {
      list: element.parentElement!,
      anchor,
      height: 0,
      velocity: 0,
      target: 0,
      base: Number.parseFloat(getComputedStyle(anchor).marginTop) || 0,
      inline: { value: style.getPropertyValue("margin-top"), priority: style.getPropertyPriority("margin-top") },
    };
    this.#gaps.set(anchor, gap);
    return gap;
  }

  #releaseGap({ anchor, inline }: Gap): void {
    anchor.style.setProperty("margin-top", inline.value, inline.priority);
    this.#gaps.delete(anchor);
  }

  #claim(list: HTMLElement): void {
    if (this.#lists.has(list)) return;
    this.#lists.set(list, list.style.getPropertyValue("overflow-anchor"));
    list.style.setProperty("overflow-anchor", "none");
  }

  #followPulseSlot(): void {
    if (this.#active === this.#pulseSlot) return;
    this.#stopPulse();
    this.#pulseSlot = this.#active;
    this.#isPulseDue = this.#active !== null;
    this.#restsSince = null;
  }

  #checkPulse(now: number): void {
    if (this.#isReduced()) {
      this.#stopPulse();
      this.#isPulseDue = false;
    }
    if (!this.#isPulseDue || !this.#active) return;
    const { left, top } = this.#destination();
    const { vx, vy, x, y } = this.#flight;
    const isNear = [x - left, y - top, this.#active.height - this.#active.target].every((way) => Math.abs(way) <= 0.5);
    this.#restsSince = isNear && Math.hypot(vx, vy) < 5 ? (this.#restsSince ?? now) : null;
    if (this.#restsSince === null || now - this.#restsSince < REST) return;
    this.#isPulseDue = false;
    this.#pulse = playFolderSwell(this.marker)?.();
  }

  #stopPulse(): void {
    this.#pulse?.cancel();
    this.#pulse = undefined;
  }
}

function applyGap({ anchor, base, height }: Gap): void {
  const value = `${base + height}px`;
  if (anchor.style.marginTop !== value) anchor.style.setProperty("margin-top", value, "important");
}
