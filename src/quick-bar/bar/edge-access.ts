/**
 * Access to the bar on touch screens: a button at the window's edge, and swiping it in and out. With a mouse, the
 * button is only visible until the user has opened the bar once.
 */
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { account, followSetting } from "../../server/state/index.ts";
import { BAR_WIDTH } from "./bar-drag.ts";
import type { QuickBar } from "./quick-bar.ts";

/** The areas in which a swipe can start, in pixels from the left edge */
const EDGE = { closed: [0, 24], open: [44, 80] } as const;
/** The distance that a finger moves horizontally before it moves the bar, or vertically before it scrolls, in pixels */
const DEAD_ZONE = 10;
const SCROLLING = 6;

interface Swipe {
  x: number;
  y: number;
  id: number;
  startedOpen: boolean;
  /** Whether the bar follows the finger */
  active: boolean;
  /** How much of the bar is visible, in pixels */
  offset: number;
}

export class EdgeAccess {
  readonly edgeButton = makeElement("button", "quick-bar-edge floating");
  readonly #bar: QuickBar;
  #swipe: Swipe | undefined;

  constructor(bar: QuickBar, signal: AbortSignal) {
    this.#bar = bar;
    const { edgeButton } = this;
    edgeButton.type = "button";
    edgeButton.tabIndex = -1;
    edgeButton.ariaLabel = lang("[[Open quick bar =qbopen]]");
    edgeButton.ariaExpanded = "false";
    // Without a keyboard, screen readers need the button every time, because they can't swipe.
    const showHint = (value: unknown) => {
      edgeButton.classList.toggle("known", Number(value) === 1);
    };
    followSetting("quick_bar_opened", showHint, signal);
    document.body.append(edgeButton);
    // Only for clicks without a pointer (`detail` 0): a mouse has already opened the bar by hovering, and touches are
    // handled below.
    const toggle = ({ detail }: MouseEvent) => {
      if (detail) return;
      if (bar.isOpen) bar.dismiss();
      else void this.#openFromButton();
    };
    edgeButton.addEventListener("click", toggle, { signal });

    const options = { capture: true, passive: false, signal };
    document.addEventListener("touchstart", (event) => this.#begin(event), options);
    document.addEventListener("touchmove", (event) => this.#move(event), options);
    for (const type of ["touchend", "touchcancel"] as const) {
      document.addEventListener(type, (event) => this.#lift(event), options);
    }
    signal.addEventListener("abort", () => {
      this.endSwipe();
      edgeButton.remove();
    });
  }

  showState(isOpen: boolean): void {
    this.edgeButton.ariaExpanded = String(isOpen);
  }

  /** Whether a finger at this position can move the bar */
  isEdge(x: number): boolean {
    const [from, to] = this.#bar.isOpen ? EDGE.open : EDGE.closed;
    return x >= from && x <= to;
  }

  /** Ends a swipe that was interrupted. */
  endSwipe(isOpen = false): void {
    this.#end(isOpen, true);
  }

  get #isBlocked(): boolean {
    return account.settingsOpen || this.#bar.isBehindHeader || this.#bar.dragBarOpen !== undefined;
  }

  async #openFromButton(): Promise<void> {
    if (this.#isBlocked) return;
    this.#bar.touchBarOpen = true;
    await this.#bar.open();
    (this.#bar.items.elements[0] ?? this.#bar.template).focus({ preventScroll: true });
  }

  #begin(event: TouchEvent): void {
    if (this.#swipe) this.endSwipe(this.#swipe.startedOpen);
    const [touch] = event.touches;
    if (!touch || event.touches.length > 1 || event.defaultPrevented || this.#isBlocked) return;
    const { clientX: x, clientY: y, identifier: id } = touch;
    if (!this.isEdge(x)) return;
    const startedOpen = this.#bar.isOpen;
    this.#swipe = { x, y, id, startedOpen, active: false, offset: startedOpen ? BAR_WIDTH : 0 };
    this.#bar.presses.forgetTap();
    event.stopPropagation();
  }

  #move(event: TouchEvent): void {
    const swipe = this.#swipe;
    if (!swipe) return;
    const touch = [...event.touches].find(({ identifier }) => identifier === swipe.id);
    if (!touch || event.touches.length > 1 || !event.cancelable || this.#isBlocked) {
      this.endSwipe();
      return;
    }
    const dx = touch.clientX - swipe.x;
    const dy = Math.abs(touch.clientY - swipe.y);
    if (!swipe.active && dy >= SCROLLING && dy > Math.abs(dx)) {
      this.#end(swipe.startedOpen, false);
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    const way = swipe.startedOpen ? -dx : dx;
    if (!swipe.active && way > DEAD_ZONE && way > 2 * dy) {
      this.#bar.cancelMotion();
      swipe.active = this.#bar.edgeSliding = true;
      this.#bar.template.classList.add("sliding");
      this.#bar.mount();
    }
    if (swipe.active) this.#follow(swipe, touch);
  }

  #follow(swipe: Swipe, { clientX }: Touch): void {
    const dx = clientX - swipe.x;
    const offset = swipe.startedOpen ? BAR_WIDTH + dx + DEAD_ZONE : dx - DEAD_ZONE;
    swipe.offset = Math.max(0, Math.min(offset, BAR_WIDTH));
    this.#bar.template.style.transform = `translateX(${swipe.offset - BAR_WIDTH}px)`;
  }

  #lift(event: TouchEvent): void {
    const swipe = this.#swipe;
    const touch = [...event.changedTouches].find(({ identifier }) => identifier === swipe?.id);
    if (!swipe || !touch) return;
    // A tap in the open bar must remain a tap.
    if (event.cancelable && (swipe.active || !swipe.startedOpen)) event.preventDefault();
    event.stopPropagation();
    if (swipe.active) this.#follow(swipe, touch);
    else if (event.type === "touchend" && event.target === this.edgeButton) void this.#openFromButton();
    const isReleased = event.type === "touchend" && swipe.active;
    const isOpen = isReleased ? swipe.offset >= BAR_WIDTH / 2 : swipe.startedOpen;
    this.#end(isOpen && !this.#isBlocked, false);
  }

  #end(isOpen: boolean, isAborted: boolean): void {
    const swipe = this.#swipe;
    const bar = this.#bar;
    this.#swipe = undefined;
    bar.edgeSliding = false;
    if (!swipe?.active) return;
    const { classList, style } = bar.template;
    // Makes the transition start from the current position.
    void bar.template.offsetWidth;
    if (isOpen) {
      bar.touchBarOpen = true;
      classList.add("open");
      void bar.open({ immediate: true });
    }
    classList.remove("sliding");
    style.transform = "";
    if (isOpen) return;
    bar.touchBarOpen = false;
    bar.keyboard.clearKeyboardAccess();
    bar.preview.close();
    bar.closeNow();
    if (isAborted) bar.unmount();
  }
}
