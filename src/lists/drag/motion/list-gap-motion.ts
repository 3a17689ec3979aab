/**
 * Opens gaps in the lists while a row is dragged. The row's old place stays open, a new gap opens where it would be
 * dropped, and the marker, a placeholder for the row, moves from one to the other. `RowFlipAnimator` creates one for
 * each drag. `change` moves the marker among the rows.
 */
import { dampToward } from "../../strip/index.ts";
import { DragSpring } from "./drag-spring.ts";
import { playFolderSwell, type Swell } from "./folder-swell.ts";
import { originOf, type Place, placeIn } from "./geometry.ts";

/** In seconds. After a busy moment the animation continues from where it was instead of jumping. */
const MAX_STEP = 0.05;
const GAP_RATE = 18;
const MARKER_RATE = 24;
/** The marker's opacity while its gap only stays open until the pointer has passed a folder below it */
const WAITING_VISIBILITY = 0.24;
/** After this long in a gap, an animation shows that the row could be dropped there. In milliseconds */
const PULSE_DELAY = 500;
/** Browsers measure in fractions of a pixel; this is how many they use per pixel. */
const UNITS = 64;
/** The marker's class while this module moves it */
const MOVED = "marker-motion";

/** Room above a row, or above the element after the last one */
interface Gap {
  readonly list: HTMLElement;
  readonly anchor: HTMLElement;
  height: number;
  /** In pixels per second */
  velocity: number;
  /** The height of a row, or 0 while the gap closes */
  target: number;
  /** The anchor's own margin, and the inline style that it had before */
  readonly base: number;
  readonly inline: { value: string; priority: string };
}

export class ListGapMotion {
  readonly marker: HTMLElement;
  /** The folder that a drop would go into */
  folder: HTMLElement | null = null;
  /**
   * A gap that stays open while the pointer is over a folder below it. If it closed, the folder would move away from
   * the pointer.
   */
  retainedGap: Gap | null = null;
  readonly #strip: HTMLElement;
  readonly #isReduced: () => boolean;
  readonly #gaps = new Map<HTMLElement, Gap>();
  /** The lists whose scroll anchoring is turned off, with their previous inline value */
  readonly #lists = new Map<HTMLElement, string>();
  /** The height of a row with its margins */
  readonly #rowHeight: number;
  /** The list that the marker is in, or was in last */
  #list: HTMLElement;
  /** The gap where the row would be dropped */
  #active: Gap | null;
  /** The row where the marker shows that a drop isn't possible */
  #refusal: HTMLElement | null = null;
  #isOutside: boolean;
  /** Set if the marker has come from elsewhere, so that it appears there without an animation */
  #entrySlot: Gap | HTMLElement | null = null;
  #flight: DragSpring;
  /** The position of the marker's list in the window. When the list is scrolled, the marker stays where it is. */
  #listTop: { list: HTMLElement; top: number } | undefined;
  #isOverRows = false;
  #visibility: [value: number, velocity: number] = [1, 0];
  #desaturation: [value: number, velocity: number] = [0, 0];
  /** The gap where the marker has pulsed, or will pulse once it has rested there */
  #pulseSlot: Gap | null;
  #isPulseDue = false;
  #restsSince: number | null = null;
  #pulse: Swell | undefined;
  #change: (() => void) | undefined;
  #time = performance.now();
  #frame = 0;
  #isDestroyed = false;

  /**
   * Keeps the room of a row in its list, so that nothing moves when the row is hidden. If the marker has come from
   * outside the lists, it is passed instead of the row.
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
    this.#active = this.#pulseSlot = this.#isOutside ? null : this.#gapAfter(row);
    if (this.#active) {
      this.#active.height = this.#active.target = this.#rowHeight;
      applyGap(this.#active);
    }
    marker.classList.add(MOVED);
    this.#draw();
    this.#requestFrame();
  }

  /**
   * Moves the marker or changes its meaning before the next frame, so that the list is laid out only once. A later
   * change replaces an earlier one.
   */
  change(change: () => void): void {
    this.#change = change;
  }

  /** Makes the change that is still waiting. */
  settle(): void {
    const change = this.#change;
    this.#change = undefined;
    if (!change) return;
    change();
    this.update();
  }

  /** Called when the marker has been moved or has a different meaning. */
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
      this.#active = this.folder ? null : this.#gapAfter(this.marker);
      for (const gap of [this.retainedGap, this.#active]) if (gap) gap.target = this.#rowHeight;
      if (isEntering) this.#entrySlot = this.#slot;
      else if (this.#entrySlot !== this.#slot) this.#entrySlot = null;
    }
    this.#followPulseSlot();
  }

  /**
   * Returns how far an element of a list is from its final place because gaps above it are still opening or closing.
   */
  restShift(element: Element): number {
    let shift = 0;
    for (const { anchor, height, list, target } of this.#gaps.values()) {
      const isAbove = anchor === element || anchor.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING;
      if (isAbove && list.contains(element)) shift += target - height;
    }
    return shift;
  }

  /** Whether a point of the window is in the open gap, once it has stopped moving */
  containsPoint(x: number, y: number): boolean {
    const gap = this.retainedGap ?? this.#active;
    if (!gap) return false;
    const { height, left, top, width } = this.#roomOf(gap);
    return x >= left && x <= left + width && y >= top && y < top + height;
  }

  /** The position in the window where the row would be dropped now */
  dropRect(): Pick<DOMRectReadOnly, "left" | "top" | "width" | "height"> {
    if (this.folder) return this.folder.getBoundingClientRect();
    return this.#active ? this.#roomOf(this.#active) : this.marker.getBoundingClientRect();
  }

  /** Ends the motion and restores all inline styles. */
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
    const time = Math.max(0, Math.min((now - this.#time) / 1000, MAX_STEP));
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

  /** Without a time, the gap has its final height at once. */
  #moveGap(gap: Gap, time: number | null): void {
    if (gap.anchor.parentElement !== gap.list || !gap.list.isConnected) {
      if (this.#active === gap) this.#active = null;
      if (this.retainedGap === gap) this.retainedGap = null;
      this.#releaseGap(gap);
      return;
    }
    const { height, target, velocity } = gap;
    [gap.height, gap.velocity] = time === null ? [target, 0] : dampToward(height, velocity, target, time, GAP_RATE);
    // A gap that has stopped needs no further layout.
    if (Math.abs(gap.height - target) < 0.05 && Math.abs(gap.velocity) < 0.5) [gap.height, gap.velocity] = [target, 0];
    gap.height = Math.round(gap.height * UNITS) / UNITS;
    if (!gap.height && !target) this.#releaseGap(gap);
  }

  /** While one gap replaces another, everything below both must not move at all: there may be thousands of rows. */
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

    // On its way into a folder the marker fades out.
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
    // Moving up, the marker passes above the rows. On its way into a folder it stays above them until it has faded out.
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

  /** The position of the marker, in the pixels of its list */
  #destination(): Place {
    const gap = this.retainedGap ?? this.#active;
    const row = gap?.anchor ?? this.folder ?? this.#refusal!;
    const { left, top } = placeIn(originOf(row.parentElement!), row);
    return gap ? { left: 0, top: top - gap.base - gap.height } : { left, top };
  }

  /** Returns where a gap will be in the window after it has opened. */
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
    // Only a gap above the folder would move it, and only if the pointer has already passed the gap.
    let isPassed = !previous;
    for (let row: Element | null = folder; row; row = row.previousElementSibling) {
      isPassed ||= row === previous;
      if (row !== gap.anchor) continue;
      if (isPassed) this.retainedGap = gap;
      return;
    }
  }

  /** The gap between an element of the list and the next visible one; a new gap starts with the height 0. */
  #gapAfter(element: HTMLElement): Gap | null {
    let anchor = element.nextElementSibling as HTMLElement | null;
    while (anchor && (anchor === this.marker || anchor.classList.contains("hidden"))) {
      anchor = anchor.nextElementSibling as HTMLElement | null;
    }
    // There is always an element after the last row.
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
    if (this.#restsSince === null || now - this.#restsSince < PULSE_DELAY) return;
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
