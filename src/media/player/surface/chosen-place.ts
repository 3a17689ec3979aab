/**
 * Where the user wants the floating player. A strip moves it and a corner resizes it, by dragging or with the arrow
 * keys, and the device remembers the result. In the compact window of the desktop application, the strip moves the
 * window.
 */
import { lang } from "../../../core/texts/index.ts";
import { dragDesktopMediaWindow } from "../../../desktop/index.ts";
import type { KeySuffixedStorage } from "../state/index.ts";
import {
  type Box,
  firstPlacement,
  PANEL_STRIP,
  type PanelSizes,
  parsePlacement,
  withMinimumSize,
} from "./panel-placement.ts";

export interface ChosenPlaceOptions {
  /** The element of the player, to which the strip and the corner are added */
  host: HTMLElement;
  sizes: PanelSizes;
  storage: KeySuffixedStorage | null | undefined;
  /** Accessible names of the strip and the corner */
  moveLabel: string | undefined;
  resizeLabel: string | undefined;
  isFloating(): boolean;
  isCompact(): boolean;
  /** The visible position within the area that the player can use */
  visibleBox(): Box;
  /** Called when the user has moved or resized the player. */
  changed(): void;
}

type Drag = { kind: "window" } | { kind: "move" | "resize"; x: number; y: number; from: Box; hasMoved: boolean };

const PLACEMENT_KEY = "dovenix_media_panel_placement";
const DRAGGING = "media-panel-dragging";

const KEY_STEP = 16;
const STEPS: Readonly<Record<string, readonly [number, number]>> = {
  ArrowLeft: [-KEY_STEP, 0],
  ArrowRight: [KEY_STEP, 0],
  ArrowUp: [0, -KEY_STEP],
  ArrowDown: [0, KEY_STEP],
};

function makePart(className: string, label: string): HTMLElement {
  const part = document.createElement("div");
  part.className = className;
  part.tabIndex = 0;
  part.ariaLabel = label;
  part.hidden = true;
  return part;
}

export class ChosenPlace {
  readonly #options: ChosenPlaceOptions;
  readonly #handle: HTMLElement;
  readonly #grip: HTMLElement;
  #placement: Box | null = null;
  #drag: Drag | undefined;

  constructor(options: ChosenPlaceOptions, signal: AbortSignal) {
    const { host, moveLabel, resizeLabel, sizes } = options;
    this.#options = options;
    this.#read();
    this.#handle = makePart("media-panel-handle", moveLabel ?? lang("[[Move player =mdpmov]]"));
    this.#handle.role = "button";
    this.#grip = makePart("media-panel-resize", resizeLabel ?? lang("[[Resize player =mdpres]]"));
    this.#grip.role = "group";
    this.#grip.textContent = sizes.fixedHeight === undefined ? "↘" : "↔";
    if (sizes.fixedHeight !== undefined) this.#grip.style.cursor = "ew-resize";
    host.append(this.#handle, this.#grip);

    for (const part of [this.#handle, this.#grip]) {
      part.addEventListener("pointerdown", (event) => this.#startDrag(event), { signal });
      part.addEventListener("pointermove", (event) => this.#followDrag(event), { signal });
      for (const end of ["pointerup", "pointercancel", "lostpointercapture"]) {
        part.addEventListener(end, () => this.endDrag(), { signal });
      }
      part.addEventListener("keydown", (event) => this.#takeKey(event), { signal });
    }
  }

  /** The wanted position in this area, which may cover other things */
  within(area: Box): Box {
    const { sizes } = this.#options;
    this.#placement ??= firstPlacement(sizes, area);
    return withMinimumSize(this.#placement, sizes);
  }

  /** Shows the strip and the corner where they can be used. */
  showHandles(): void {
    const isCompact = this.#options.isCompact();
    const isFloating = this.#options.isFloating();
    this.#handle.hidden = !isFloating && !isCompact;
    // The compact window can't be moved by keys.
    this.#handle.tabIndex = isCompact ? -1 : 0;
    this.#grip.hidden = !isFloating || isCompact;
  }

  endDrag(): void {
    const drag = this.#drag;
    if (!drag) return;
    this.#drag = undefined;
    this.#options.host.classList.remove(DRAGGING);
    if (drag.kind === "window") dragDesktopMediaWindow("end");
    else if (drag.hasMoved) this.#save();
  }

  #read(): void {
    try {
      this.#placement = parsePlacement(this.#options.storage?.getItem(PLACEMENT_KEY) ?? null);
    } catch (error) {
      console.warn("[media panel] Could not read player placement.", error);
    }
  }

  #save(): void {
    try {
      this.#options.storage?.setItem(PLACEMENT_KEY, JSON.stringify(this.#placement));
    } catch (error) {
      console.warn("[media panel] Could not save player placement.", error);
    }
  }

  #startDrag(event: PointerEvent): void {
    const { host, isCompact, isFloating, sizes, visibleBox } = this.#options;
    const part = event.currentTarget as HTMLElement;
    if (!isFloating() || event.button !== 0 || document.body.classList.contains("media-desktop-stage")) return;
    if (isCompact()) {
      if (part !== this.#handle) return;
      this.#drag = { kind: "window" };
      dragDesktopMediaWindow("start");
    } else {
      const from = visibleBox();
      if (sizes.fixedHeight !== undefined) from.height = this.#placement?.height ?? from.height;
      this.#placement = from;
      const kind = part === this.#grip ? "resize" : "move";
      this.#drag = { kind, x: event.clientX, y: event.clientY, from, hasMoved: false };
    }
    part.setPointerCapture(event.pointerId);
    event.preventDefault();
    host.classList.add(DRAGGING);
  }

  #followDrag({ clientX, clientY }: PointerEvent): void {
    const drag = this.#drag;
    if (!drag) return;
    if (drag.kind === "window") {
      dragDesktopMediaWindow("move");
      return;
    }
    drag.hasMoved = true;
    this.#placement = this.#changed(drag.from, clientX - drag.x, clientY - drag.y, drag.kind === "resize");
    this.#options.changed();
  }

  #takeKey(event: KeyboardEvent): void {
    const { changed, isCompact, isFloating } = this.#options;
    const step = Object.hasOwn(STEPS, event.key) ? STEPS[event.key] : undefined;
    if (!step || !isFloating() || !this.#placement || isCompact()) return;
    event.preventDefault();
    // The lists would use this key to move their focus.
    event.stopPropagation();
    this.#placement = this.#changed(this.#placement, ...step, event.shiftKey || event.currentTarget === this.#grip);
    this.#save();
    changed();
  }

  #changed(from: Box, x: number, y: number, isResize: boolean): Box {
    if (!isResize) return { ...from, x: from.x + x, y: from.y + y };
    const { fixedHeight, minHeight, minWidth } = this.#options.sizes;
    const width = Math.max(minWidth, from.width + x);
    const height = fixedHeight === undefined ? Math.max(minHeight + PANEL_STRIP, from.height + y) : from.height;
    return { ...from, width, height };
  }
}
