/**
 * What people do to the panel strip: scrolling, the wheel, keys, presses, touches. Whatever they do stops everything that
 * moves by itself. Where the row snaps to panels, sideways input pans the model; everywhere else the browser scrolls.
 */
import type { PanelRecord } from "./panel-record.ts";
import type { PanelStrip } from "./panel-strip.ts";
import { PinchZoom } from "./pinch-zoom.ts";
import { TouchPan } from "./touch-pan.ts";
import { WHEEL_PAUSE, WheelAxis } from "./wheel-axis.ts";

const EDITABLE = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])';
/** How fast an arrow key pushes the row, in pixels a second: just enough to reach the next panel. */
const KEY_PUSH = 80;
const ARROW_STEP = 40;
/** The share of a panel's height by which a page key scrolls it. */
const PAGE_SHARE = 0.9;
const DEFAULT_LINE = 16;

export class StripInput {
  private readonly strip: PanelStrip;
  private readonly touchPan: TouchPan;
  private readonly pinch: PinchZoom;
  private readonly wheelAxis = new WheelAxis();
  private wheelPanning = false;
  private wheelTimer: ReturnType<typeof setTimeout> | undefined;
  /** How many fingers rest on the strip. */
  private touches = 0;
  /** Where the first finger was, while the browser scrolls. */
  private touchX: number | undefined;
  /** The panel in which somebody writes. Where the browser follows the caret, it alone is scrolled. */
  private writtenIn: PanelRecord | undefined;
  /** What has the focus, until people go on to something else on the page. */
  private focused: EventTarget | null = null;
  private listening: AbortController | undefined;
  private snapListening: AbortController | undefined;
  private pinchListening: AbortController | undefined;

  constructor(strip: PanelStrip) {
    this.strip = strip;
    this.touchPan = new TouchPan(strip);
    this.pinch = new PinchZoom(strip);
  }

  // ---------- Listeners ----------

  connect(): void {
    this.listening = new AbortController();
    const { signal } = this.listening;
    const { viewport } = this.strip;
    const watching = { passive: true, signal };
    // Capturing: the panels' own scrolling doesn't bubble.
    viewport.addEventListener("scroll", (event) => this.onScroll(event), { ...watching, capture: true });
    viewport.addEventListener("wheel", (event) => this.onWheel(event), watching);
    viewport.addEventListener("pointerdown", (event) => this.onPointer(event), watching);
    viewport.addEventListener("keydown", (event) => this.onKeyDown(event), { signal });
    viewport.addEventListener("click", () => this.leaveFocus(), watching);
    viewport.addEventListener("input", (event) => this.onInput(event as InputEvent), watching);
    viewport.addEventListener("focusin", (event) => this.onFocusIn(event), watching);
    viewport.addEventListener("focusout", (event) => this.onFocusOut(event), watching);
    viewport.addEventListener("touchstart", (event) => this.onTouchStart(event), watching);
    viewport.addEventListener("touchmove", (event) => this.onTouchMove(event), watching);
    for (const type of ["keydown", "pointerdown", "wheel"]) {
      document.addEventListener(type, (event) => this.noteWriting(event), { ...watching, capture: true });
    }
    this.syncListeners();
  }

  disconnect(): void {
    this.wheelAxis.reset();
    this.cancelColumnSnap();
    this.touches = 0;
    for (const listening of [this.listening, this.snapListening, this.pinchListening]) listening?.abort();
    this.snapListening = undefined;
    this.pinchListening = undefined;
    this.pinch.clear();
  }

  /** Listens to input that it may prevent only where the row snaps or zooms: the browser's scrolling waits for the answer. */
  syncListeners(): void {
    const { strip } = this;
    const active = { capture: true, passive: false };
    const wants = (name: string) => strip.isConnected && strip.hasAttribute(name);

    if (wants("snap-columns") !== !!this.snapListening) {
      this.snapListening?.abort();
      this.wheelAxis.reset();
      this.snapListening = wants("snap-columns") ? new AbortController() : undefined;
      if (this.snapListening) {
        const options = { ...active, signal: this.snapListening.signal };
        const wheelOptions = { passive: false, signal: options.signal };
        strip.viewport.addEventListener("wheel", (event) => this.onSnapWheel(event), wheelOptions);
        strip.addEventListener("touchstart", (event) => this.onSnapTouchStart(event), options);
        strip.addEventListener("touchmove", (event) => this.onSnapTouchMove(event), options);
        strip.addEventListener("touchend", (event) => this.onSnapTouchEnd(event), options);
        strip.addEventListener("touchcancel", (event) => this.onSnapTouchEnd(event), options);
        strip.addEventListener("pointermove", (event) => this.onPanPointerMove(event), options);
        strip.addEventListener("click", (event) => this.onPanClick(event), options);
      }
    }
    if (wants("pinch-zoom") !== !!this.pinchListening) {
      this.pinchListening?.abort();
      this.pinchListening = wants("pinch-zoom") ? new AbortController() : undefined;
      if (this.pinchListening) {
        const options = { ...active, signal: this.pinchListening.signal };
        const { viewport } = strip;
        viewport.addEventListener("touchstart", (event) => this.pinch.start(event), options);
        viewport.addEventListener("touchmove", (event) => this.pinch.move(event), options);
        viewport.addEventListener("touchend", (event) => this.onPinchEnd(event), options);
        viewport.addEventListener("touchcancel", (event) => this.onPinchEnd(event), options);
        viewport.addEventListener("click", (event) => this.onZoomClick(event), options);
      }
    }
  }

  /** The cover over the zoomed row takes every press for itself. */
  coverOverview(cover: HTMLElement): void {
    cover.addEventListener("pointerdown", (event) => {
      if (event.pointerType !== "touch") this.pinch.suppressClick = false;
      this.onPointer(event);
      event.stopPropagation();
    });
    for (const type of ["mousedown", "contextmenu"]) {
      cover.addEventListener(type, (event) => {
        event.preventDefault();
        event.stopPropagation();
      });
    }
  }

  // ---------- What the strip asks for ----------

  /** The panel with the field in which somebody writes, or is about to. */
  get panelOfField(): PanelRecord | undefined {
    const field = document.activeElement?.closest(EDITABLE);
    return field ? this.strip.recordOf(field) : undefined;
  }

  /** Ends a pan by wheel or finger where the row is. */
  cancelColumnSnap(): void {
    clearTimeout(this.wheelTimer);
    this.wheelPanning = false;
    this.strip.columns.heldByPan = null;
    this.touchPan.drop();
    this.strip.motion.endPan(0, true);
  }

  /** Forgets a pinch and what it held in place. */
  clearPinch(): void {
    this.pinch.clear();
  }

  keepVerticalAnchor(scale: number): void {
    this.pinch.keepAnchor(scale);
  }

  // ---------- Scrolling ----------

  private onScroll({ target }: Event): void {
    const { strip } = this;
    const { columns, scrollbars } = strip;
    if (target !== strip.viewport) {
      const record = columns.isOn && [...strip.records.values()].find(({ frame }) => frame === target);
      if (!record) return;
      const { scrollTop } = record.frame;
      const hasMoved = record.scrollTop !== scrollTop;
      record.scrollTop = scrollTop;
      if (hasMoved && record === strip.activeRecord) scrollbars.flash();
      scrollbars.sync();
    } else {
      const { scrollTop } = strip.viewport;
      const isAcross = !strip.gridMode && strip.adoptScrolling();
      const isDown = scrollTop !== columns.lastTop;
      columns.lastTop = scrollTop;
      if (isAcross || isDown) scrollbars.flash();
      strip.places.settle(this.writtenIn);
      if (isDown && !isAcross) scrollbars.sync();
    }
    strip.dispatchEvent(new Event("scroll"));
  }

  private noteWriting({ target, type }: Event): void {
    const isInText = type === "keydown" && target instanceof Element && target.closest(EDITABLE);
    this.writtenIn = isInText ? this.strip.recordOf(target) : undefined;
  }

  private onInput({ inputType, target }: InputEvent): void {
    // Before the browser scrolls to the caret, which it couldn't do far enough below a long paste.
    this.strip.places.settle(this.writtenIn);
    // After undoing one it doesn't scroll at all, and the field would be left far above the window.
    if (inputType?.startsWith("history")) (target as Element).scrollIntoView({ block: "nearest" });
  }

  private onWheel(event: WheelEvent): void {
    if (this.strip.gridMode) return;
    const across = acrossOf(event);
    if (across || this.strip.motion.revealMotion?.kind === "snap") this.strip.interrupt({ away: across < 0 });
  }

  private onSnapWheel(event: WheelEvent): void {
    const { motion, scrollbars, viewport } = this.strip;
    if (this.touches || this.pinch.ownsTouches || scrollbars.isDragging) return;
    const across = acrossOf(event);
    const down = event.shiftKey ? 0 : event.deltaY;
    if (!across && !down) return;
    const [unitX, unitY] = wheelUnits(event, viewport);
    const x = across * unitX;
    if (this.wheelAxis.of(x, down * unitY, this.strip.clock.now()) === "y") {
      this.endWheelPan();
      return;
    }
    event.preventDefault();
    if (!this.wheelPanning && x) {
      this.strip.interrupt({ away: x < 0 });
      this.wheelPanning = motion.beginPan();
    }
    if (!this.wheelPanning) return;
    motion.panTo(motion.left + x);
    scrollbars.flash();
    clearTimeout(this.wheelTimer);
    this.wheelTimer = setTimeout(() => this.endWheelPan(), WHEEL_PAUSE);
  }

  private endWheelPan(): void {
    clearTimeout(this.wheelTimer);
    if (!this.wheelPanning) return;
    this.wheelPanning = false;
    this.strip.motion.endPan();
  }

  private onKeyDown(event: KeyboardEvent): void {
    const { key, target } = event;
    const { columns, gridMode, motion, state, viewport } = this.strip;
    if (event.altKey || event.ctrlKey || event.metaKey) return;
    if (target instanceof Element && target.closest(EDITABLE)) return;

    const isArrow = key === "ArrowUp" || key === "ArrowDown";
    if (columns.isOn && target === viewport && (isArrow || ["PageUp", "PageDown", " "].includes(key))) {
      event.preventDefault();
      const panel = columns.verticalElement;
      const isUp = key.endsWith("Up") || (key === " " && event.shiftKey);
      panel.scrollTop += (isArrow ? ARROW_STEP : PAGE_SHARE * panel.clientHeight) * (isUp ? -1 : 1);
      return;
    }

    if (!["ArrowLeft", "ArrowRight", "Home", "End"].includes(key)) return;
    // Rows and buttons lead from one to the next with them.
    if (key.startsWith("Arrow") && target instanceof Element && target.closest(".captureFocus")) return;
    const isBack = key === "ArrowLeft" || key === "Home";
    this.strip.interrupt({ away: isBack });
    if (!gridMode) return;
    event.preventDefault();
    if (key.startsWith("Arrow")) motion.snapToNearest(isBack ? -KEY_PUSH : KEY_PUSH);
    else if (motion.beginPan()) {
      motion.panTo(isBack ? 0 : (state?.maximum ?? 0));
      motion.endPan();
    }
  }

  /**
   * The browser has put what got the focus into view at once: it would end a motion that leads there, and tear the row
   * away from under people's eyes. The row travels there instead. Panels that snap aren't scrolled by the browser at all.
   * Up and down, only the panel itself goes there.
   */
  private onFocusIn({ target }: FocusEvent): void {
    const isBack = target === this.focused;
    this.focused = target;
    const { gridMode, motion, state } = this.strip;
    const record = this.strip.recordOf(target as Node);
    const panel = state?.panels.find(({ id }) => id === record?.id);
    if (!record || !panel) return;
    if (gridMode) {
      // With the window, or once a list has been brought up to date: people find the row as they have left it.
      if (isBack) return;
      const start = panel.left - motion.left;
      const isInView = start >= 0 && start + panel.width <= state!.viewportWidth;
      if (!isInView && !motion.panning) motion.reveal(record.id, { offset: 0 });
      return;
    }
    this.strip.places.settle(record);
    const direction = this.strip.takeBackScrolling() || this.sideAhead(target as Element);
    if (!direction || motion.isHeadingFor(record.id)) return;
    motion.reveal(record.id, { align: direction > 0 ? "end" : "start" });
  }

  /**
   * A press beside everything leads the focus to the viewport. Keys are to go on from the last row, as after a press beside the
   * lists. During the press it would end the choice of a text.
   */
  private leaveFocus(): void {
    const { viewport } = this.strip;
    if (!viewport.matches(":focus-visible")) viewport.blur();
  }

  private onFocusOut({ relatedTarget }: FocusEvent): void {
    if (relatedTarget) this.focused = null;
  }

  /** On which side an element leaves the window while the row goes on by itself: 1 behind its end, -1 before its beginning, 0 if it stays. */
  private sideAhead(element: Element): number {
    const { left, right } = element.getBoundingClientRect();
    const view = this.strip.viewport.getBoundingClientRect();
    const sideAfter = (way: number) => Number(left - way >= view.right) - Number(right - way <= view.left);
    return sideAfter(0) ? 0 : sideAfter(this.strip.motion.wayAhead);
  }

  // ---------- Presses, and touches that the browser scrolls with ----------

  private get snaps(): boolean {
    return this.strip.hasAttribute("snap-columns");
  }

  private onPointer({ pointerType }: PointerEvent): void {
    if ((pointerType === "touch" && this.snaps) || this.pinch.ownsTouches) return;
    this.touchPan.suppressClick = false;
    this.strip.interrupt();
  }

  private onTouchStart({ touches }: TouchEvent): void {
    this.touches = touches.length;
    if (this.pinch.ownsTouches || this.snaps) return;
    this.touchX = touches[0]?.clientX;
    this.strip.interrupt();
  }

  private onTouchMove({ touches }: TouchEvent): void {
    if (this.pinch.ownsTouches || this.snaps) return;
    const x = touches[0]?.clientX;
    if (x !== undefined && this.touchX !== undefined && x !== this.touchX) {
      this.strip.interrupt({ away: x > this.touchX });
    }
    this.touchX = x;
  }

  // ---------- Touches on a row that snaps ----------

  private onSnapTouchStart(event: TouchEvent): void {
    this.wheelAxis.reset();
    this.touches = event.touches.length;
    if (this.pinch.ownsTouches || event.touches.length !== 1) {
      this.cancelColumnSnap();
      return;
    }
    const [target] = event.composedPath();
    if (!this.strip.scrollbars.contains(target)) this.touchPan.begin(event.touches[0]!, target);
  }

  private onSnapTouchMove(event: TouchEvent): void {
    // Somebody else makes something of the finger: a row that is dragged.
    if (event.defaultPrevented) this.cancelColumnSnap();
    else if (!this.pinch.ownsTouches) this.touchPan.move(event);
  }

  private onSnapTouchEnd(event: TouchEvent): void {
    const isCancelled = event.type === "touchcancel";
    this.touches = isCancelled ? 0 : event.touches.length;
    if (this.pinch.ownsTouches || this.touches) return;
    this.touchPan.end(event, isCancelled);
  }

  /** Rows would take a pan for the beginning of a drag. */
  private onPanPointerMove(event: PointerEvent): void {
    if (event.pointerType === "touch" && this.touchPan.hasDirection) event.stopPropagation();
  }

  private onPanClick(event: MouseEvent): void {
    if (this.touchPan.suppressClick && event.detail) swallow(event);
  }

  // ---------- Zoom ----------

  private onPinchEnd(event: TouchEvent): void {
    const isCancelled = event.type === "touchcancel";
    if (!this.pinch.end(event, isCancelled)) return;
    this.touches = isCancelled ? 0 : event.touches.length;
    if (!this.touches) this.touchX = undefined;
  }

  private onZoomClick(event: MouseEvent): void {
    const isFullSize = (this.strip.state?.scale ?? 1) >= 1;
    if (!event.detail && isFullSize) return;
    if (this.pinch.suppressClick || (this.snaps && this.touchPan.suppressClick)) swallow(event);
    else if (!isFullSize) this.pinch.zoomIn(event);
  }
}

/** How far the wheel turns sideways; Shift makes every wheel turn sideways. */
function acrossOf({ deltaX, deltaY, shiftKey }: WheelEvent): number {
  return shiftKey && !deltaX ? deltaY : deltaX;
}

function swallow(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

/** The pixels of one unit of the wheel, sideways and down. */
function wheelUnits({ deltaMode }: WheelEvent, viewport: HTMLElement): [x: number, y: number] {
  if (deltaMode === WheelEvent.DOM_DELTA_PAGE) return [viewport.clientWidth, viewport.clientHeight];
  if (deltaMode === WheelEvent.DOM_DELTA_PIXEL) return [1, 1];
  const line = Number.parseFloat(getComputedStyle(viewport).lineHeight) || DEFAULT_LINE;
  return [line, line];
}
