/**
 * `<dovenix-panel-strip>`: the open folders of the manager page, side by side. Each child is a panel; new panels are
 * added at the right end. The lists use it to add, present, reveal and remove panels, and to find out whether the user
 * has scrolled since. `PanelStripMotion` computes all positions; this element measures the panels and draws the model's
 * frames.
 *
 * In this folder, "the row" is the row of panels, not a row of a list.
 */
import { callGuarded } from "../../core/errors/index.ts";
import { lang } from "../../core/texts/index.ts";
import { borderBoxWidth } from "./border-box-width.ts";
import { createFrameClock } from "./frame-clock.ts";
import { type PanelMode, requirePanelMode } from "./panel-entry.ts";
import { PanelPlaces } from "./panel-places.ts";
import {
  drawPanel,
  makeFrame,
  makeRecord,
  type PanelRecord,
  placeFrame,
  releaseRecord,
  repeatEntry,
  resize,
  restoreEffects,
} from "./panel-record.ts";
import styles from "./panel-strip.css?inline";
import { type PanelAlign, type PanelStripFrame, PanelStripMotion } from "./panel-strip-motion.ts";
import { PanelStripScrollbars } from "./panel-strip-scrollbars.ts";
import { RowGlide } from "./row-glide.ts";
import { createScrollPort, type StripScrollPort } from "./scroll-port.ts";
import { setStyle } from "./set-style.ts";
import { StripColumns } from "./strip-columns.ts";
import { StripInput } from "./strip-input.ts";

/** Attributes with a length in pixels, and their default values */
const LENGTHS = { "gap-start": 40, "gap-end": 40, "overflow-gap-end": 0, "panel-gap": 0 };

/** How a motion ended. `cancelled`: the strip or the panel was removed before it came to rest. */
export interface MotionResult {
  cancelled: boolean;
}

export interface PresentOptions {
  /** Default: "ordinary" */
  mode?: PanelMode;
  /** Whether the panel's content fades and slides in. Default: true */
  effects?: boolean;
}

export interface RevealOptions {
  /** Where the panel comes to rest. Default: "center" */
  align?: PanelAlign;
  /** How far to the right of the center a panel comes to rest, in pixels. Default: 20, or 0 if the row snaps */
  offset?: number;
  /** A panel that should stay in view as well, such as the one with the focus. */
  reference?: HTMLElement | null;
}

/** Room at the row's end for a panel that is still being created */
export interface PanelReservation {
  readonly id: string;
  /** Resolves when there is enough room. */
  readonly ready: Promise<MotionResult>;
  /** Removes the room, unless a panel already uses it. */
  cancel(): void;
  /** Puts the panel into the room, by default as a "sequence". Returns false if the room is taken or was removed. */
  append(element: HTMLElement, options?: PresentOptions): boolean;
}

/** Taken before slow work; no longer current once the user has scrolled the strip. */
export interface StripRequest {
  readonly strip: PanelStrip;
  readonly revision: number;
}

interface PendingReservation extends PanelReservation {
  readonly frame: HTMLElement;
  resolveReady(result: MotionResult): void;
}

export class PanelStrip extends HTMLElement {
  static readonly observedAttributes = [
    ...Object.keys(LENGTHS),
    "reduced-motion",
    "touch",
    "pinch-zoom",
    "snap-columns",
    "aria-label",
  ];

  readonly viewport = part("viewport");
  readonly track = part("track");
  private readonly surface = part("surface");
  private readonly overviewCover = part("overview-cover");
  readonly clock = createFrameClock();
  readonly motion: PanelStripMotion;
  readonly columns: StripColumns;
  readonly places = new PanelPlaces(this);
  readonly scrollbars: PanelStripScrollbars;
  private readonly input: StripInput;
  private readonly glide = new RowGlide(this.track, this.clock);
  /** Other code scrolls the row through this, whether the model or the viewport holds its position. */
  readonly scrollPort: StripScrollPort;

  /** The panels of the strip, in the order in which they were added */
  readonly records = new Map<HTMLElement, PanelRecord>();
  private readonly reservations = new Map<string, PendingReservation>();
  private serial = 0;
  private waiters: ((result: MotionResult) => void)[] = [];
  private observers: { disconnect(): void }[] = [];
  private sizes: ResizeObserver | undefined;

  /** If true, the model has the row's position. Otherwise, the viewport scrolls by itself and the model follows. */
  gridMode = false;
  /** Increases with every input of the user. */
  inputRevision = 0;
  /** The viewport's position when the strip last wrote or read it. If it differs now, the user has scrolled. */
  private lastWrittenLeft = 0;
  /** The model's position that was last applied to the viewport */
  private shownLeft = Number.NaN;
  private shownScale = 1;
  private lastFrameLeft: number | undefined;

  constructor() {
    super();
    const root = this.attachShadow({ mode: "open" });
    const style = document.createElement("style");
    style.textContent = styles;
    this.viewport.tabIndex = 0;
    this.viewport.role = "region";
    this.overviewCover.hidden = true;
    this.surface.append(this.track, this.overviewCover);
    this.viewport.append(this.surface);
    root.append(style, this.viewport);

    this.motion = new PanelStripMotion({
      ...this.clock,
      render: (frame, interactive) => this.draw(frame, interactive),
    });
    this.columns = new StripColumns(this);
    this.scrollPort = createScrollPort(this);
    this.input = new StripInput(this);
    this.scrollbars = new PanelStripScrollbars({
      parent: root,
      viewport: this.viewport,
      host: this,
      scrollPort: this.scrollPort,
      onDragStart: (axis) => {
        if (axis === "y") this.columns.heldByScrollbar = this.columns.verticalElement;
        else {
          this.interrupt({ away: true });
          if (this.gridMode) this.motion.beginPan();
        }
      },
      onDragEnd: (axis) => {
        if (axis === "y") this.columns.heldByScrollbar = null;
        else if (this.gridMode) this.motion.endPan();
      },
    });
    this.input.coverOverview(this.overviewCover);
  }

  // ---------- Panels ----------

  /** The panels in their order on the screen */
  get panels(): HTMLElement[] {
    return ([...this.children] as HTMLElement[]).filter((child) => this.records.has(child));
  }

  /** The latest frame, undefined before the first one */
  get state(): PanelStripFrame | undefined {
    return this.motion.snapshot;
  }

  /** Adds elements as new panels at the row's end. Resolves when the row has come to rest. */
  insertPanels(elements: readonly HTMLElement[], mode: PanelMode, effects = true): Promise<MotionResult> {
    this.cancelColumnSnap();
    this.requireConnected();
    requirePanelMode(mode);
    this.requireNew(elements);
    this.rearrange(mode, () => {
      this.syncPanels();
      const records = elements.map((element) => {
        const frame = makeFrame();
        this.track.append(frame);
        const record = makeRecord(this.nextId(), element, frame, effects, () => {
          if (element.parentNode !== this) this.append(element);
        });
        this.adopt(record);
        return record;
      });
      this.motion.addPanels(records, mode);
    });
    return this.whenSettled();
  }

  /** Adds one element as a new panel at the row's end. */
  appendPanel(element: HTMLElement, { mode = "ordinary", effects = true }: PresentOptions = {}): Promise<MotionResult> {
    return this.insertPanels([element], mode, effects);
  }

  /** Appends panels that enter one after the other. */
  appendPanelSequence(elements: readonly HTMLElement[]): Promise<MotionResult> {
    return this.insertPanels(elements, "sequence");
  }

  /** Repeats the entry animation of a panel when its content is ready; adds the element if it isn't a panel yet. */
  presentPanel(
    element: HTMLElement,
    { mode = "ordinary", effects = true }: PresentOptions = {},
  ): Promise<MotionResult> {
    this.cancelColumnSnap();
    requirePanelMode(mode);
    const record = this.records.get(element);
    if (!record) return this.appendPanel(element, { mode, effects });
    repeatEntry(record, effects);
    this.rearrange(mode, () => this.motion.present(record.id, record.width, mode));
    return this.whenSettled();
  }

  /** Reserves room at the row's end for a panel of this width. */
  reservePanel(width: number): PanelReservation {
    this.cancelColumnSnap();
    if (!Number.isFinite(width) || width < 0) throw new RangeError("A reserved width must be finite and not below 0");
    this.requireConnected();
    this.syncPanels();

    const id = this.nextId();
    const frame = makeFrame();
    frame.classList.add("reserved");
    this.track.append(frame);
    let resolveReady!: (result: MotionResult) => void;
    const ready = new Promise<MotionResult>((resolve) => {
      resolveReady = resolve;
    });
    const reservation: PendingReservation = {
      id,
      frame,
      ready,
      resolveReady,
      cancel: () => {
        if (!this.reservations.delete(id)) return;
        frame.remove();
        this.motion.remove(id);
        resolveReady({ cancelled: true });
      },
      append: (element, options) => this.fill(reservation, element, options),
    };
    this.reservations.set(id, reservation);
    this.motion.addPanels([{ id, width }], "reserved");
    return reservation;
  }

  /** Removes a panel from the strip and the page. */
  removePanel(element: HTMLElement): void {
    if (!this.records.has(element)) return;
    this.releasePanel(element);
    element.remove();
  }

  /** Removes all panels. */
  clear(): void {
    this.cancelColumnSnap();
    this.input.clearPinch();
    for (const reservation of [...this.reservations.values()]) reservation.cancel();
    for (const panel of this.panels) this.removePanel(panel);
    this.motion.clear();
  }

  /** Forgets panels that other code has removed from the strip. */
  syncPanels(): void {
    for (const element of [...this.records.keys()]) if (element.parentNode !== this) this.releasePanel(element);
  }

  private fill(
    reservation: PendingReservation,
    element: HTMLElement,
    { mode = "sequence", effects = true }: PresentOptions = {},
  ): boolean {
    const { frame, id, resolveReady } = reservation;
    if (!this.reservations.has(id)) return false;
    requirePanelMode(mode);
    this.requireNew([element]);
    const record = makeRecord(id, element, frame, effects, () => {
      // The order in the document has to match the order in the row.
      const ids = this.motion.entries.map((entry) => entry.id);
      const later = new Set(ids.slice(ids.indexOf(id) + 1));
      this.insertBefore(element, this.panels.find((panel) => later.has(this.records.get(panel)!.id)) ?? null);
    });
    frame.classList.remove("reserved");
    this.reservations.delete(id);
    resolveReady({ cancelled: false });
    this.adopt(record);
    this.rearrange(mode, () => this.motion.present(id, record.width, mode));
    return true;
  }

  private adopt(record: PanelRecord): void {
    this.records.set(record.element, record);
    this.sizes?.observe(record.element);
  }

  private releasePanel(element: HTMLElement): void {
    this.cancelColumnSnap();
    const record = this.records.get(element);
    if (!record) return;
    this.sizes?.unobserve(element);
    if (this.columns.heldByScrollbar === record.frame) this.scrollbars.stop();
    releaseRecord(record);
    this.records.delete(element);
    this.rearrange("ordinary", () => this.motion.remove(record.id));
  }

  /**
   * Changes which panels there are, or how much room they take. The others glide to their new places, unless `mode` is
   * "instant".
   */
  private rearrange(mode: PanelMode, change: () => void): void {
    const { motion, state } = this;
    const before = motion.revealMotion;
    motion.batch(() => {
      change();
      this.places.settle();
    });
    if (mode === "instant" || this.hasAttribute("reduced-motion")) {
      this.glide.finish();
      return;
    }
    // In step with the scrolling to the row's end that this change may have started
    const begun = motion.revealMotion === before ? null : motion.revealMotion;
    this.glide.follow(state, motion.snapshot, begun?.start ?? this.clock.now());
  }

  private nextId(): string {
    this.serial++;
    return String(this.serial);
  }

  private requireConnected(): void {
    if (!this.isConnected) throw new Error("Connect the panel strip before inserting panels");
  }

  private requireNew(elements: readonly unknown[]): void {
    if (new Set(elements).size < elements.length) throw new TypeError("A panel can be inserted only once");
    for (const element of elements) {
      if (!(element instanceof HTMLElement)) throw new TypeError("A panel has to be an element");
      if (this.records.has(element)) throw new TypeError("The element is a panel of this strip already");
    }
  }

  // ---------- The row's position ----------

  /** Scrolls to a panel. Resolves when the row has come to rest. */
  reveal(element: HTMLElement, { reference, ...place }: RevealOptions = {}): Promise<MotionResult> {
    this.cancelColumnSnap();
    this.syncPanels();
    const record = this.records.get(element);
    const referenceId = reference ? this.records.get(reference)?.id : undefined;
    const middle = this.gridMode && { offset: 0 };
    if (record) this.motion.reveal(record.id, { ...middle, ...place, ...(referenceId && { referenceId }) });
    return this.whenSettled();
  }

  /** Scrolls to the row's end, and keeps it in view from then on. */
  scrollToEnd(options?: { animate?: boolean }): Promise<MotionResult> {
    this.cancelColumnSnap();
    this.syncPanels();
    this.motion.followEnd(options);
    return this.whenSettled();
  }

  /** Stops all animations, as every input does. `away` means towards the start of the row. */
  interrupt({ away = false } = {}): void {
    this.cancelColumnSnap();
    this.inputRevision++;
    this.motion.interrupt({ away });
  }

  /** Ends a pan without snapping. */
  cancelColumnSnap(): void {
    this.input.cancelColumnSnap();
  }

  /** Taken before slow work, to find out afterwards whether the user has scrolled in the meantime. */
  requestToken(): StripRequest {
    return { strip: this, revision: this.inputRevision };
  }

  /** Whether the user hasn't scrolled the strip since the request was taken. */
  isRequestCurrent({ revision, strip }: StripRequest): boolean {
    return this.isConnected && strip === this && revision === this.inputRevision;
  }

  /** Resolves when nothing is moving any more. Never rejects. */
  whenSettled(): Promise<MotionResult> {
    if (!this.motion.connected) return Promise.resolve({ cancelled: true });
    if (!this.state?.active) return Promise.resolve({ cancelled: false });
    return new Promise((resolve) => this.waiters.push(resolve));
  }

  private settle(result: MotionResult): void {
    for (const resolve of this.waiters.splice(0)) resolve(result);
  }

  /**
   * Returns the element that scrolls vertically around an element of the strip. If each panel scrolls separately,
   * returns null outside of the panels.
   */
  verticalScrollElementFor(element: Node): HTMLElement | null {
    return this.columns.scrollerOf(element);
  }

  /** The element that scrolls the row if the model doesn't move it */
  get scrollElement(): HTMLElement {
    return this.viewport;
  }

  /** The element that the vertical scrollbar belongs to */
  get verticalElement(): HTMLElement {
    return this.columns.verticalElement;
  }

  /** The panel that contains a node */
  recordOf(node: Node): PanelRecord | undefined {
    for (let element: Node | null = node; element && element !== this; element = element.parentNode) {
      const record = this.records.get(element as HTMLElement);
      if (record) return record;
    }
    return undefined;
  }

  /** The panel in the center of the viewport, or the nearest one */
  get activeRecord(): PanelRecord | null {
    const { state } = this;
    if (!state) return null;
    const middle = state.left + state.viewportWidth / 2;
    let nearest: PanelRecord | null = null;
    let smallest = Number.POSITIVE_INFINITY;
    for (const record of this.records.values()) {
      const panel = state.panels.find(({ id }) => id === record.id);
      if (!panel?.appearance.visible) continue;
      const distance = Math.max(panel.left - middle, middle - panel.left - panel.width, 0);
      if (distance < smallest) {
        smallest = distance;
        nearest = record;
      }
    }
    return nearest;
  }

  // ---------- Drawing ----------

  private draw(frame: PanelStripFrame, interactive: boolean): void {
    if (!this.gridMode && interactive && this.adoptScrolling()) return;
    const { scale } = frame;
    const previousScale = this.shownScale;
    this.shownScale = scale;

    const isOverview = this.hasAttribute("native-pinch-zoom") && scale < 1;
    this.overviewCover.hidden = !isOverview;
    this.track.inert = isOverview;
    this.surface.classList.toggle("scaled", scale !== 1);
    this.surface.classList.toggle("grid", this.gridMode);
    setStyle(this.surface, "width", `${this.gridMode ? frame.viewportWidth : frame.extent}px`);
    setStyle(this.track, "width", `${frame.extent / scale}px`);
    setStyle(this.track, "padding-left", `${frame.leading / scale}px`);
    this.drawPanels(frame);

    const hasSwitched = this.columns.update(this.gridMode && scale === 1);
    this.syncScaledExtent();
    if (interactive) {
      if (!this.gridMode) this.scrollNatively(frame.left);
      this.lastWrittenLeft = this.viewport.scrollLeft;
      if (scale !== previousScale) this.input.keepVerticalAnchor(scale);
    } else this.shownLeft = frame.left;
    this.columns.remember();

    this.scrollbars.setBusy(frame.automatic);
    this.scrollbars.sync();
    const hasMoved = this.lastFrameLeft !== undefined && this.lastFrameLeft !== frame.left;
    this.lastFrameLeft = frame.left;
    if (hasSwitched || (this.gridMode && hasMoved)) this.dispatchEvent(new Event("scroll"));
    if (!frame.active) this.settle({ cancelled: false });
    this.dispatchEvent(new CustomEvent("panel-strip-change", { detail: frame }));
  }

  /**
   * Reads the position if the user has scrolled the viewport since the strip last wrote it. Returns whether they have.
   */
  adoptScrolling(): boolean {
    const { clientWidth, scrollLeft, scrollWidth } = this.viewport;
    const way = scrollLeft - this.lastWrittenLeft;
    if (Math.abs(way) <= 1) return false;
    this.lastWrittenLeft = scrollLeft;
    // Further left than before, but at the end: the row has become shorter, so the browser has scrolled, not the user.
    if (way < 0 && scrollWidth - clientWidth - scrollLeft <= 1) {
      this.shownLeft = Number.NaN;
      return false;
    }
    this.motion.jumpTo(scrollLeft);
    return true;
  }

  /** Undoes scrolling that the strip hasn't read yet. Returns its direction, or 0 if there was none. */
  revertScrolling(): number {
    const way = this.viewport.scrollLeft - this.lastWrittenLeft;
    if (Math.abs(way) <= 1) return 0;
    this.viewport.scrollLeft = this.lastWrittenLeft;
    return Math.sign(way);
  }

  /**
   * Writes a position only if the model has changed it. Any other difference is the beginning of the user's scrolling,
   * which writing a position would stop.
   */
  private scrollNatively(left: number): void {
    if (Math.abs(left - this.shownLeft) <= 0.01) return;
    this.shownLeft = left;
    if (Math.abs(this.viewport.scrollLeft - left) > 0.01) this.viewport.scrollLeft = left;
  }

  private drawPanels(frame: PanelStripFrame): void {
    const panels = new Map(frame.panels.map((panel) => [panel.id, panel]));
    for (const { frame: element, id, resolveReady } of this.reservations.values()) {
      const panel = panels.get(id);
      if (!panel) continue;
      placeFrame(element, panel, frame.scale);
      if (panel.fraction === 1) resolveReady({ cancelled: false });
    }
    for (const record of this.records.values()) {
      const panel = panels.get(record.id);
      if (panel) drawPanel(record, panel, frame.scale);
    }
  }

  /** Lets the content determine the height of the row again. */
  clearHeight(): void {
    setStyle(this.surface, "height", "");
  }

  /** Scales the row from its top left corner. The space above and below it keeps its size. */
  private syncScaledExtent(): void {
    const scale = this.shownScale;
    const shift = this.gridMode ? `translateX(${-this.motion.left}px)` : "";
    if (scale === 1) {
      setStyle(this.track, "transform", shift);
      this.clearHeight();
      return;
    }
    const { paddingBottom, paddingTop } = getComputedStyle(this.track);
    const top = Number.parseFloat(paddingTop) || 0;
    const bottom = Number.parseFloat(paddingBottom) || 0;
    setStyle(this.track, "transform", `${shift} translateY(${top * (1 - scale)}px) scale(${scale})`.trim());
    setStyle(this.surface, "height", `${this.track.offsetHeight * scale + (top + bottom) * (1 - scale)}px`);
  }

  // ---------- On and off the page ----------

  connectedCallback(): void {
    this.syncPanels();
    this.sizes = new ResizeObserver((entries) => this.clock.duringFrame(() => this.handleResizes(entries)));
    for (const element of [this.viewport, ...this.records.keys()]) this.sizes.observe(element);
    const children = new MutationObserver(() => this.adoptChildren());
    children.observe(this, { childList: true });
    this.observers = [this.sizes, children];

    this.motion.batch(() => {
      this.adoptChildren();
      this.updateLayout();
    });
    this.motion.connect();
    this.scrollbars.connect();
    this.input.connect();
  }

  disconnectedCallback(): void {
    this.input.disconnect();
    this.inputRevision++;
    for (const reservation of [...this.reservations.values()]) reservation.cancel();
    for (const observer of this.observers) observer.disconnect();
    this.motion.disconnect();
    this.glide.finish();
    this.scrollbars.disconnect();
    for (const record of this.records.values()) restoreEffects(record);
    this.settle({ cancelled: true });
  }

  attributeChangedCallback(): void {
    if (!this.isConnected) return;
    this.updateLayout();
    this.input.syncListeners();
  }

  /** Registers children that other code has added to the strip, and releases those that it has removed. */
  private adoptChildren(): void {
    const added = ([...this.children] as HTMLElement[]).filter((child) => !this.records.has(child));
    if (added.length) void this.insertPanels(added, "instant");
    else this.syncPanels();
  }

  private handleResizes(entries: readonly ResizeObserverEntry[]): void {
    let isResized = false;
    for (const entry of entries) {
      callGuarded(() => {
        if (entry.target === this.viewport) isResized = true;
        else this.updateWidth(entry.target as HTMLElement, entry.borderBoxSize[0]?.inlineSize);
      }, undefined);
    }
    if (isResized) this.updateLayout();
    else this.syncScaledExtent();
    this.places.settle();
    this.scrollbars.sync();
    // A list may now have room for more rows.
    if (isResized) this.dispatchEvent(new Event("scroll"));
  }

  private updateWidth(element: HTMLElement, width = borderBoxWidth(element)): void {
    const record = this.records.get(element);
    if (!record || width === record.width) return;
    resize(record, width);
    this.motion.resize(record.id, width);
  }

  /** Passes the attributes and the viewport's size to the model. */
  private updateLayout(): void {
    const snapEnabled = this.hasAttribute("snap-columns");
    const zoomEnabled = this.hasAttribute("pinch-zoom");
    // When a phone is rotated, the panels change their widths, and the same scroll position would show other panels.
    const isTurned = snapEnabled !== this.gridMode;
    const middle = isTurned && (this.input.panelOfField ?? (this.motion.following ? null : this.activeRecord));
    if (isTurned) {
      const left = this.scrollPort.scrollLeft;
      this.interrupt();
      this.motion.jumpTo(left);
      this.gridMode = snapEnabled;
      if (snapEnabled) this.viewport.scrollLeft = 0;
      this.lastWrittenLeft = this.viewport.scrollLeft;
      this.shownLeft = Number.NaN;
    }
    if (!snapEnabled) this.cancelColumnSnap();
    if (!zoomEnabled) this.input.clearPinch();
    this.viewport.ariaLabel = this.getAttribute("aria-label") ?? lang("[[Open lists =opnlst]]");
    setStyle(this.track, "min-height", `${this.viewport.clientHeight}px`);
    const length = (name: keyof typeof LENGTHS) => Number(this.getAttribute(name) ?? LENGTHS[name]);
    this.motion.configure({
      viewportWidth: this.viewport.clientWidth,
      snapEnabled,
      zoomEnabled,
      gapStart: length("gap-start"),
      gapEnd: length("gap-end"),
      panelGap: length("panel-gap"),
      overflowGapEnd: length("overflow-gap-end"),
      reducedMotion: this.hasAttribute("reduced-motion"),
      touch: this.hasAttribute("touch"),
    });
    if (!middle) return;
    this.motion.batch(() => {
      for (const element of this.records.keys()) this.updateWidth(element);
      this.motion.reveal(middle.id, { offset: 0 });
    });
  }
}

function part(name: string): HTMLElement {
  const element = document.createElement("div");
  element.className = name;
  element.part.add(name);
  return element;
}

declare global {
  interface HTMLElementTagNameMap {
    "dovenix-panel-strip": PanelStrip;
  }
  interface HTMLElementEventMap {
    /** Dispatched on the strip for every frame that it draws */
    "panel-strip-change": CustomEvent<PanelStripFrame>;
    /** Dispatched on the strip when a click returns the row to full size */
    "panel-strip-zoom-start": Event;
    /**
     * On the strip, for every frame in which rows of a list move: elements that are attached to them have to follow.
     */
    "panel-strip-rows-move": Event;
  }
}
