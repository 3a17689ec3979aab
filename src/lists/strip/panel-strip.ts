/**
 * `<dovenix-panel-strip>`: the open folders of the manager page, side by side. Each child is a panel; the newest stands at
 * the right end. The lists add, present, reveal and remove panels here and ask whether somebody has touched the row since.
 * `PanelStripMotion` decides how everything moves; this element measures panels and draws the model's frames.
 */
import { callGuarded } from "../../core/errors/index.ts";
import { lang } from "../../core/texts/index.ts";
import { borderBoxWidth } from "./border-box-width.ts";
import { createFrameClock } from "./frame-clock.ts";
import { type PanelMode, requirePanelMode } from "./panel-entry.ts";
import { PanelPlaces } from "./panel-places.ts";
import {
  captureAgain,
  drawPanel,
  makeFrame,
  makeRecord,
  type PanelRecord,
  placeFrame,
  releaseRecord,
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

/** Attributes with a length in pixels, and what they are without it. */
const LENGTHS = { "gap-start": 40, "gap-end": 40, "overflow-gap-end": 0, "panel-gap": 0 };

/** How a motion ended. `cancelled`: the strip left the page, or somebody gave the panel up, before it came to rest. */
export interface MotionResult {
  cancelled: boolean;
}

export interface PresentOptions {
  /** "ordinary" unless said otherwise. */
  mode?: PanelMode;
  /** Whether the panel's content fades and slides in; true unless said otherwise. */
  effects?: boolean;
}

export interface RevealOptions {
  /** Where the panel comes to rest; "center" unless said otherwise. */
  align?: PanelAlign;
  /** How far right of the middle a centred panel stands, in pixels; 20 unless said otherwise, and 0 where the row snaps. */
  offset?: number;
  /** A panel that shall stay in view beside it, such as the one with the focus. */
  reference?: HTMLElement | null;
}

/** Room at the row's end for a panel that is still being made. */
export interface PanelReservation {
  readonly id: string;
  /** Resolves when the room is there. */
  readonly ready: Promise<MotionResult>;
  /** Gives the room back, unless a panel has taken it. */
  cancel(): void;
  /** Puts the panel into its room, as a "sequence" unless said otherwise. False when the room is taken or gone. */
  append(element: HTMLElement, options?: PresentOptions): boolean;
}

/** Taken before something slow; worth nothing once somebody has touched the row. */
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
  /** What other code scrolls the row through, wherever its positions live at the moment. */
  readonly scrollPort: StripScrollPort;

  /** Managed panels, in the order in which they came. */
  readonly records = new Map<HTMLElement, PanelRecord>();
  private readonly reservations = new Map<string, PendingReservation>();
  private serial = 0;
  private waiters: ((result: MotionResult) => void)[] = [];
  private observers: { disconnect(): void }[] = [];
  private sizes: ResizeObserver | undefined;

  /** The row's position lives in the model; otherwise the viewport scrolls by itself and the model follows. */
  gridMode = false;
  /** Rises whenever somebody takes the row into their hands. */
  inputRevision = 0;
  /** The viewport's own position when the strip last wrote or adopted it: any other one is somebody's scrolling. */
  private lastWrittenLeft = 0;
  /** The model's position that the viewport was last brought to. */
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

  /** The panels in their order on screen. */
  get panels(): HTMLElement[] {
    return ([...this.children] as HTMLElement[]).filter((child) => this.records.has(child));
  }

  /** The latest frame; undefined before there was one. */
  get state(): PanelStripFrame | undefined {
    return this.motion.snapshot;
  }

  /** Takes elements as new panels at the row's end. Resolves when the row has come to rest. */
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

  /** Takes one element as a new panel at the row's end. */
  appendPanel(element: HTMLElement, { mode = "ordinary", effects = true }: PresentOptions = {}): Promise<MotionResult> {
    return this.insertPanels([element], mode, effects);
  }

  /** Appends panels that come in one after the other. */
  appendPanelSequence(elements: readonly HTMLElement[]): Promise<MotionResult> {
    return this.insertPanels(elements, "sequence");
  }

  /** Lets a panel enter once more, now that it holds what it should; appends it when it is none yet. */
  presentPanel(
    element: HTMLElement,
    { mode = "ordinary", effects = true }: PresentOptions = {},
  ): Promise<MotionResult> {
    this.cancelColumnSnap();
    requirePanelMode(mode);
    const record = this.records.get(element);
    if (!record) return this.appendPanel(element, { mode, effects });
    captureAgain(record, effects);
    this.rearrange(mode, () => this.motion.present(record.id, record.width, mode));
    return this.whenSettled();
  }

  /** Makes room at the row's end for a panel of this width. */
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

  /** Takes a panel off the strip and off the page. */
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

  /** Lets go of panels that other code has taken off the strip. */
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
      // The document's order is that of the row.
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

  /** Changes which panels there are, or how much room they take. The others glide there unless it shall be instant. */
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
    // Together with the way to the row's end that this change may have begun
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

  /** Scrolls to the row's end and keeps it in view from then on. */
  scrollToEnd(options?: { animate?: boolean }): Promise<MotionResult> {
    this.cancelColumnSnap();
    this.syncPanels();
    this.motion.followEnd(options);
    return this.whenSettled();
  }

  /** Stops whatever moves by itself, as every input does. `away`: towards the row's beginning. */
  interrupt({ away = false } = {}): void {
    this.cancelColumnSnap();
    this.inputRevision++;
    this.motion.interrupt({ away });
  }

  /** Ends a pan where the row is, without a snap. */
  cancelColumnSnap(): void {
    this.input.cancelColumnSnap();
  }

  /** Taken before something slow, to know afterwards whether the row is still ours to move. */
  requestToken(): StripRequest {
    return { strip: this, revision: this.inputRevision };
  }

  /** Whether nobody has touched the row since the request was taken. */
  isRequestCurrent({ revision, strip }: StripRequest): boolean {
    return this.isConnected && strip === this && revision === this.inputRevision;
  }

  /** Resolves when nothing moves any more. Never rejects. */
  whenSettled(): Promise<MotionResult> {
    if (!this.motion.connected) return Promise.resolve({ cancelled: true });
    if (!this.state?.active) return Promise.resolve({ cancelled: false });
    return new Promise((resolve) => this.waiters.push(resolve));
  }

  private settle(result: MotionResult): void {
    for (const resolve of this.waiters.splice(0)) resolve(result);
  }

  /** The element that scrolls vertically around an element of the strip; null outside every panel that does so itself. */
  verticalScrollElementFor(element: Node): HTMLElement | null {
    return this.columns.scrollerOf(element);
  }

  /** The element that scrolls the row, where the row isn't moved by the model. */
  get scrollElement(): HTMLElement {
    return this.viewport;
  }

  /** The element that the vertical scroll bar stands for. */
  get verticalElement(): HTMLElement {
    return this.columns.verticalElement;
  }

  /** The panel that a node lies in. */
  recordOf(node: Node): PanelRecord | undefined {
    for (let element: Node | null = node; element && element !== this; element = element.parentNode) {
      const record = this.records.get(element as HTMLElement);
      if (record) return record;
    }
    return undefined;
  }

  /** The panel in the viewport's middle, or the nearest one. */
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

  /** Takes over where somebody has scrolled the viewport to since the strip last wrote it. Answers whether they have. */
  adoptScrolling(): boolean {
    const { clientWidth, scrollLeft, scrollWidth } = this.viewport;
    const way = scrollLeft - this.lastWrittenLeft;
    if (Math.abs(way) <= 1) return false;
    this.lastWrittenLeft = scrollLeft;
    // Further left than before, and yet at the end: the row has become shorter, and the browser has moved it, not people.
    if (way < 0 && scrollWidth - clientWidth - scrollLeft <= 1) {
      this.shownLeft = Number.NaN;
      return false;
    }
    this.motion.jumpTo(scrollLeft);
    return true;
  }

  /** Undoes a scroll that the strip hasn't taken over yet. Answers its direction, 0 when there was none. */
  takeBackScrolling(): number {
    const way = this.viewport.scrollLeft - this.lastWrittenLeft;
    if (Math.abs(way) <= 1) return 0;
    this.viewport.scrollLeft = this.lastWrittenLeft;
    return Math.sign(way);
  }

  /**
   * Only a position that the model itself has changed is written: any other difference is the first part of somebody's
   * scrolling, which a written position would end.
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

  /** Lets the row's height decide again. */
  clearHeight(): void {
    setStyle(this.surface, "height", "");
  }

  /** Scales the row about its top left corner; the space above and below it keeps its size. */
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
    this.sizes = new ResizeObserver((entries) => this.clock.duringFrame(() => this.takeSizes(entries)));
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

  /** Makes panels of children that other code has put into the strip, and lets go of those that it took. */
  private adoptChildren(): void {
    const added = ([...this.children] as HTMLElement[]).filter((child) => !this.records.has(child));
    if (added.length) void this.insertPanels(added, "instant");
    else this.syncPanels();
  }

  private takeSizes(entries: readonly ResizeObserverEntry[]): void {
    let isResized = false;
    for (const entry of entries) {
      callGuarded(() => {
        if (entry.target === this.viewport) isResized = true;
        else this.takeWidth(entry.target as HTMLElement, entry.borderBoxSize[0]?.inlineSize);
      }, undefined);
    }
    if (isResized) this.updateLayout();
    else this.syncScaledExtent();
    this.places.settle();
    this.scrollbars.sync();
    // There may be room for more of a list.
    if (isResized) this.dispatchEvent(new Event("scroll"));
  }

  private takeWidth(element: HTMLElement, width = borderBoxWidth(element)): void {
    const record = this.records.get(element);
    if (!record || width === record.width) return;
    resize(record, width);
    this.motion.resize(record.id, width);
  }

  /** Carries the attributes and the viewport's size into the model. */
  private updateLayout(): void {
    const snapEnabled = this.hasAttribute("snap-columns");
    const zoomEnabled = this.hasAttribute("pinch-zoom");
    // Where a telephone is turned, panels get other widths, and the same position would show other ones.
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
      for (const element of this.records.keys()) this.takeWidth(element);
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
    /** On the strip, with every frame that it draws. */
    "panel-strip-change": CustomEvent<PanelStripFrame>;
    /** On the strip: a click brings the row back to full size. */
    "panel-strip-zoom-start": Event;
    /** On the strip, for every frame in which rows glide or make room: what is tied to them follows. */
    "panel-strip-rows-move": Event;
  }
}
