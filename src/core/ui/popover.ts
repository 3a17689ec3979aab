/**
 * The frame of everything that is attached to another element, such as a menu, a list of suggestions or a small panel,
 * and the class that positions it. Extend `AnchoredPopover` for anything more.
 */
import "./popover.css";
import { attachInlineScrollbar, visibleViewportRect } from "../scroll/index.ts";
import { makeElement } from "./make-element.ts";
import { shouldOpenAbove } from "./should-open-above.ts";
import { showOnTop } from "./top-layer.ts";

/** The class of frames that `AnchoredPopover` positions */
export const POPOVER_CLASS = "dovenix-folder-navigator-popover";
/** All lists look like those of the folder navigator. The navigator recognizes its own by the last of these classes. */
const FRAME_CLASS = `floating ${POPOVER_CLASS} dovenix-folder-navigator-input-popover`;
const SCROLL_CLASS = "dovenix-folder-navigator-popover-scroll";

/** In pixels: the distance to the edges of the visible area, and between an option and the edges of its list */
const MARGIN = 12;
const OPTION_MARGIN = 4;

/** On narrow screens, the keyboard covers half of the height, and the field must stay visible. */
const NARROW = "(max-width: 500px)";
const NARROW_HEIGHT = 240;
const NARROW_SHARE = 0.45;

/** Marks elements beside a field, such as its buttons, that must stay visible while the frame is open */
const KEPT = "[data-stays-in-sight]";

const VIEWPORT_EVENTS = ["resize", "scroll"];

export interface PopoverFrame {
  frame: HTMLElement;
  /** The part of the frame that scrolls if the content is too high. Add the content here. */
  scroll: HTMLElement;
}

export interface PopoverOptions {
  /** Called before each positioning. If it returns false, the frame doesn't move. */
  beforePosition?: ((frame: HTMLElement, anchor: HTMLElement) => unknown) | undefined;
  /** In pixels; 430 by default */
  width?: number | undefined;
  /** The distance between anchor and frame in pixels; 4 by default */
  anchorGap?: number | undefined;
  /** Centers the frame on its anchor. */
  centerHorizontal?: boolean | undefined;
  /** Aligns the frame with the right edge of its anchor if there isn't enough room. */
  flipHorizontal?: boolean | undefined;
  /** Always aligns the frame with the right edge of its anchor. */
  endHorizontal?: boolean | undefined;
  /** If false, the frame may use the whole height of narrow screens. */
  compactHeightLimit?: boolean | undefined;
  /** In pixels; by default limited only by the content and the window */
  maxHeight?: number | undefined;
}

/** Creates a frame around a scrolling part. The caller adds it to the page, and may change its role. */
export function createPopoverFrame(id: string, label: string, extraClass = ""): PopoverFrame {
  const frame = makeElement("div", `${FRAME_CLASS} ${extraClass}`.trim());
  frame.id = id;
  frame.role = "listbox";
  frame.ariaLabel = label;
  // Hidden until it opens
  frame.popover = "manual";
  const scroll = makeElement("div", SCROLL_CLASS);
  frame.append(scroll);
  return { frame, scroll };
}

const pixels = (length: string) => Number.parseFloat(length) || 0;

/** Shows one frame at a time at an anchor, and follows the anchor. */
export class AnchoredPopover {
  readonly beforePosition: PopoverOptions["beforePosition"];
  /** Can change while the popover is open. Call `queuePosition` to apply it. */
  width: number;
  readonly anchorGap: number;
  readonly centerHorizontal: boolean;
  readonly flipHorizontal: boolean;
  readonly endHorizontal: boolean;
  readonly compactHeightLimit: boolean;
  readonly maxHeight: number;
  frame: HTMLElement | null = null;
  anchor: HTMLElement | null = null;
  /** The animation frame for the next update of the position */
  refPositionFrame: number | null = null;
  readonly boundViewportPosition = (event?: Event): void => this.queuePosition(event);
  #removeScrollbar: (() => void) | null = null;

  constructor(options: PopoverOptions = {}) {
    this.beforePosition = options.beforePosition;
    this.width = options.width ?? 430;
    this.anchorGap = options.anchorGap ?? 4;
    this.centerHorizontal = options.centerHorizontal === true;
    this.flipHorizontal = options.flipHorizontal === true;
    this.endHorizontal = options.endHorizontal === true;
    this.compactHeightLimit = options.compactHeightLimit !== false;
    this.maxHeight = options.maxHeight ?? Number.POSITIVE_INFINITY;
  }

  /** Shows a frame that is already in the page at an anchor, replacing the previous one. */
  open(frame: HTMLElement, anchor: HTMLElement): void {
    this.close();
    this.frame = frame;
    this.anchor = anchor;
    frame.style.visibility = "hidden";
    showOnTop(frame);
    for (const type of VIEWPORT_EVENTS) window.visualViewport?.addEventListener(type, this.boundViewportPosition);
    const scroll = frame.querySelector<HTMLElement>(`.${SCROLL_CLASS}`);
    if (scroll) this.#removeScrollbar = attachInlineScrollbar(scroll, "y");
    this.position();
    // Makes animations start from this position.
    frame.getBoundingClientRect();
  }

  /** Hides and releases the frame, which stays in the page. */
  close(): void {
    for (const type of VIEWPORT_EVENTS) window.visualViewport?.removeEventListener(type, this.boundViewportPosition);
    if (this.refPositionFrame !== null) cancelAnimationFrame(this.refPositionFrame);
    this.refPositionFrame = null;
    this.#removeScrollbar?.();
    this.#removeScrollbar = null;
    if (this.frame?.matches(":popover-open")) this.frame.hidePopover();
    this.frame = this.anchor = null;
  }

  /**
   * Updates the position in the next frame. Can be used as a scroll listener; scrolling inside the frame is ignored.
   */
  queuePosition(event?: Event): void {
    if (!this.frame || this.refPositionFrame !== null) return;
    if (event?.target instanceof Node && this.frame.contains(event.target)) return;
    this.refPositionFrame = requestAnimationFrame(() => {
      this.refPositionFrame = null;
      this.position();
    });
  }

  /** Updates the position now: below the anchor, or above it if there is only enough room there. */
  position(): void {
    const { anchor, anchorGap, endHorizontal, flipHorizontal, frame } = this;
    if (!frame || !anchor?.isConnected || this.beforePosition?.(frame, anchor) === false) return;
    if (!frame.matches(":popover-open")) return;

    const at = anchor.getBoundingClientRect();
    const viewport = visibleViewportRect();
    if (at.bottom <= viewport.top || at.top >= viewport.bottom) {
      frame.style.visibility = "hidden";
      return;
    }
    // The field's label must stay visible too.
    const label = anchor.closest(".captureHolder")?.querySelector(".label");
    const topEdge = Math.min(at.top, label?.getBoundingClientRect().top ?? at.top);
    const kept = anchor.closest(`:has(> ${KEPT})`)?.querySelector(`:scope > ${KEPT}`);
    const bottomEdge = Math.max(at.bottom, kept?.getBoundingClientRect().bottom ?? at.bottom);

    const width = Math.max(0, Math.min(this.width, viewport.width - 2 * MARGIN));
    frame.style.width = `${width}px`;
    const { chrome, natural } = this.#heights(frame);
    const roomBelow = viewport.bottom - MARGIN - bottomEdge - anchorGap;
    const roomAbove = topEdge - viewport.top - MARGIN - anchorGap;
    const needed = Math.min(natural, this.#mostHeight(viewport.height));
    const above = shouldOpenAbove(needed, roomBelow, roomAbove);
    const height = Math.max(0, Math.min(needed, above ? roomAbove : roomBelow));

    let left = at.left;
    if (this.centerHorizontal) left += (at.width - width) / 2;
    else if (endHorizontal || (flipHorizontal && left + width > viewport.right - MARGIN)) left = at.right - width;
    left = Math.max(viewport.left + MARGIN, Math.min(left, viewport.right - MARGIN - width));
    let top = above ? topEdge - anchorGap - height : bottomEdge + anchorGap;
    top = Math.max(viewport.top + MARGIN, Math.min(top, viewport.bottom - MARGIN - height));

    Object.assign(frame.style, {
      left: `${Math.round(left)}px`,
      top: `${Math.round(top)}px`,
      maxHeight: `${Math.round(height)}px`,
    });
    const scroll = frame.querySelector<HTMLElement>(`.${SCROLL_CLASS}`);
    if (scroll) scroll.style.maxHeight = `${Math.max(0, Math.round(height - chrome))}px`;
    frame.classList.toggle("above", above);
    frame.style.visibility = "";
  }

  /** Scrolls an option into view within its list, without scrolling anything else. */
  revealOption(option: HTMLElement): void {
    const scroll = option.closest(`.${SCROLL_CLASS}`);
    if (!scroll) return;
    const list = scroll.getBoundingClientRect();
    const { bottom, top } = option.getBoundingClientRect();
    const above = list.top + OPTION_MARGIN - top;
    const below = bottom - (list.bottom - OPTION_MARGIN);
    if (above > 0) scroll.scrollTop -= above;
    else if (below > 0) scroll.scrollTop += below;
  }

  #mostHeight(viewportHeight: number): number {
    const most = Math.max(0, Math.min(this.maxHeight, viewportHeight - 2 * MARGIN));
    if (!this.compactHeightLimit || !matchMedia(NARROW).matches) return most;
    return Math.min(most, NARROW_HEIGHT, viewportHeight * NARROW_SHARE);
  }

  /** The height of the complete content, and the additional height of the frame */
  #heights(frame: HTMLElement): { chrome: number; natural: number } {
    const { borderBottomWidth, borderTopWidth, paddingBottom, paddingTop } = getComputedStyle(frame);
    const padding = pixels(paddingTop) + pixels(paddingBottom);
    const chrome = padding + pixels(borderTopWidth) + pixels(borderBottomWidth);
    const scroll = frame.querySelector(`.${SCROLL_CLASS}`);
    const content = scroll?.scrollHeight ?? frame.scrollHeight - padding;
    return { chrome, natural: Math.round(content + chrome) };
  }
}
