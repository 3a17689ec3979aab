/**
 * Clicks and touches outside an open bar close it, unless a finger scrolls there or starts to drag a row onto it. While
 * a shortcut's popup is open, a touch outside it only closes the popup.
 */
import { AppState, account } from "../../server/state/index.ts";
import type { QuickBar } from "./quick-bar.ts";
import { TOUCH_TOLERANCE } from "./shortcut-pointer.ts";

/** The maximum duration and movement of a tap, in milliseconds and pixels */
const TAP_TIME = 500;
const TREMBLING = 6;
/** How long another shortcut has to be held until its popup opens */
const HOLD_TIME = 500;

const GESTURE = [
  ...["pointerdown", "pointermove", "pointerup", "pointercancel", "touchstart", "touchmove", "touchend"],
  ...["touchcancel", "mousedown", "mouseup", "click"],
];
const ENDS: ReadonlySet<string> = new Set(["touchend", "touchcancel", "pointerup", "pointercancel"]);

/** Popovers and dialogs belong to what has opened them, such as the popup. */
const OVER_PAGE = ":popover-open, [aria-modal='true'], #hard_message_backdrop";

interface Tap {
  x: number;
  y: number;
  id: number;
  startedAt: number;
  moved: boolean;
}

interface Point {
  clientX: number;
  clientY: number;
}

/** A touch that only closes the popup. All of its events are captured, including the click. */
interface Capture {
  ended: boolean;
  point?: Point;
  timer?: ReturnType<typeof setTimeout>;
}

export class OutsidePresses {
  /** While a finger is on a row, the bar doesn't change, because a drag may start. */
  pendingDragPress = false;
  readonly #bar: QuickBar;
  #tap: Tap | undefined;
  #capture: Capture | undefined;

  constructor(bar: QuickBar, signal: AbortSignal) {
    this.#bar = bar;
    const options = { capture: true, passive: false, signal };
    for (const type of GESTURE) window.addEventListener(type, (event) => this.#captureTouch(event as UIEvent), options);
    document.addEventListener("pointerdown", (event) => this.#press(event), { signal });
    document.addEventListener("pointermove", (event) => this.#move(event), { signal });
    for (const type of ["pointerup", "pointercancel"] as const) {
      document.addEventListener(type, (event) => this.#release(event), { signal });
    }
    for (const type of ["blur", "pagehide"]) {
      window.addEventListener(type, (event) => event.target === window && this.#leave(event), { signal });
    }
    signal.addEventListener("abort", () => this.#endCapture());
  }

  forgetTap(): void {
    this.#tap = undefined;
  }

  #press(event: PointerEvent): void {
    const bar = this.#bar;
    const { button, clientX: x, clientY: y, isPrimary, pointerId: id, pointerType } = event;
    const target = event.target as Element;
    clearTimeout(bar.hover.timer);
    if (account.settingsOpen) {
      bar.edge.endSwipe();
      this.forgetTap();
      return;
    }
    if (target.closest(OVER_PAGE)) return;
    const isFinger = isPrimary && pointerType === "touch";
    if (bar.dragBarOpen !== undefined || (isFinger && bar.isOpen && bar.edge.isEdge(x))) return;
    const tap = { x, y, id, startedAt: Date.now(), moved: false };
    if (AppState.touch && bar.isOpen && !button && target.closest("#menuStack .menuItem")) {
      bar.holdBarForTouchDrag();
      this.pendingDragPress = true;
      if (isFinger) this.#tap = tap;
    } else if (bar.template.contains(target)) bar.keyboard.clearKeyboardAccess();
    else if (bar.edge.edgeButton.contains(target) || bar.preview.root?.contains(target)) return;
    else if (isFinger && !button && bar.isOpen) this.#tap = tap;
    else if (bar.isOpen) bar.dismiss();
  }

  #move({ clientX, clientY, pointerId }: PointerEvent): void {
    const tap = this.#tap;
    if (account.settingsOpen) {
      this.#bar.edge.endSwipe();
      this.forgetTap();
    } else if (tap?.id === pointerId && isAway(tap.x - clientX, tap.y - clientY, TREMBLING)) {
      tap.moved = true;
      if (this.pendingDragPress) this.#bar.releaseTouchDragHold();
    }
  }

  #release({ pointerId, pointerType, type }: PointerEvent): void {
    const bar = this.#bar;
    const tap = this.#tap?.id === pointerId ? this.#tap : undefined;
    if (tap) this.forgetTap();
    const wasPress = this.pendingDragPress;
    if (wasPress) bar.releaseTouchDragHold();
    const isTap = tap && !tap.moved && Date.now() - tap.startedAt <= TAP_TIME && bar.dragBarOpen === undefined;
    if (type === "pointercancel") {
      if (wasPress && !bar.touchBarOpen) bar.dismiss();
    } else if (pointerType === "touch" ? isTap : wasPress) bar.dismiss();
  }

  #leave(event: Event): void {
    const wasPress = this.pendingDragPress;
    this.#endCapture();
    this.#bar.edge.endSwipe();
    this.forgetTap();
    if (wasPress) this.#bar.releaseTouchDragHold();
    if ((wasPress && !this.#bar.touchBarOpen) || event.type === "pagehide") this.#bar.dismiss();
  }

  #captureTouch(event: UIEvent): void {
    const { type } = event;
    const pointer = event instanceof PointerEvent ? event : undefined;
    const isPress = type === "touchstart" || type === "pointerdown";
    if ((type === "pointerdown" && pointer!.isPrimary) || (type === "touchstart" && this.#capture?.ended)) {
      this.#endCapture();
    }
    if (!this.#capture) {
      const isTouch = type === "touchstart" || (type === "pointerdown" && pointer!.pointerType === "touch");
      const { preview } = this.#bar;
      const target = event.target as Element;
      if (!isTouch || !preview.isOpen || preview.root?.contains(target) || target.closest(OVER_PAGE)) return;
      this.#beginCapture(event);
    }
    const capture = this.#capture!;
    // `detail` is 0 for clicks made with the keyboard.
    if (type === "click" && !event.detail) {
      this.#endCapture();
      return;
    }
    const point = pointOf(event);
    const isMove = type === "touchmove" || type === "pointermove";
    const hasMoved =
      isMove &&
      point &&
      capture.point &&
      isAway(point.clientX - capture.point.clientX, point.clientY - capture.point.clientY, TOUCH_TOLERANCE);
    const isSecond = isPress && (pointer ? !pointer.isPrimary : (event as TouchEvent).touches.length > 1);
    if (hasMoved || isSecond || ENDS.has(type)) clearTimeout(capture.timer);
    if (ENDS.has(type)) capture.ended = true;
    if (event.cancelable) event.preventDefault();
    event.stopPropagation();
    if (type === "click") this.#endCapture();
  }

  #beginCapture(event: UIEvent): void {
    const { hover, items, preview } = this.#bar;
    const capture: Capture = { ended: false };
    this.#capture = capture;
    this.forgetTap();
    clearTimeout(hover.timer);
    preview.close();
    const element = (event.target as Element).closest<HTMLElement>(".quick-bar-item.bookmark");
    const item = items.itemOf(element);
    if (!element || !item) return;
    capture.point = pointOf(event);
    capture.timer = setTimeout(() => {
      const isHeld = this.#capture === capture && !capture.ended && element.isConnected;
      if (isHeld) preview.open(item, element, { sticky: true });
    }, HOLD_TIME);
  }

  #endCapture(): void {
    clearTimeout(this.#capture?.timer);
    this.#capture = undefined;
  }
}

function isAway(dx: number, dy: number, distance: number): boolean {
  return Math.abs(dx) >= distance || Math.abs(dy) >= distance;
}

function pointOf(event: UIEvent): Point | undefined {
  if (event instanceof MouseEvent) return event;
  const { changedTouches, touches } = event as TouchEvent;
  return touches[0] ?? changedTouches[0];
}
