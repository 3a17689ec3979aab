/**
 * Makes elements that can be dragged with the mouse draggable by touch: if a finger rests on an element and then moves,
 * it sends mouse events. A short touch remains a tap, and an early movement scrolls.
 */
import { plugin, q } from "../../core/q/index.ts";

/** How long a finger has to rest before it can drag, in milliseconds */
const HOLD_TIME = 600;

const CONTROLS = "input, textarea, select, button, [contenteditable='true']";

export interface TouchDragOptions {
  /**
   * Called when the finger has rested for `previewDelay` milliseconds. If it is given, the drag only starts when the
   * finger moves.
   */
  onPreview?(): void;
  onDragStart?(): void;
  previewDelay?: number;
  /** How far a finger has to move along either axis before it counts as a movement, in pixels */
  movementThreshold?: number;
  /** Continue a drag even if its element has left the page. */
  allowDetachedDrag?: boolean;
}

declare global {
  interface MouseEvent {
    /** The mouse event stands for a touch. */
    bookmarkTouchDrag?: boolean;
  }
}

declare module "../../core/q/index.ts" {
  interface QChain<Entry> {
    /** Makes the elements draggable by touch on devices with a touch screen. */
    touchhack(): this;
  }
}

/** Makes an element draggable by touch. Returns a function that ends this. */
export function attachTouchDrag(element: HTMLElement, options: TouchDragOptions = {}): () => void {
  const attached = new AbortController();
  const { signal } = attached;
  let gesture: Gesture | undefined;
  /** The click that follows a drag or a preview must not have any effect. */
  let swallowsClick = false;

  element.addEventListener(
    "touchstart",
    (event) => {
      swallowsClick = false;
      const [touch] = event.touches;
      const isOurs = event.touches.length === 1 && !event.defaultPrevented && !gesture;
      if (!touch || !isOurs || (event.target as Element).closest(CONTROLS)) return;
      gesture = new Gesture(element, touch, options, {
        ignoreNextClick() {
          swallowsClick = true;
        },
        end() {
          gesture = undefined;
        },
      });
    },
    { signal, capture: true, passive: false },
  );
  element.addEventListener("contextmenu", (event) => gesture && event.preventDefault(), { signal });
  // iPhones don't send this event before they show the menu of a link, or drag the link itself.
  element.style.setProperty("-webkit-touch-callout", "none");
  element.draggable = false;
  element.addEventListener(
    "click",
    (event) => {
      // Clicks made with the keyboard have a `detail` of 0.
      if (!swallowsClick || !event.detail) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      swallowsClick = false;
    },
    { signal, capture: true },
  );
  return () => {
    gesture?.end(true);
    attached.abort();
  };
}

interface GestureOwner {
  ignoreNextClick(): void;
  end(): void;
}

class Gesture {
  readonly #element: HTMLElement;
  readonly #options: TouchDragOptions;
  readonly #owner: GestureOwner;
  readonly #id: number;
  readonly #start: Touch;
  readonly #threshold: number;
  readonly #ended = new AbortController();
  readonly #timers: ReturnType<typeof setTimeout>[];
  /** The last touch point for which a mouse event was sent */
  #point: Touch;
  /** The finger has rested for long enough. */
  #isArmed = false;
  #isPreviewed = false;
  #isDragging = false;
  /** The window's listener has already handled this event when it reaches the element. */
  #lastEvent: TouchEvent | undefined;

  constructor(element: HTMLElement, touch: Touch, options: TouchDragOptions, owner: GestureOwner) {
    const { movementThreshold = 6, onPreview, previewDelay = 3000 } = options;
    this.#element = element;
    this.#options = options;
    this.#owner = owner;
    this.#id = touch.identifier;
    this.#start = this.#point = touch;
    this.#threshold = movementThreshold;
    this.#timers = [setTimeout(() => this.#arm(), HOLD_TIME)];
    if (onPreview) this.#timers.push(setTimeout(() => this.#preview(onPreview), previewDelay));
    this.#listen();
  }

  /** Ends the gesture, and with it the drag: either as a drop at the current position or as if it had never started. */
  end(isCanceled: boolean): void {
    if (this.#ended.signal.aborted) return;
    this.#ended.abort();
    for (const timer of this.#timers) clearTimeout(timer);
    this.#owner.end();
    if (!this.#isDragging) return;
    this.#owner.ignoreNextClick();
    this.#play(isCanceled ? "bookmarkdragcancel" : "mouseup", window);
  }

  #listen(): void {
    const { signal } = this.#ended;
    const options = { signal, capture: true, passive: false };
    const cancel = () => this.end(true);
    // An element that was removed from the page still receives its touches, but the window doesn't.
    const targets = this.#options.allowDetachedDrag ? [window, this.#element] : [window];
    for (const target of targets) {
      target.addEventListener("touchmove", (event) => this.#move(event as TouchEvent), options);
      for (const type of ["touchend", "touchcancel"]) {
        target.addEventListener(type, (event) => this.#lift(event as TouchEvent), options);
      }
    }
    window.addEventListener("touchstart", ({ touches }) => touches.length !== 1 && cancel(), options);
    window.addEventListener("blur", ({ target }) => target === window && cancel(), options);
    // Lists that open also dispatch this event, but theirs isn't trusted.
    window.addEventListener("resize", ({ isTrusted }) => isTrusted && cancel(), options);
    window.addEventListener("scroll", () => !this.#isDragging && cancel(), options);
    document.addEventListener("visibilitychange", () => document.hidden && cancel(), options);
  }

  #arm(): void {
    if (!this.#element.isConnected) this.end(true);
    else {
      this.#isArmed = true;
      if (!this.#options.onPreview && this.#startDrag()) this.#play("mousemove", window);
    }
  }

  #preview(onPreview: () => void): void {
    if (!this.#element.isConnected) this.end(true);
    else {
      this.#isPreviewed = true;
      this.#owner.ignoreNextClick();
      onPreview();
    }
  }

  /** Sends "mousedown". A drag starts if its default is prevented. */
  #startDrag(): boolean {
    this.#options.onDragStart?.();
    this.#isDragging = !this.#play("mousedown", this.#element);
    if (this.#isDragging) {
      this.#owner.ignoreNextClick();
      clearTimeout(this.#timers[1]);
    } else this.end(true);
    return this.#isDragging;
  }

  #move(event: TouchEvent): void {
    if (event === this.#lastEvent) return;
    this.#lastEvent = event;
    const [touch] = event.touches;
    const isPresent = this.#element.isConnected || (this.#isDragging && this.#options.allowDetachedDrag);
    if (!touch || event.touches.length !== 1 || touch.identifier !== this.#id || !isPresent) {
      this.end(true);
      return;
    }
    if (!this.#isDragging) {
      const { clientX, clientY } = this.#start;
      const distance = Math.max(Math.abs(touch.clientX - clientX), Math.abs(touch.clientY - clientY));
      if (distance < this.#threshold) return;
      // Otherwise the finger scrolls.
      const mayDrag = this.#options.onPreview && this.#isArmed && event.cancelable;
      if (!mayDrag) this.end(true);
      if (!mayDrag || !this.#startDrag()) return;
    }
    if (!event.cancelable) {
      this.end(true);
      return;
    }
    event.preventDefault();
    // The panel strip would otherwise follow the finger.
    event.stopPropagation();
    this.#point = touch;
    this.#play("mousemove", window);
  }

  #lift(event: TouchEvent): void {
    if (![...event.changedTouches].some(({ identifier }) => identifier === this.#id)) return;
    if ((this.#isDragging || this.#isPreviewed) && event.cancelable) event.preventDefault();
    this.end(event.type === "touchcancel");
  }

  /** Sends a mouse event. Returns false if its default was prevented. */
  #play(type: string, target: EventTarget): boolean {
    const { clientX, clientY, screenX, screenY } = this.#point;
    const place = { clientX, clientY, screenX, screenY };
    const event = new MouseEvent(type, { ...place, bubbles: true, cancelable: true, view: window, button: 0 });
    event.bookmarkTouchDrag = true;
    return target.dispatchEvent(event);
  }
}

/** Adds `touchhack` to `q`. */
export function installTouchDrag(): void {
  plugin("touchhack", function () {
    if (q.is_touch_device()) this.each((_index, element) => void attachTouchDrag(element));
    return this;
  });
}
