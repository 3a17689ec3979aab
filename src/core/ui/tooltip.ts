/**
 * The page's tooltip. It shows the label of an element with the class "basic-tooltip" after the pointer has rested on
 * it, or the focus was moved there with the keyboard. All elements share one tooltip.
 */
import "./tooltip.css";
import { makeElement } from "./make-element.ts";
import { placeTooltip } from "./tooltip-placement.ts";
import { showOnTop } from "./top-layer.ts";

/** Distinguishes a focus moved with the keyboard from others. The tooltip reports the events to it. */
export interface KeyboardNavigation {
  keydown(event: KeyboardEvent): unknown;
  keyup(event: KeyboardEvent): unknown;
  reset(): void;
  isKeyboardNavigationActive(): boolean;
}

const ANCHOR = ".basic-tooltip";
/** In milliseconds. An anchor can override it. */
const DELAY = 1500;
/** Smaller movements of the pointer are ignored, in pixels. */
const JITTER = 2;

interface Point {
  x: number;
  y: number;
}

function anchorOf(target: EventTarget | null): HTMLElement | null {
  return target instanceof Element ? target.closest<HTMLElement>(ANCHOR) : null;
}

function labelOf({ ariaLabel, dataset }: HTMLElement): string {
  return dataset["title"] || ariaLabel || "";
}

function delayOf({ dataset }: HTMLElement): number {
  const delay = dataset["tooltipDelay"] ?? "";
  return /^\d+$/.test(delay) ? Number(delay) : DELAY;
}

/** Shows tooltips until the signal is aborted, except while something is dragged. */
export function installBasicTooltip(
  keyboard: KeyboardNavigation,
  signal: AbortSignal,
  isDragging: () => boolean = () => false,
): void {
  const tooltip = new Tooltip(isDragging);
  signal.addEventListener("abort", () => tooltip.remove(), { once: true });

  const bubbling = { signal };
  const capturing = { signal, capture: true };
  document.addEventListener("mouseover", (event) => tooltip.schedule(anchorOf(event.target), event), bubbling);
  document.addEventListener("mousemove", (event) => tooltip.followPointer(anchorOf(event.target), event), bubbling);
  document.addEventListener(
    "mouseout",
    ({ relatedTarget, target }) => {
      const anchor = anchorOf(target);
      if (anchor && !anchor.contains(relatedTarget as Node | null)) tooltip.hide();
    },
    bubbling,
  );
  document.addEventListener(
    "focusin",
    ({ target }) => {
      if (keyboard.isKeyboardNavigationActive()) tooltip.schedule(anchorOf(target));
    },
    bubbling,
  );
  document.addEventListener("focusout", () => tooltip.hide(), bubbling);
  document.addEventListener("keydown", (event) => keyboard.keydown(event), capturing);
  document.addEventListener("keyup", (event) => keyboard.keyup(event), capturing);
  for (const press of ["pointerdown", "mousedown", "touchstart"]) {
    document.addEventListener(
      press,
      () => {
        keyboard.reset();
        tooltip.hide();
      },
      capturing,
    );
  }
  for (const name of ["click", "dragstart"]) document.addEventListener(name, () => tooltip.hide(), capturing);
  window.addEventListener("blur", () => keyboard.reset(), bubbling);
}

class Tooltip {
  #element: HTMLElement | undefined;
  #anchor: HTMLElement | undefined;
  /** The position of the pointer when the tooltip was scheduled; undefined if the keyboard was used */
  #pointer: Point | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isShown = false;
  /** An anchor may change its label while the tooltip is visible: "Play" becomes "Pause". */
  readonly #labels = new MutationObserver(() => this.#follow());
  readonly #isDragging: () => boolean;

  constructor(isDragging: () => boolean) {
    this.#isDragging = isDragging;
  }

  /** Handles pointer movements over an anchor. If no tooltip is visible yet, the pointer has to come to rest first. */
  followPointer(anchor: HTMLElement | null, event: MouseEvent): void {
    const { x, y } = this.#pointer ?? { x: Number.NaN, y: Number.NaN };
    const rests = Math.abs(event.clientX - x) <= JITTER && Math.abs(event.clientY - y) <= JITTER;
    if (anchor !== this.#anchor || !rests) this.schedule(anchor, event);
  }

  /** Shows the anchor's label after its delay. */
  schedule(anchor: HTMLElement | null, event?: MouseEvent): void {
    if (!anchor) return;
    if (this.#isDragging() || event?.buttons) {
      this.hide();
      return;
    }
    if (!labelOf(anchor) || (anchor === this.#anchor && this.#isShown)) return;
    this.hide();
    this.#anchor = anchor;
    this.#pointer = event && { x: event.clientX, y: event.clientY };
    this.#timer = setTimeout(() => this.#show(anchor), delayOf(anchor));
  }

  hide(): void {
    clearTimeout(this.#timer);
    this.#labels.disconnect();
    this.#anchor?.classList.remove("tooltip-visible");
    this.#anchor = undefined;
    this.#pointer = undefined;
    this.#isShown = false;
    this.#element?.classList.remove("visible");
    if (this.#element?.matches(":popover-open")) this.#element.hidePopover();
  }

  remove(): void {
    this.hide();
    this.#element?.remove();
    this.#element = undefined;
  }

  #show(anchor: HTMLElement): void {
    // In the meantime, a drag may have begun, the anchor may have been removed, or its menu may have opened in the same
    // place.
    if (this.#isDragging() || !anchor.isConnected || anchor.ariaExpanded === "true") {
      this.hide();
      return;
    }
    this.#element ??= makeTooltip();
    showOnTop(this.#element);
    this.#place(anchor, this.#element);
    this.#element.classList.add("visible");
    anchor.classList.add("tooltip-visible");
    this.#isShown = true;
    this.#labels.observe(anchor, { attributeFilter: ["aria-label", "data-title"] });
  }

  #follow(): void {
    const anchor = this.#anchor;
    if (!anchor || !this.#element || !labelOf(anchor)) this.hide();
    else this.#place(anchor, this.#element);
  }

  #place(anchor: HTMLElement, element: HTMLElement): void {
    element.querySelector(".basic-tooltip-label")!.textContent = labelOf(anchor);
    const { innerHeight: height, innerWidth: width } = window;
    const preferAbove = anchor.classList.contains("tooltip-above");
    const size = element.getBoundingClientRect();
    const place = placeTooltip(anchor.getBoundingClientRect(), size, { width, height }, preferAbove);
    element.classList.toggle("above", place.above);
    element.style.left = `${place.left}px`;
    element.style.top = `${place.top}px`;
    element.style.setProperty("--basic-tooltip-arrow-left", `${place.arrowLeft}px`);
  }
}

function makeTooltip(): HTMLElement {
  const element = makeElement("div", "basicTooltip pageTooltip");
  // Screen readers have already read the label of the element.
  element.ariaHidden = "true";
  element.append(makeElement("span", "basic-tooltip-label"));
  document.body.append(element);
  return element;
}
