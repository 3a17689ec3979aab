/**
 * Horizontal scrolling of the path: its end stays in view while it grows, focused controls are scrolled into view, it
 * can be dragged with the mouse, and there is a scrollbar at its lower edge.
 */
import { isMotionReduced } from "../../core/preferences/index.ts";
import { attachInlineScrollbar, observeLayoutChanges } from "../../core/scroll/index.ts";
import { dragScrollPosition, isHorizontalDrag, scrollToReveal } from "./path-geometry.ts";
import { FOLDER_NAVIGATOR as BASE } from "./types.ts";

/** Within this distance, the path counts as scrolled to its end. */
const END_ZONE = 8;
const EASING_TIME = 380;
const MIN_THUMB_LENGTH = 24;
/** How much longer the thread behind the scrollbar's thumb is */
const OVERHANG = 0.75;
/** The width of the fade at an end that can be scrolled further */
const FADE = 28;
const DRAGGING = "is-path-drag-scrolling";
/** A class of the frame if the names alone don't fit */
const LONG = "is-long";

export const maxScroll = ({ clientWidth, scrollWidth }: Element): number => Math.max(0, scrollWidth - clientWidth);

export class PathScroll {
  readonly #scroll: HTMLElement;
  readonly #frame: HTMLElement;
  #easing = 0;
  #isAtEnd = true;
  #attached: AbortController | undefined;

  constructor(scroll: HTMLElement, frame: HTMLElement) {
    // Touches scroll the path instead of the surrounding strip.
    scroll.dataset["keepsTouches"] = "";
    this.#scroll = scroll;
    this.#frame = frame;
  }

  /** Called when the navigator is connected; `detach` ends it. */
  attach(): void {
    this.detach();
    const attached = new AbortController();
    const { signal } = attached;
    this.#attached = attached;
    const [scroll, frame] = [this.#scroll, this.#frame];
    const ends = [attachInlineScrollbar(scroll, "x"), followScroll(scroll, frame)];
    dragWithMouse(scroll, frame, signal);
    scroll.addEventListener("scroll", () => this.#noteEnd(), { passive: true, signal });
    // A path that has never been visible has no width to scroll. Later, the field after it may change its width.
    ends.push(observeLayoutChanges(scroll, () => this.#isAtEnd && !this.#easing && this.#toEnd()));
    signal.addEventListener("abort", () => {
      for (const end of ends) end();
      this.stopEasing();
    });
  }

  detach(): void {
    this.#attached?.abort();
    this.#attached = undefined;
  }

  /**
   * Changes the content of the path. If it was scrolled to its end, it stays there or scrolls smoothly; otherwise it
   * doesn't move.
   */
  change(draw: () => void, easesToEnd: boolean): void {
    const wasAtEnd = this.#isAtEnd;
    draw();
    if (easesToEnd) this.#easeToEnd();
    else if (wasAtEnd) this.#toEnd();
  }

  /** Scrolls a control of the path into view, if it is in the scrolling part. */
  reveal(control: HTMLElement): void {
    const scroll = this.#scroll;
    if (control === scroll || !scroll.contains(control)) return;
    const item = control.getBoundingClientRect();
    const view = scroll.getBoundingClientRect();
    const { scrollLeft } = scroll;
    const target = scrollToReveal([item.left, item.right], [view.left, view.right], scrollLeft, maxScroll(scroll));
    if (Math.abs(target - scrollLeft) < 1) return;
    this.stopEasing();
    scroll.scrollLeft = target;
  }

  stopEasing(): void {
    cancelAnimationFrame(this.#easing);
    this.#easing = 0;
  }

  #noteEnd(): void {
    if (!this.#easing) this.#isAtEnd = maxScroll(this.#scroll) - this.#scroll.scrollLeft <= END_ZONE;
  }

  #toEnd(): void {
    this.#scroll.scrollLeft = maxScroll(this.#scroll);
    this.#isAtEnd = true;
  }

  #easeToEnd(): void {
    this.stopEasing();
    const scroll = this.#scroll;
    if (isMotionReduced()) {
      this.#toEnd();
      return;
    }
    this.#isAtEnd = true;
    const from = scroll.scrollLeft;
    let start: number | undefined;
    const step = (now: number) => {
      this.#easing = 0;
      if (!scroll.isConnected) return;
      start ??= now;
      const part = Math.min(1, (now - start) / EASING_TIME);
      const end = maxScroll(scroll);
      scroll.scrollLeft = from + (end - from) * (1 - (1 - part) ** 2);
      if (part < 1) this.#easing = requestAnimationFrame(step);
    };
    this.#easing = requestAnimationFrame(step);
  }
}

/**
 * Updates the custom properties for the faded ends of the path and for its scroll bar, whose thumb shows a part of a
 * thread that runs along the whole path. Returns a function that ends this.
 */
function followScroll(scroll: HTMLElement, frame: HTMLElement): () => void {
  const track = frame.querySelector<HTMLElement>(":scope > .bookmark-manager-inline-scrollbar");
  let queued = 0;
  const measure = () => {
    queued = 0;
    const { clientWidth, scrollLeft, scrollWidth } = scroll;
    const farthest = maxScroll(scroll);
    const share = farthest ? Math.min(1, Math.max(0, scrollLeft / farthest)) : 0;
    const length = track?.clientWidth ?? 0;
    const field = scroll.querySelector<HTMLElement>(":scope > .is-last");
    frame.classList.toggle(LONG, field !== null && field.offsetLeft - scroll.offsetLeft > clientWidth);
    const thumb = Math.round(
      Math.max(MIN_THUMB_LENGTH, length * (clientWidth / Math.max(scrollWidth, clientWidth, 1))),
    );
    const left = Math.round(share * Math.max(0, length - thumb));
    const overhang = Math.round(OVERHANG * length);
    const measures = {
      "fade-start": Math.min(FADE, Math.max(0, scrollLeft)),
      "fade-end": Math.min(FADE, Math.max(0, farthest - scrollLeft)),
      "scrollbar-clip-left": left,
      "scrollbar-clip-right": Math.max(0, length - left - thumb),
      "scrollbar-width": length + overhang,
      "scrollbar-offset": -Math.round(share * overhang),
    };
    for (const [name, value] of Object.entries(measures)) frame.style.setProperty(`--${BASE}-${name}`, `${value}px`);
  };
  const queue = () => {
    cancelAnimationFrame(queued);
    queued = requestAnimationFrame(measure);
  };
  const ended = new AbortController();
  const { signal } = ended;
  scroll.addEventListener("scroll", queue, { passive: true, signal });
  window.addEventListener("resize", queue, { signal });
  const stopObserving = observeLayoutChanges(scroll, queue);
  queue();
  return () => {
    cancelAnimationFrame(queued);
    stopObserving();
    ended.abort();
  };
}

/** Lets the user drag the path with the mouse. The click at the end of a drag is ignored. */
function dragWithMouse(scroll: HTMLElement, frame: HTMLElement, signal: AbortSignal): void {
  let press: AbortController | undefined;
  let isDragging = false;
  let swallowing: ReturnType<typeof setTimeout> | undefined;

  const end = () => {
    press?.abort();
    press = undefined;
    frame.classList.remove(DRAGGING);
  };
  const begin = (down: PointerEvent) => {
    end();
    isDragging = false;
    const isMouse = down.button === 0 && down.isPrimary && down.pointerType !== "touch";
    const isText = down.target instanceof Element && down.target.closest("input");
    if (!isMouse || isText || maxScroll(scroll) <= 1) return;
    const startScroll = scroll.scrollLeft;
    press = new AbortController();
    const own = { signal: press.signal };
    const isSame = ({ pointerId }: PointerEvent) => pointerId === down.pointerId;
    const move = (event: PointerEvent) => {
      if (!isSame(event)) return;
      const [dx, dy] = [event.clientX - down.clientX, event.clientY - down.clientY];
      if (!isDragging) {
        if (Math.max(Math.abs(dx), Math.abs(dy)) < 6) return;
        if (!isHorizontalDrag(dx, dy)) {
          end();
          return;
        }
        isDragging = true;
        frame.classList.add(DRAGGING);
      }
      event.preventDefault();
      scroll.scrollLeft = dragScrollPosition(startScroll, down.clientX, event.clientX, maxScroll(scroll));
    };
    const release = (event: PointerEvent) => {
      if (!isSame(event)) return;
      end();
      if (!isDragging) return;
      clearTimeout(swallowing);
      swallowing = setTimeout(() => {
        swallowing = undefined;
      });
    };
    window.addEventListener("pointermove", move, { ...own, passive: false });
    window.addEventListener("pointerup", release, own);
    window.addEventListener("pointercancel", release, own);
    window.addEventListener("blur", end, own);
  };
  const swallow = (event: MouseEvent) => {
    if (swallowing === undefined) return;
    clearTimeout(swallowing);
    swallowing = undefined;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  scroll.addEventListener("pointerdown", begin, { signal });
  scroll.addEventListener("click", swallow, { signal, capture: true });
  signal.addEventListener("abort", () => {
    end();
    clearTimeout(swallowing);
  });
}
