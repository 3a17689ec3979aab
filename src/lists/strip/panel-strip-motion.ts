/**
 * The model behind the panel strip: the position and width of each panel, and the scroll position of the row. It
 * follows the row's end, reveals panels, snaps them to the middle and zooms. It doesn't touch the document:
 * `PanelStrip` supplies a clock and the widths, and draws every frame that the model publishes.
 */
import { dampToward } from "./damp-toward.ts";
import { clamp, easeOutCubic, progress } from "./easing.ts";
import {
  type EntryMode,
  entryEnd,
  type PanelAppearance,
  type PanelEntry,
  type PanelMode,
  panelEntryAppearance,
  requirePanelMode,
  STRIP_TIMES,
} from "./panel-entry.ts";
import { ZoomNotchSpring } from "./zoom-notch-spring.ts";

const SNAP_TIME = 1000;
/** How fast the snapping spring approaches its panel, per second. */
const SNAP_RATE = 24;
/** In pixels per second. Slower flings go to the nearest panel in either direction. */
const FLING_SPEED = 80;
/** How many pixels a fling travels for each pixel per second of its speed */
const FLING_REACH = 1 / 6;
/** In pixels. This close to its end, the row counts as scrolled to the end. */
const AT_END = 1;

/** A clock in milliseconds that never goes back, with a way to request the next frame. */
export interface MotionClock {
  now(): number;
  requestFrame(callback: () => void): number;
  cancelFrame(id: number): void;
}

/** In pixels, at least 0 */
export interface StripLengths {
  viewportWidth: number;
  /** The minimum space before the first panel and after the last one */
  gapStart: number;
  gapEnd: number;
  panelGap: number;
  /** Additional space after the last panel if the row is wider than the viewport */
  overflowGapEnd: number;
}

export interface StripConfiguration extends StripLengths {
  /** Whether the row always comes to rest with a panel in the center */
  snapEnabled: boolean;
  zoomEnabled: boolean;
  /** Whether panels appear without an entry animation */
  touch: boolean;
  reducedMotion: boolean;
}

export interface StripMotionOptions extends MotionClock, Partial<StripLengths> {
  /** Draws a frame. `interactive` is false if the position came from outside and must not change. */
  render(frame: PanelStripFrame, interactive: boolean): void;
}

export interface LaidOutPanel {
  id: string;
  /** The current width, including the zoom */
  width: number;
  /** How far the panel has grown, from 0 to 1 */
  fraction: number;
  appearance: PanelAppearance;
  /** The gap before the panel */
  before: number;
  /** Where the panel starts in the row */
  left: number;
}

export interface PanelStripLayout {
  viewportWidth: number;
  /** The width of all panels and the gaps between them */
  contentWidth: number;
  /** The space before the first panel */
  leading: number;
  /** The scrollable width */
  extent: number;
  gapStart: number;
  gapEnd: number;
  /** The largest scroll position */
  maximum: number;
  panels: LaidOutPanel[];
}

export interface PanelStripFrame extends PanelStripLayout {
  scale: number;
  /** The scroll position in pixels, including the zoom */
  left: number;
  /** Whether the row keeps its end in view */
  following: boolean;
  /** Whether anything is still moving */
  active: boolean;
  /** Whether the row is scrolling to a panel or to its end */
  revealing: boolean;
  panning: boolean;
  /** The position or scale is changing without input. */
  automatic: boolean;
  time: number;
}

export type PanelAlign = "start" | "center" | "end";

export interface RevealPlace {
  align?: PanelAlign;
  /** How far to the right of the center a panel comes to rest */
  offset?: number;
  /** The panel whose width is used for centering, instead of that of the revealed panel */
  referenceId?: string;
}

interface Motion {
  from: number;
  /** Minus infinity ends the motion in the next frame. */
  start: number;
  duration: number;
}

/** To the row's end */
interface FollowEndMotion extends Motion {
  kind: "end";
}

interface RevealMotion extends Motion {
  kind: "reveal";
  id: string;
  align: PanelAlign;
  offset: number;
  referenceId: string | undefined;
}

/** To a panel's center, starting with the speed of the pan before */
interface SnapMotion extends Motion {
  kind: "snap";
  id: string;
  velocity: number;
}

/** The point that stays fixed while the scale changes */
interface ZoomAnchor {
  /** From the first panel's left edge, without the zoom */
  content: number;
  /** In the viewport */
  x: number;
  /** Set while zooming back to full size: the point moves to the center of the viewport. */
  travel?: { fromX: number; fromScale: number };
}

export class PanelStripMotion {
  private readonly clock: MotionClock;
  private readonly render: StripMotionOptions["render"];
  private readonly lengths: StripLengths;

  entries: PanelEntry[] = [];
  left = 0;
  following = true;
  panning = false;
  scale = 1;
  /** Set if the row has to snap after the zoom has come to rest */
  snapAfterZoom = false;
  revealMotion: FollowEndMotion | RevealMotion | SnapMotion | null = null;
  /** The latest frame */
  snapshot: PanelStripFrame | undefined;
  connected = true;

  private readonly zoom = new ZoomNotchSpring();
  private zoomAnchor: ZoomAnchor | undefined;
  private snapEnabled = false;
  private zoomEnabled = false;
  private touch = false;
  private reducedMotion = false;
  private frame: number | null = null;
  /** Distinguishes the callback of the pending frame from outdated ones. */
  private generation = 0;
  private batchDepth = 0;

  constructor({ now, requestFrame, cancelFrame, render, ...lengths }: StripMotionOptions) {
    this.clock = { now, requestFrame, cancelFrame };
    this.render = render;
    this.lengths = { viewportWidth: 0, gapStart: 40, gapEnd: 40, panelGap: 0, overflowGapEnd: 0 };
    this.setLengths(lengths);
  }

  // ---------- Panels ----------

  /** Draws several changes in a single frame. */
  batch<Result>(change: () => Result): Result {
    this.batchDepth++;
    try {
      return change();
    } finally {
      this.batchDepth--;
      this.commit();
    }
  }

  /** Changes the given options, and keeps all others. */
  configure(options: Partial<StripConfiguration>): void {
    const { snapEnabled, zoomEnabled, touch, reducedMotion } = options;
    if (snapEnabled !== undefined) {
      const isSnapping = this.revealMotion?.kind === "snap" || this.panning || this.snapAfterZoom;
      if (!snapEnabled && isSnapping) this.interrupt();
      this.snapEnabled = !!snapEnabled;
    }
    if (zoomEnabled !== undefined) {
      this.zoomEnabled = !!zoomEnabled;
      if (!zoomEnabled) this.zoom.reset(this.clock.now());
    }
    this.setLengths(options);
    if (touch !== undefined) this.touch = !!touch;
    if (reducedMotion !== undefined) {
      this.reducedMotion = !!reducedMotion;
      if (reducedMotion) {
        this.finishEntries();
        if (this.revealMotion) this.revealMotion.start = Number.NEGATIVE_INFINITY;
      }
    }
    this.commit();
  }

  /** Appends panels that grow one after the other. */
  addPanels(panels: readonly { id: string; width: number }[], mode: EntryMode = "ordinary"): void {
    if (mode !== "reserved") requirePanelMode(mode);
    const ids = new Set(this.entries.map(({ id }) => id));
    for (const { id, width } of panels) {
      if (ids.has(id)) throw new TypeError("Panel IDs must be unique");
      ids.add(id);
      requireNonNegative(width, "panel width");
    }

    const now = this.clock.now();
    const duration = (mode === "sequence" || mode === "reserved") && !this.reducedMotion ? STRIP_TIMES.growth : 0;
    let start = Math.max(now, ...this.entries.map(({ contentStart }) => contentStart));
    for (const { id, width } of panels) {
      this.entries.push({ id, width, mode, start, contentStart: start + duration, duration });
      start += duration;
    }
    if (mode === "ordinary") this.easeToEnd(now);
    this.commit();
  }

  /** Gives a panel a new width, and starts its entry animation again. */
  present(id: string, width: number, mode: PanelMode = "ordinary"): void {
    requirePanelMode(mode);
    const entry = this.entry(id);
    if (!entry) return;
    const now = this.clock.now();
    Object.assign(entry, {
      width: requireNonNegative(width, "panel width"),
      mode,
      start: now,
      contentStart: now,
      duration: 0,
    });
    if (mode === "ordinary") this.easeToEnd(now);
    this.commit();
  }

  resize(id: string, width: number): void {
    const entry = this.entry(id);
    if (!entry) return;
    entry.width = requireNonNegative(width, "panel width");
    this.commit();
  }

  remove(id: string): void {
    const entry = this.entry(id);
    if (!entry) return;
    this.entries.splice(this.entries.indexOf(entry), 1);
    const motion = this.revealMotion;
    if (motion && (motion.kind === "end" || motion.id === id)) this.revealMotion = null;
    this.commit();
  }

  clear(): void {
    this.cancelPan();
    this.zoom.reset(this.clock.now());
    this.entries = [];
    this.revealMotion = null;
    this.following = true;
    this.left = 0;
    this.commit();
  }

  /** Ends all growth and entry animations in their final state. */
  finishEntries(): void {
    const longAgo = Number.NEGATIVE_INFINITY;
    for (const entry of this.entries) Object.assign(entry, { start: longAgo, contentStart: longAgo, duration: 0 });
  }

  // ---------- The row's position ----------

  /** Scrolls to a panel. */
  reveal(id: string, { align = "center", offset = 20, referenceId }: RevealPlace = {}): void {
    this.cancelPan();
    if (!["start", "center", "end"].includes(align) || !Number.isFinite(offset)) {
      throw new TypeError("Invalid reveal alignment");
    }
    const entry = this.entry(id);
    if (!entry) return;
    this.following = false;
    const now = this.clock.now();
    this.revealMotion = {
      kind: "reveal",
      id,
      align,
      offset,
      referenceId,
      from: this.left,
      start: this.startOfMotion(now),
      // If the panel still has to grow, arrive when its content appears.
      duration: Math.max(STRIP_TIMES.reveal, entry.contentStart - now),
    };
    this.commit();
  }

  /** The panel that the row is scrolling to, or undefined if it isn't. The end of the row means the last panel. */
  get destination(): string | undefined {
    const motion = this.revealMotion;
    return motion?.kind === "end" ? this.entries.at(-1)?.id : motion?.id;
  }

  /** How far the current animation still has to scroll, in pixels; negative towards the beginning of the row. */
  get remainingDistance(): number {
    if (!this.revealMotion) return 0;
    const layout = this.layoutAt(this.clock.now());
    return clamp(motionTarget(this.revealMotion, layout), 0, layout.maximum) - this.left;
  }

  /** Keeps the row's end in view from now on. */
  followEnd({ animate = false } = {}): void {
    this.cancelPan();
    this.revealMotion = null;
    this.following = true;
    if (animate) this.easeToEnd(this.clock.now());
    this.commit();
  }

  /** Adopts the position that the viewport shows. */
  jumpTo(left: number): void {
    this.cancelPan();
    const now = this.clock.now();
    const { maximum } = this.layoutAt(now);
    this.left = clamp(left, 0, maximum);
    this.following = maximum - this.left <= AT_END;
    this.revealMotion = null;
    this.publish(now, false);
  }

  /** Starts a pan. Returns whether the row can be panned. */
  beginPan(): boolean {
    if (!this.snapEnabled || !this.entries.length) return false;
    this.interrupt({ away: true });
    this.panning = true;
    this.following = false;
    this.commit();
    return true;
  }

  panTo(left: number): void {
    if (!this.panning) return;
    this.left = clamp(left, 0, this.layoutAt(this.clock.now()).maximum);
    this.commit();
  }

  /** Ends the pan with a velocity in pixels per second; `immediate` leaves the row where it is. */
  endPan(velocity = 0, immediate = false): void {
    if (!this.panning) return;
    this.panning = false;
    if (immediate) this.commit();
    else this.snapToNearest(velocity);
  }

  /** Centers the panel closest to where a fling would take the row. */
  snapToNearest(velocity = 0): void {
    if (!this.snapEnabled || this.panning || this.zoom.dragging || this.revealMotion) return;
    if (this.zoom.active) {
      this.snapAfterZoom = true;
      return;
    }
    const now = this.clock.now();
    const layout = this.layoutAt(now);
    const { maximum, panels, viewportWidth } = layout;
    if (!maximum || this.entries.some(({ contentStart, mode }) => mode === "reserved" || contentStart > now)) return;

    const reach = clamp(velocity * FLING_REACH, -2 * viewportWidth, 2 * viewportWidth);
    const aim = clamp(this.left + reach, 0, maximum);
    const distance = (panel: LaidOutPanel) => Math.abs(centeringLeft(panel, layout) - aim);
    const isAhead = (panel: LaidOutPanel) => (centeringLeft(panel, layout) - this.left) * Math.sign(velocity) > 0.01;
    const ahead = Math.abs(velocity) >= FLING_SPEED ? panels.filter(isAhead) : [];
    const nearest = (ahead.length ? ahead : panels).reduce((best, panel) =>
      distance(panel) < distance(best) ? panel : best,
    );

    const way = clamp(centeringLeft(nearest, layout), 0, maximum) - this.left;
    if (Math.abs(way) < 0.01) return;
    this.following = false;
    const direction = Math.sign(way);
    this.revealMotion = {
      kind: "snap",
      id: nearest.id,
      // A higher speed would carry the row beyond the panel.
      velocity: direction * clamp(velocity * direction, 0, SNAP_RATE * Math.abs(way)),
      from: this.left,
      start: this.startOfMotion(now),
      duration: SNAP_TIME,
    };
    this.commit();
  }

  /** Stops all animations. `away`: the user is moving away from the row's end. */
  interrupt({ away = false } = {}): void {
    this.cancelPan();
    const wasZooming = this.zoom.active || this.zoom.dragging;
    this.zoom.settle(this.clock.now());
    if (this.revealMotion || (away && (this.snapshot?.maximum ?? 0) > AT_END)) this.following = false;
    this.revealMotion = null;
    if (wasZooming) this.commit();
  }

  // ---------- Zoom ----------

  /** Starts a pinch of two fingers at this distance, around `x`. Returns whether the row can be zoomed. */
  beginPinch(distance: number, x: number): boolean {
    if (!this.zoomEnabled || !this.entries.length) return false;
    this.interrupt({ away: true });
    if (!this.zoom.begin(distance, this.clock.now())) return false;
    this.following = false;
    this.zoomAnchor = { content: this.contentAt(x), x };
    return true;
  }

  movePinch(distance: number, x: number): void {
    if (this.zoom.dragging) {
      if (this.zoomAnchor) this.zoomAnchor.x = x;
      this.zoom.move(distance, this.clock.now(), this.reducedMotion);
    }
    this.commit();
  }

  endPinch(cancelled = false): void {
    this.zoom.release(this.clock.now(), { cancelled, reducedMotion: this.reducedMotion });
    this.commit();
  }

  /** Returns to full size, while the point at `x` moves to the center of the viewport. */
  zoomInAt(x: number): void {
    this.interrupt({ away: true });
    if (Number.isFinite(x)) {
      this.zoomAnchor = { content: this.contentAt(x), x, travel: { fromX: x, fromScale: this.scale } };
    }
    this.zoom.target = 0;
    this.commit();
  }

  // ---------- Frames ----------

  connect(): void {
    this.connected = true;
    this.commit();
  }

  /** Ends all animations in their final state. Nothing is drawn until the next `connect`. */
  disconnect(): void {
    this.cancelPan();
    this.zoom.settle(this.clock.now());
    this.connected = false;
    this.dropFrame();
    this.revealMotion = null;
    this.finishEntries();
  }

  layoutAt(now: number): PanelStripLayout {
    const { entries, scale } = this;
    const { overflowGapEnd, panelGap, viewportWidth } = this.lengths;
    let contentWidth = 0;
    const panels = entries.map((entry, index): LaidOutPanel => {
      const fraction = easeOutCubic(progress(now - entry.start, entry.duration));
      const width = entry.width * fraction * scale;
      const before = index ? panelGap * fraction : 0;
      const left = contentWidth + before;
      contentWidth = left + width;
      const appearance = panelEntryAppearance(entry, now, this.reducedMotion, this.touch);
      return { id: entry.id, width, fraction, appearance, before, left };
    });

    const [first, last] = [panels[0], panels.at(-1)];
    // A row that snaps needs room to center its first and last panel.
    const room = (panel?: LaidOutPanel) => (this.snapEnabled && panel ? (viewportWidth - panel.width) / 2 : 0);
    const gapStart = Math.max(this.lengths.gapStart, room(first));
    const gapEnd = Math.max(this.lengths.gapEnd, room(last));
    const total = first ? contentWidth + gapStart + gapEnd : viewportWidth;
    const overflows = total > viewportWidth;
    const free = viewportWidth - contentWidth;
    const leading = overflows ? gapStart : clamp(free / 2, gapStart, free - gapEnd);
    const extent = Math.max(viewportWidth, overflows ? total + overflowGapEnd : total);
    for (const panel of panels) panel.left += leading;
    const maximum = Math.max(0, extent - viewportWidth);
    return { viewportWidth, contentWidth, leading, extent, gapStart, gapEnd, maximum, panels };
  }

  /** Advances everything to the given time and draws it. Returns whether something is still moving. */
  publish(now: number, interactive = true): boolean {
    const previousScale = this.scale;
    this.scale = this.zoom.sample(now, this.reducedMotion);
    const layout = this.layoutAt(now);
    const { maximum } = layout;
    const isZooming = this.zoom.active || this.zoom.dragging;

    if (interactive && this.zoomAnchor && this.scale !== previousScale) this.keepAnchor(this.zoomAnchor, layout);
    if (maximum === 0) this.following = true;
    if (interactive) {
      if (this.revealMotion) this.advance(this.revealMotion, now, layout);
      else if (this.following && !this.panning && !isZooming) this.left = maximum;
    }
    this.left = clamp(this.left, 0, maximum);

    const { following, left, panning, scale } = this;
    const revealing = this.revealMotion !== null;
    const isEntering = this.entries.some((entry) => now < entryEnd(entry, this.reducedMotion, this.touch));
    const isGrowing = this.entries.some(({ contentStart }) => now < contentStart);
    const active = this.zoom.active || this.snapAfterZoom || revealing || isEntering;
    const automatic = isZooming || revealing || (following && isGrowing);
    const frame = { ...layout, scale, left, following, active, revealing, panning, automatic, time: now };
    this.snapshot = frame;
    this.render(frame, interactive);
    return active;
  }

  /** Draws the current state, and then a frame at a time while something is moving. */
  commit(): void {
    if (!this.connected || this.batchDepth > 0) return;
    this.publish(this.clock.now());
    // Drawing may have changed the model, so only the latest frame counts.
    if (!this.snapshot?.active) this.dropFrame();
    else if (this.frame === null) {
      const generation = ++this.generation;
      this.frame = this.clock.requestFrame(() => {
        if (!this.connected || generation !== this.generation) return;
        this.frame = null;
        this.commit();
      });
    }
    if (this.snapAfterZoom && !this.zoom.active && !this.zoom.dragging) {
      this.snapAfterZoom = false;
      this.snapToNearest();
    }
  }

  private dropFrame(): void {
    if (this.frame === null) return;
    this.clock.cancelFrame(this.frame);
    this.frame = null;
    this.generation++;
  }

  /** Moves the row towards its target: a panel or the end. */
  private advance(motion: FollowEndMotion | RevealMotion | SnapMotion, now: number, layout: PanelStripLayout): void {
    const target = clamp(motionTarget(motion, layout), 0, layout.maximum);
    const elapsed = now - motion.start;
    let isDone = progress(elapsed, motion.duration) === 1;
    if (isDone) this.left = target;
    else if (motion.kind === "snap") {
      const [left, velocity] = dampToward(motion.from, motion.velocity, target, Math.max(0, elapsed) / 1000, SNAP_RATE);
      isDone = Math.abs(left - target) < 0.1 && Math.abs(velocity) < 1;
      this.left = isDone ? target : left;
    } else {
      this.left = motion.from + (target - motion.from) * easeOutCubic(progress(elapsed, motion.duration));
    }
    if (!isDone) return;
    this.revealMotion = null;
    this.following = layout.maximum - target <= AT_END;
  }

  /** Scrolls so that the anchored point stays in place while the scale changes. */
  private keepAnchor({ content, travel, x }: ZoomAnchor, { leading, viewportWidth }: PanelStripLayout): void {
    let at = x;
    if (travel) {
      const { fromScale, fromX } = travel;
      at = fromX + (viewportWidth / 2 - fromX) * ((this.scale - fromScale) / (1 - fromScale));
      this.following = false;
    }
    this.left = content * this.scale + leading - at;
  }

  /** Returns the point of the row at an x of the viewport, as the distance from the first panel without the zoom. */
  private contentAt(x: number): number {
    return (this.left + x - (this.snapshot?.leading ?? 0)) / this.scale;
  }

  /** Makes a row that follows its end scroll there smoothly instead of jumping. */
  private easeToEnd(now: number): void {
    if (!this.following || this.reducedMotion) return;
    this.revealMotion = { kind: "end", from: this.left, start: now, duration: STRIP_TIMES.reveal };
  }

  private startOfMotion(now: number): number {
    return this.reducedMotion ? Number.NEGATIVE_INFINITY : now;
  }

  /** Anything new ends a pan or a pending snap. */
  private cancelPan(): void {
    this.snapAfterZoom = false;
    this.panning = false;
  }

  private entry(id: string): PanelEntry | undefined {
    return this.entries.find((entry) => entry.id === id);
  }

  private setLengths(lengths: Partial<StripLengths>): void {
    for (const name of ["viewportWidth", "gapStart", "gapEnd", "panelGap", "overflowGapEnd"] as const) {
      const length = lengths[name];
      if (length !== undefined) this.lengths[name] = requireNonNegative(length, name);
    }
  }
}

/** Returns the scroll position that centers a panel, even if the row can't be scrolled that far. */
export function centeringLeft({ left, width }: LaidOutPanel, { viewportWidth }: PanelStripLayout): number {
  return left + width / 2 - viewportWidth / 2;
}

function motionTarget(motion: FollowEndMotion | RevealMotion | SnapMotion, layout: PanelStripLayout): number {
  const { gapEnd, gapStart, maximum, panels, viewportWidth } = layout;
  const panel = motion.kind === "end" ? undefined : panels.find(({ id }) => id === motion.id);
  if (motion.kind === "end" || !panel) return maximum;
  if (motion.kind === "snap") return centeringLeft(panel, layout);
  if (panel.width > viewportWidth || motion.align === "start") return panel.left - gapStart;
  if (motion.align === "end") return panel.left + panel.width + gapEnd - viewportWidth;
  const reference = panels.find(({ id }) => id === motion.referenceId) ?? panel;
  return panel.left - viewportWidth / 2 + reference.width / 2 - motion.offset;
}

function requireNonNegative(value: number, name: string): number {
  if (!Number.isFinite(value) || value < 0) throw new RangeError(`${name} must be a finite number not below 0`);
  return value;
}
