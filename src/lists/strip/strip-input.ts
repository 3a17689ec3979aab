/**
 * User input on the panel strip: scrolling, the wheel, keys, clicks, touches. Any input stops the animations. Where the
 * strip snaps to panels, sideways input pans the model; everywhere else the browser scrolls.
 */
import type { PanelRecord } from "./panel-record.ts";
import type { PanelStrip } from "./panel-strip.ts";
import { PinchZoom } from "./pinch-zoom.ts";
import { TouchPan } from "./touch-pan.ts";
import { WHEEL_PAUSE, WheelAxis } from "./wheel-axis.ts";

const EDITABLE = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])';
/** How fast an arrow key pushes the row, in pixels per second. This is just enough to reach the next panel. */
const KEY_PUSH = 80;
const ARROW_STEP = 40;
/** The share of a panel's height that Page Up and Page Down scroll */
const PAGE_SHARE = 0.9;
const DEFAULT_LINE = 16;

export class StripInput {
  private readonly strip: PanelStrip;
  private readonly touchPan: TouchPan;
  private readonly pinch: PinchZoom;
  private readonly wheelAxis = new WheelAxis();
  private wheelPanning = false;
  private wheelTimer: ReturnType<typeof setTimeout> | undefined;
  /** The number of fingers on the strip */
  private touches = 0;
  /** The last position of the first finger while the browser scrolls */
  private touchX: number | undefined;
  /** The panel whose text is being edited. Where the browser follows the caret, only this panel scrolls. */
  private writtenIn: PanelRecord | undefined;
  /** The element that has the focus, or had it until the window lost it. */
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
    // Capture these events, because they don't bubble from the panels.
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

  /**
   * Adds the listeners that may call `preventDefault` only where the strip snaps or zooms, because the browser waits
   * for them before it scrolls.
   */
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

  /** The cover over the zoomed strip receives all clicks. */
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

  // ---------- Used by the strip ----------

  /** The panel that contains the focused text field. */
  get panelOfField(): PanelRecord | undefined {
    const field = document.activeElement?.closest(EDITABLE);
    return field ? this.strip.recordOf(field) : undefined;
  }

  /** Ends a pan by wheel or finger without snapping. */
  cancelColumnSnap(): void {
    clearTimeout(this.wheelTimer);
    this.wheelPanning = false;
    this.strip.columns.heldByPan = null;
    this.touchPan.drop();
    this.strip.motion.endPan(0, true);
  }

  /** Forgets a pinch and its anchored point. */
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
    // This has to happen before the browser scrolls to the caret: below a long paste, it couldn't scroll far enough.
    this.strip.places.settle(this.writtenIn);
    // After an undo the browser doesn't scroll at all, which would leave the field far above the window.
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
    // Within rows and buttons, these keys move the focus.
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
   * The browser scrolls the focused element into view at once. That would end an animation that leads there, and make
   * the strip jump. So the strip takes this scrolling back and animates there instead. Where panels snap, the browser
   * doesn't scroll. Vertically, only the panel itself moves.
   */
  private onFocusIn({ target }: FocusEvent): void {
    const isBack = target === this.focused;
    this.focused = target;
    const { gridMode, motion, state } = this.strip;
    const record = this.strip.recordOf(target as Node);
    const panel = state?.panels.find(({ id }) => id === record?.id);
    if (!record || !panel) return;
    if (gridMode) {
      // The focus returns to the same element when the window gets it back or a list is refreshed. The strip then stays
      // where the user left it.
      if (isBack) return;
      const start = panel.left - motion.left;
      const isInView = start >= 0 && start + panel.width <= state!.viewportWidth;
      if (!isInView && !motion.panning) motion.reveal(record.id, { offset: 0 });
      return;
    }
    this.strip.places.settle(record);
    const direction = this.strip.revertScrolling() || this.sideAhead(target as Element);
    if (!direction || motion.destination === record.id) return;
    motion.reveal(record.id, { align: direction > 0 ? "end" : "start" });
  }

  /**
   * A click outside all panels focuses the viewport. The focus is dropped again, so that keys continue from the last
   * row, as they do after a click outside a list. Doing so on "pointerdown" would end a text selection.
   */
  private leaveFocus(): void {
    const { viewport } = this.strip;
    if (viewport.matches(":focus-visible")) return;
    const selection = document.getSelection()!;
    const range = selection.isCollapsed ? undefined : selection.getRangeAt(0);
    viewport.blur();
    if (!range || !selection.isCollapsed) return;
    // Safari clears the selection, too. In a text field, selecting the text again would focus it.
    const { startContainer: start } = range;
    const holder = start instanceof Element ? start : start.parentElement;
    if (!holder?.closest(EDITABLE)) selection.addRange(range);
  }

  private onFocusOut({ relatedTarget }: FocusEvent): void {
    if (relatedTarget) this.focused = null;
  }

  /**
   * Where a visible element will be after the current animation: 1 beyond the right edge of the view, -1 beyond the
   * left one, 0 within it. Also 0 if the element isn't visible now.
   */
  private sideAhead(element: Element): number {
    const { left, right } = element.getBoundingClientRect();
    const view = this.strip.viewport.getBoundingClientRect();
    const sideAfter = (way: number) => Number(left - way >= view.right) - Number(right - way <= view.left);
    return sideAfter(0) ? 0 : sideAfter(this.strip.motion.remainingDistance);
  }

  // ---------- Presses, and touches that make the browser scroll ----------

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
    // Other code uses this touch, for example to drag a row.
    if (event.defaultPrevented) this.cancelColumnSnap();
    else if (!this.pinch.ownsTouches) this.touchPan.move(event);
  }

  private onSnapTouchEnd(event: TouchEvent): void {
    const isCancelled = event.type === "touchcancel";
    this.touches = isCancelled ? 0 : event.touches.length;
    if (this.pinch.ownsTouches || this.touches) return;
    this.touchPan.end(event, isCancelled);
  }

  /** Otherwise a pan would start to drag a row. */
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

/** The horizontal distance of a wheel event. Shift makes every wheel scroll sideways. */
function acrossOf({ deltaX, deltaY, shiftKey }: WheelEvent): number {
  return shiftKey && !deltaX ? deltaY : deltaX;
}

function swallow(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

/** How many pixels one unit of the wheel stands for, horizontally and vertically. */
function wheelUnits({ deltaMode }: WheelEvent, viewport: HTMLElement): [x: number, y: number] {
  if (deltaMode === WheelEvent.DOM_DELTA_PAGE) return [viewport.clientWidth, viewport.clientHeight];
  if (deltaMode === WheelEvent.DOM_DELTA_PIXEL) return [1, 1];
  const line = Number.parseFloat(getComputedStyle(viewport).lineHeight) || DEFAULT_LINE;
  return [line, line];
}
