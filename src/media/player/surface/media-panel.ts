/**
 * Positions the player on the page: inside its row, above the row while the player must survive changes of the list,
 * floating, or filling the compact window of the desktop application. The media session decides which one.
 */
import "./media-panel.css";
import { isMotionTurnedOff } from "../../../core/preferences/index.ts";
import type { KeySuffixedStorage } from "../state/index.ts";
import { ChosenPlace } from "./chosen-place.ts";
import { canMovePreservingState, movePreservingState } from "./move-preserving-state.ts";
import {
  boxWithin,
  findObstacles,
  hiddenEdges,
  isTransparent,
  playerPlace,
  waitForAnimations,
} from "./panel-obstacles.ts";
import { avoidObstacles, type Box, hasRoom, type PanelSizes } from "./panel-placement.ts";
import { ratioOf } from "./stage-layout.ts";

export interface MediaPanelOptions {
  /** Of the floating player without its title strip; 240 × 160 by default */
  minWidth?: number;
  minHeight?: number;
  /** Only the width can be changed. */
  fixedHeight?: number | undefined;
  /** Aspect ratio of the video, such as "16/9", so that it first floats without black bars */
  ratio?: string | undefined;
  /** Accessible names of the strip that moves the player, and of the corner that resizes it */
  moveLabel?: string;
  resizeLabel?: string;
  /**
   * The window is too small for the floating player. Called once, after the current update, until there is enough room
   * again.
   */
  onUnavailable?(): void;
  /** Whether this is the compact window of the desktop application */
  isCompact?(): boolean;
  /** The player is drawn on top of the page, so it never moves into the list. */
  nativeOverlay?: boolean;
  storage?: KeySuffixedStorage | null;
}

export interface PinOptions {
  /** True by default */
  animate?: boolean;
  /** Whether the bar stays where it is, pinned to the page */
  attached?: boolean;
  /** The user shows or hides the video, so it fades. */
  eyeToggle?: boolean;
}

/**
 * Lists slow down to less than a pixel per frame before they stop. They count as still after this many frames without
 * movement.
 */
const RESTING_FRAMES = 10;
const INLINE = "media-surface-inline";
const RESERVE = "--media-panel-reserve";

const LIVE_PLAYER = "iframe, video, canvas";
/** These change all the time without moving anything else. */
const ALWAYS_CHANGING = ".media-visualizer, .media-stage-visual";

const MOVE: KeyframeAnimationOptions = { duration: 180, easing: "ease-out" };
const FADE_TIME = 220;

/** This follows the system's setting even if the page doesn't: a large moving picture is the worst case. */
const isMotionReduced = () => isMotionTurnedOff() || matchMedia("(prefers-reduced-motion: reduce)").matches;

export class MediaPanel {
  /** Buttons that concern the window; empty and hidden until the controls bar fills it */
  readonly windowActions = document.createElement("div");
  readonly #host: HTMLElement;
  readonly #options: MediaPanelOptions;
  readonly #sizes: PanelSizes;
  readonly #movesInline: boolean;
  readonly #chosen: ChosenPlace;
  readonly #ended = new AbortController();
  #floating = false;
  #retained = false;
  #anchor: HTMLElement | undefined;
  /** Contains the anchor, and collapses while the player floats */
  #slot: HTMLElement | undefined;
  #lastInline: DOMRect | undefined;
  /** Last position of the row, and the number of frames in which it hasn't changed */
  #followed = { x: 0, y: 0, looks: 0 };
  #frame = 0;
  #watching: AbortController | undefined;
  #moving: Animation | undefined;
  #slotMoving: Animation | undefined;
  #fade: { animation: Animation; floating: boolean } | undefined;
  #reserved = 0;
  #isUnavailable = false;

  constructor(host: HTMLElement, options: MediaPanelOptions = {}) {
    const { fixedHeight, minHeight = 160, minWidth = 240, ratio } = options;
    this.#host = host;
    this.#options = options;
    this.#sizes = { minWidth, minHeight, fixedHeight, ratio: ratioOf(ratio) };
    this.#movesInline = !options.nativeOverlay && canMovePreservingState();

    this.windowActions.className = "media-controls media-window-actions";
    this.windowActions.hidden = true;
    host.append(this.windowActions);
    const { moveLabel, resizeLabel, storage } = options;
    this.#chosen = new ChosenPlace(
      {
        ...{ host, sizes: this.#sizes, storage, moveLabel, resizeLabel },
        isFloating: () => this.#floating,
        isCompact: () => this.#isCompact,
        visibleBox: () => this.#visibleBox(),
        changed: () => this.refresh(),
      },
      this.#ended.signal,
    );
  }

  /** Makes this element of a media row the place of the player. */
  attach(anchor: HTMLElement): void {
    if (this.#ended.signal.aborted) return;
    if (anchor !== this.#anchor) {
      this.#releaseSlot();
      this.#anchor = anchor;
      if (anchor.parentNode) {
        this.#slot = document.createElement("div");
        this.#slot.className = "media-slot";
        this.#slot.style.height = this.#floating ? "0px" : "auto";
        anchor.before(this.#slot);
        movePreservingState(this.#slot, anchor);
      }
      this.#watch();
    }
    this.#update();
  }

  /** Makes the player float, or returns it to its row. */
  pin(floating: boolean, { animate = true, attached = false, eyeToggle = false }: PinOptions = {}): void {
    const canFade =
      (eyeToggle || this.#fade !== undefined) && attached && !this.#options.nativeOverlay && !isMotionReduced();
    if (canFade && this.#fade?.floating === floating) return;
    if (canFade && eyeToggle && animate && (this.#fade || floating !== this.#floating)) {
      const from = this.#fade ? Number(getComputedStyle(this.#host).opacity) : Number(this.#floating);
      this.#stopFade();
      if (!this.#floating) this.#setFloating(true, false);
      if (this.#ended.signal.aborted || !this.#floating) return;
      if (from !== Number(floating)) {
        this.#fadeTo(floating, from);
        return;
      }
    }
    this.#stopFade();
    this.#setFloating(floating, animate && !(attached && eyeToggle));
  }

  /** Sets whether the player must survive changes of the list. */
  retain(retained: boolean): void {
    if (retained === this.#retained || this.#ended.signal.aborted) return;
    this.#retained = retained;
    if (retained && this.#movesInline && this.#isLive) this.#moveToBody();
    this.#watch();
    this.#update();
  }

  /** Updates the position before the next frame. */
  refresh(): void {
    if (this.#frame || this.#ended.signal.aborted || (this.#movesInline && !this.#floating && !this.#retained)) return;
    this.#frame = requestAnimationFrame(() => {
      this.#frame = 0;
      this.#update();
    });
  }

  destroy(): void {
    if (this.#ended.signal.aborted) return;
    this.#stopFade();
    this.#chosen.endDrag();
    this.#ended.abort();
    this.#reserve(0);
    this.#moving?.cancel();
    this.#unwatch();
    this.#host.remove();
    this.#releaseSlot();
  }

  get #isLive(): boolean {
    return this.#host.querySelector(LIVE_PLAYER) !== null;
  }

  get #isCompact(): boolean {
    return this.#options.isCompact?.() === true;
  }

  #moveToBody(): void {
    const { body } = document;
    if (this.#host.parentNode !== body) movePreservingState(body, this.#host);
    this.#host.classList.remove(INLINE);
  }

  #releaseSlot(): void {
    const anchor = this.#anchor;
    const slot = this.#slot;
    this.#slotMoving?.cancel();
    this.#slot = undefined;
    if (!slot) return;
    if (this.#movesInline && this.#host.isConnected && anchor?.contains(this.#host)) this.#moveToBody();
    if (anchor?.parentNode === slot && slot.parentNode) movePreservingState(slot.parentNode, anchor, slot);
    slot.remove();
  }

  // ---------- Position ----------

  /** The part of the window that the page's own bars leave free */
  get #area(): Box {
    const { visualViewport: view } = window;
    const style = getComputedStyle(this.#host);
    const inset = (name: string) => Number.parseFloat(style.getPropertyValue(name)) || 0;
    const top = inset("--media-inset-top");
    return {
      x: view?.offsetLeft ?? 0,
      y: (view?.offsetTop ?? 0) + top,
      width: view?.width ?? innerWidth,
      height: (view?.height ?? innerHeight) - top - inset("--media-inset-bottom"),
    };
  }

  /** The visible position within the area */
  #visibleBox(): Box {
    // A key may have moved the player since the last frame.
    this.#update();
    const area = this.#area;
    const { height, width, x, y } = this.#host.getBoundingClientRect();
    return { x: x - area.x, y: y - area.y, width, height };
  }

  #update(): void {
    if (this.#ended.signal.aborted) return;
    const isCompact = this.#isCompact;
    const isFloating = this.#floating || isCompact;
    this.#chosen.showHandles();
    this.#host.classList.toggle("media-floating", isFloating);
    this.#host.classList.toggle("floating", isFloating);
    this.#reserve(isCompact ? this.#fillWindow() : this.#floating ? this.#float() : this.#followRow());
  }

  #fillWindow(): number {
    if (this.#movesInline) this.#moveToBody();
    this.#clearStyle();
    return 0;
  }

  #followRow(): number {
    const anchor = this.#anchor;
    const { classList, style } = this.#host;
    this.#isUnavailable = false;
    if (!anchor?.isConnected) {
      if (this.#movesInline && this.#retained && this.#host.parentNode !== document.body) {
        this.#moveToBody();
        if (this.#lastInline) this.#apply(this.#lastInline);
      }
      style.visibility = "hidden";
    } else if (this.#movesInline && !(this.#retained && this.#isLive)) {
      if (this.#host.parentNode !== anchor) movePreservingState(anchor, this.#host);
      classList.add(INLINE);
      this.#clearStyle();
      const box = playerPlace(anchor);
      if (this.#retained && box.width && box.height) this.#lastInline = box;
    } else {
      if (this.#movesInline) this.#moveToBody();
      const box = playerPlace(anchor);
      const edges = hiddenEdges(anchor, box);
      this.#apply(box);
      style.visibility = edges ? "visible" : "hidden";
      style.clipPath = edges?.some(Boolean) ? `inset(${edges.map((edge) => `${edge}px`).join(" ")})` : "";
      const { looks, x, y } = this.#followed;
      this.#followed = { x: box.x, y: box.y, looks: x === box.x && y === box.y ? looks + 1 : 0 };
      // Lists send no events while they move.
      if (this.#followed.looks < RESTING_FRAMES) this.refresh();
    }
    return 0;
  }

  #float(): number {
    if (this.#movesInline) this.#moveToBody();
    const area = this.#area;
    if (!hasRoom(this.#sizes, area)) {
      this.#notifyUnavailable();
      return 0;
    }
    this.#isUnavailable = false;
    const obstacles = findObstacles(this.#host);
    const boxes = obstacles.filter((each) => !isTransparent(each)).map((each) => boxWithin(area, each));
    const { height, width, x, y } = avoidObstacles(this.#chosen.within(area), boxes, area);
    // The bar may still be moving, or a dialog about to appear.
    void waitForAnimations(obstacles)?.then(() => this.refresh());
    this.#apply({ x: x + area.x, y: y + area.y, width, height });
    Object.assign(this.#host.style, { visibility: "visible", clipPath: "" });
    return y > area.height / 2 ? innerHeight - (y + area.y) : 0;
  }

  /** The listener will make this panel stop floating, so wait until the current update is done. */
  #notifyUnavailable(): void {
    if (this.#isUnavailable) return;
    this.#isUnavailable = true;
    queueMicrotask(() => {
      if (this.#isUnavailable && !this.#ended.signal.aborted) this.#options.onUnavailable?.();
    });
  }

  #apply({ height, width, x, y }: Box): void {
    Object.assign(this.#host.style, { left: `${x}px`, top: `${y}px`, width: `${width}px`, height: `${height}px` });
  }

  #clearStyle(): void {
    const { style } = this.#host;
    for (const name of ["left", "top", "width", "height", "visibility", "clip-path"]) style.removeProperty(name);
  }

  /** Reserves room below the lists, so that the player doesn't cover their ends */
  #reserve(height: number): void {
    const reserved = Math.max(0, Math.round(height));
    if (reserved === this.#reserved) return;
    this.#reserved = reserved;
    const { style } = document.documentElement;
    if (reserved) style.setProperty(RESERVE, `${reserved}px`);
    else style.removeProperty(RESERVE);
  }

  // ---------- Between its row and the page ----------

  #setFloating(floating: boolean, animate: boolean): void {
    if (this.#ended.signal.aborted) return;
    if (!animate) {
      this.#moving?.cancel();
      this.#slotMoving?.cancel();
    }
    if (!floating) this.#chosen.endDrag();
    const isChange = floating !== this.#floating;
    const moves = animate && isChange && !isMotionReduced();
    const slot = this.#slot;
    const before = moves ? this.#host.getBoundingClientRect() : undefined;
    const slotHeight = moves && slot ? slot.getBoundingClientRect().height : 0;
    this.#floating = floating;
    if (isChange && slot) {
      this.#slotMoving?.cancel();
      slot.style.height = floating ? "0px" : "auto";
    }
    if (isChange) this.#watch();
    this.#update();
    if (!before) return;

    const after = this.#host.getBoundingClientRect();
    const isSeen = this.#host.style.visibility !== "hidden" && !this.#isCompact;
    if (before.width && before.height && isSeen) {
      const from = `${before.left - after.left}px ${before.top - after.top}px`;
      this.#moving?.cancel();
      this.#moving = this.#host.animate({ translate: [from, "0px 0px"] }, MOVE);
    }
    if (slot?.isConnected) {
      const heights = [slotHeight, slot.getBoundingClientRect().height].map((height) => `${height}px`);
      this.#slotMoving = slot.animate({ height: heights }, MOVE);
    }
  }

  #fadeTo(floating: boolean, from: number): void {
    const to = Number(floating);
    const timing = { duration: FADE_TIME * Math.abs(to - from), easing: "ease-in-out", fill: "forwards" } as const;
    const fade = { animation: this.#host.animate({ opacity: [from, to] }, timing), floating };
    this.#fade = fade;
    fade.animation.onfinish = () => {
      if (this.#fade !== fade) return;
      this.#stopFade();
      if (!floating) this.#setFloating(false, false);
    };
  }

  #stopFade(): void {
    const animation = this.#fade?.animation;
    this.#fade = undefined;
    if (!animation) return;
    animation.onfinish = null;
    animation.cancel();
  }

  // ---------- What affects its position ----------

  /** Watches only while necessary: a player inside its row moves with it. */
  #watch(): void {
    this.#unwatch();
    if (this.#ended.signal.aborted || (this.#movesInline && !this.#floating && !this.#retained)) return;
    this.#watching = new AbortController();
    const { signal } = this.#watching;
    const refresh = () => this.refresh();

    const sizes = new ResizeObserver(refresh);
    for (const element of [document.body, this.#anchor, this.#slot]) if (element) sizes.observe(element);
    const changes = new MutationObserver((records) => {
      if (records.some((record) => this.#concerns(record))) this.refresh();
    });
    const attributeFilter = ["class", "hidden", "style", "aria-expanded"];
    changes.observe(document.body, { attributeFilter, childList: true, subtree: true });
    signal.addEventListener("abort", () => {
      sizes.disconnect();
      changes.disconnect();
      cancelAnimationFrame(this.#frame);
      this.#frame = 0;
    });

    const follow = () => {
      const isPlaced = this.#host.parentNode === document.body || (this.#retained && this.#isLive);
      if (!this.#movesInline || this.#floating || isPlaced) this.refresh();
    };
    window.addEventListener("resize", follow, { signal });
    document.addEventListener("scroll", follow, { signal, capture: true, passive: true });
    for (const type of ["resize", "scroll"]) window.visualViewport?.addEventListener(type, follow, { signal });
  }

  #unwatch(): void {
    this.#watching?.abort();
    this.#watching = undefined;
  }

  /**
   * Ignores most changes inside the player, which happen all the time. It only matters whether the player itself
   * appears or disappears.
   */
  #concerns({ target, type }: MutationRecord): boolean {
    if (target instanceof Element && target.closest(ALWAYS_CHANGING)) return false;
    return !this.#host.contains(target) || (this.#retained && type === "childList");
  }
}
