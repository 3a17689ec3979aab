/**
 * Reads and changes the scroll positions of the page, and of the scroll containers that a scroll viewport names for its
 * nodes.
 */
import { type EasingName, easings } from "./easings.ts";
import type { QChain } from "./index.ts";
import type { TrustedQuery } from "./markup.ts";
import { alwaysQueued, defineMembers, queuedWithArgument } from "./plugin.ts";
import { q } from "./q.ts";
import { scrollViewport, verticalScroller } from "./scroll-viewport.ts";

/** Immediately if omitted, smoothly, or in this many milliseconds with an easing */
type Speed = number | "smooth";
/** A position in pixels, or a node, chain or selector to scroll to */
type AnyTarget = number | string | Element | QChain<Element>;

declare module "./index.ts" {
  interface QChain<Entry> {
    /**
     * For the window, the page's scroll position; for an element, the distance of its top from that of the visible area
     */
    scrollTop(): number;
    /**
     * Scrolls the page, or the container around the first entry, to a position. Returns undefined if it scrolls
     * immediately.
     */
    scrollTop<Given extends AnyTarget>(
      target: TrustedQuery<Given>,
      speed?: Speed,
      easing?: EasingName,
      done?: (this: QChain<Entry>) => unknown,
    ): this | undefined;
    /**
     * For the window, the page's scroll position; for an element, its distance from the left edge of the visible area
     */
    scrollLeft(): number;
    /** Scrolls the page to a position. Returns undefined if it scrolls immediately. */
    scrollLeft<Given extends AnyTarget>(
      target: TrustedQuery<Given>,
      speed?: Speed,
      easing?: EasingName,
      done?: (this: QChain<Entry>) => unknown,
    ): this | undefined;
    /** Scrolls the page until the first entry is at the top. */
    scrollTo(speed?: Speed, easing?: EasingName, done?: (this: QChain<Entry>) => unknown): this;
  }
}

type Side = "top" | "left";

/** Scrolls the page. Omitted coordinates don't change. */
export function setPageScroll(left?: number, top?: number, behavior?: string): void {
  const options: ScrollToOptions = { behavior: behavior === "smooth" ? "smooth" : "instant" };
  if (left !== undefined) options.left = left;
  if (top !== undefined) options.top = top;
  (scrollViewport() ?? window).scrollTo(options);
}

function pageScroll(side: Side): number {
  const viewport = scrollViewport();
  if (side === "top") return viewport ? viewport.scrollTop : window.scrollY || document.body.scrollTop;
  return viewport ? viewport.scrollLeft : window.scrollX || document.body.scrollLeft;
}

function readScroll(chain: QChain, side: Side): number {
  const entry: unknown = chain[0];
  if (!(entry instanceof Element)) return pageScroll(side);
  const scroller = side === "top" ? verticalScroller(entry) : null;
  return chain.position()![side] - (scroller ? scroller.scrollTop : pageScroll(side));
}

function lastPlace(side: Side): number {
  return side === "top" ? q.scrollHeight() - q.height() : q.scrollWidth() - q.width();
}

function movePage(side: Side, to: number, behavior?: string): void {
  if (side === "top") setPageScroll(undefined, to, behavior);
  else setPageScroll(to, undefined, behavior);
}

/** Scrolls the page frame by frame. The user can still scroll in between. */
function animate(side: Side, to: number, duration: number, easing: EasingName, done: () => void): void {
  const start = pageScroll(side);
  const end = Math.round(Math.min(to, lastPlace(side)));
  const startedAt = performance.now();
  const ease = easings[easing] ?? easings.linear;
  const drawFrame = () => {
    const progress = Math.min(1, (performance.now() - startedAt) / duration);
    movePage(side, Math.round(start + ease(progress, 0, 1, 1) * (end - start)));
    if (progress === 1 || pageScroll(side) === end) done();
    else requestAnimationFrame(drawFrame);
  };
  requestAnimationFrame(drawFrame);
}

function scroll(side: Side) {
  return function (
    this: QChain,
    target?: AnyTarget,
    speed?: Speed,
    easing: EasingName = "linear",
    done?: (this: QChain) => unknown,
  ): QChain | number | undefined {
    if (target === undefined) return readScroll(this, side);
    const isNumber = typeof target === "number";
    const place = isNumber ? this : q(target as HTMLElement);
    const to = isNumber ? target : place.position()?.[side];
    if (to === undefined) return this;
    const scroller = side === "top" ? verticalScroller(place[0]) : null;
    if (scroller) {
      scroller.scrollTo({ top: to, behavior: speed === "smooth" ? "smooth" : "instant" });
      return this;
    }
    if (typeof speed === "number" && speed > 0) {
      animate(side, to, speed, easing, () => done?.call(this));
      return this;
    }
    movePage(side, to, speed === "smooth" ? speed : undefined);
    return undefined;
  };
}

defineMembers({ scrollTop: scroll("top"), scrollLeft: scroll("left") }, queuedWithArgument(0));

defineMembers(
  {
    scrollTo(speed, easing, done) {
      const top = this.top();
      if (top !== undefined) q(document.body).scrollTop(top, speed, easing, () => done?.call(this));
      return this;
    },
  },
  alwaysQueued,
);

type WindowChain = QChain<Window>;

/** `scrollTop` of the window */
export const scrollTop = ((...args: []) => q(window).scrollTop(...args)) as WindowChain["scrollTop"];

/** `scrollLeft` of the window */
export const scrollLeft = ((...args: []) => q(window).scrollLeft(...args)) as WindowChain["scrollLeft"];
