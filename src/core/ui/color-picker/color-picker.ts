/**
 * `dovenix-color-picker`: a button that shows a color. It opens swatches, the shades of a hue, the hues and, with the
 * attribute "show-transparency", the transparency. It doesn't know about settings: set `value` and `transparency`, and
 * listen to "color-preview" (while the user drags) and "color-change" (when a color has been chosen).
 */
import { lang } from "../../texts/index.ts";
import {
  clampNumber,
  DEFAULT_COLOR_SWATCHES,
  DEFAULT_PICKER_COLOR,
  type Hsv,
  hexToRgb,
  hsvToRgb,
  normalizePickerColor,
  rgbToHex,
  rgbToHsv,
} from "../colors/index.ts";
import styles from "./color-picker.css?inline";

const TAG = "dovenix-color-picker";

/**
 * The detail of both events. It holds the complete choice, even if only one of the two values has
 * changed.
 */
export interface PickedColor {
  /** "#rrggbb" */
  readonly value: string;
  /** In whole percent. */
  readonly transparency: number;
}

declare global {
  interface HTMLElementTagNameMap {
    "dovenix-color-picker": ColorPickerElement;
  }
  interface HTMLElementEventMap {
    "color-preview": CustomEvent<PickedColor>;
    "color-change": CustomEvent<PickedColor>;
  }
}

/** The accessible names of the areas */
const AREAS = {
  sv: "[[Saturation and brightness =stcsab]]",
  hue: "[[Hue =stchue]]",
  transparency: "[[Transparency =aptran]]",
} as const;

/**
 * The same names are the `data-picker` values in the markup, which the casts from `dataset` rely
 * on.
 */
type Area = keyof typeof AREAS;

/** How far a key moves the handle to the right and up, as a fraction of the area */
const ARROWS: Readonly<Record<string, readonly [across: number, up: number]>> = {
  ArrowLeft: [-0.02, 0],
  ArrowRight: [0.02, 0],
  ArrowDown: [0, -0.02],
  ArrowUp: [0, 0.02],
};

/**
 * Parsed once per element. Later renders look these nodes up by class and `data-picker`, so a
 * renamed one must be changed there too.
 */
const MARKUP = `
<button type="button" class="trigger" data-action="toggle"><span class="chip"></span><span class="value"></span><span class="meta"></span></button>
<div class="popover">
  <div class="swatches"></div>
  <div data-picker="sv" role="slider" tabindex="0"><span></span></div>
  <div data-picker="hue" role="slider" tabindex="0"><span></span></div>
  <div data-picker="transparency" role="slider" tabindex="0"><span></span></div>
</div>`;

/**
 * Attributes and setters lead to `attributeChangedCallback`, user input to `#take` or `#pick`.
 * Both ways update the private fields and render, but only user input sends events. The user's
 * choice isn't written back to the attributes, so these may be older than the properties.
 */
export class ColorPickerElement extends HTMLElement {
  static readonly observedAttributes = ["value", "transparency", "show-transparency"];

  readonly #root = this.attachShadow({ mode: "open" });
  #value = DEFAULT_PICKER_COLOR;
  /**
   * Whole percent from 0 to 100; 0 is opaque.
   */
  #transparency = 0;
  /** The areas change this, and the color is derived from it. This preserves the hue of black and gray. */
  #hsv: Hsv = rgbToHsv(hexToRgb(DEFAULT_PICKER_COLOR));
  #isOpen = false;
  /**
   * Set only while a drag is running. Aborting it removes all its window listeners at once.
   */
  #drag: AbortController | undefined;
  /**
   * The "swatches" attribute at the last fill. It starts as undefined, which differs even from a
   * missing attribute, so the first render fills the list.
   */
  #shownSwatches: string | undefined;

  constructor() {
    super();
    this.#root.innerHTML = `<style>${styles}</style>${MARKUP}`;
    // The listeners are on the root, so they also cover swatches that are created later.
    this.#root.addEventListener("click", (event) => this.#followClick(event));
    this.#root.addEventListener("keydown", (event) => this.#followKey(event as KeyboardEvent));
    this.#root.addEventListener("pointerdown", (event) => this.#startDrag(event as PointerEvent));
  }

  /** The color as "#rrggbb". Invalid values are ignored. */
  get value(): string {
    return this.#value;
  }
  set value(color: unknown) {
    // Setting the attribute runs `attributeChangedCallback` before this returns. An invalid color
    // writes the current one instead.
    this.setAttribute("value", normalizePickerColor(color, this.#value));
  }

  /** From 0 to 100. */
  get transparency(): number {
    return this.#transparency;
  }
  set transparency(percent: unknown) {
    this.setAttribute("transparency", String(Math.round(clampNumber(percent, 0, 100))));
  }

  connectedCallback(): void {
    // An element without any observed attribute gets its first render here.
    this.#render();
  }

  disconnectedCallback(): void {
    // The listeners of a drag are on the window and would outlive the element. No event reports
    // this end.
    this.#endDrag();
  }

  /** Reads only the changed attribute, because the other one may be older than the user's choice. */
  attributeChangedCallback(name: string, _before: string | null, now: string | null): void {
    if (name === "value") this.#take(now);
    else if (name === "transparency") {
      this.#transparency = Math.round(clampNumber(now, 0, 100, this.#transparency));
    }
    // "show-transparency" needs no field, because rendering reads it directly.
    this.#render();
  }

  /** Setting the same color again preserves the hue of a gray. */
  #take(color: unknown): void {
    const value = normalizePickerColor(color, this.#value);
    if (value === this.#value) return;
    this.#value = value;
    this.#hsv = rgbToHsv(hexToRgb(value));
  }

  #tell(name: "color-preview" | "color-change"): void {
    const detail: PickedColor = { value: this.#value, transparency: this.#transparency };
    // Without `composed`, the event would stop at the edge of a shadow tree that contains the
    // picker.
    this.dispatchEvent(new CustomEvent(name, { bubbles: true, composed: true, detail }));
  }

  #followClick(event: Event): void {
    // A click on the chip or text inside the trigger counts for the trigger. Elsewhere, both
    // values are undefined and nothing happens.
    const { action, color } = closestFromEvent(event, "[data-action]")?.dataset ?? {};
    if (action === "toggle") this.#open(!this.#isOpen);
    else if (action === "swatch") {
      this.#take(color);
      this.#render();
      this.#tell("color-change");
    }
  }

  #followKey(event: KeyboardEvent): void {
    const { altKey, ctrlKey, isComposing, key, metaKey, shiftKey } = event;
    const area = closestFromEvent(event, "[data-picker]")?.dataset["picker"] as Area | undefined;
    const arrow = ARROWS[key];
    if (area && arrow && !(altKey || ctrlKey || metaKey || shiftKey)) {
      event.preventDefault();
      event.stopPropagation();
      this.#moveBy(area, ...arrow);
      return;
    }
    // During composition, Escape belongs to the input method.
    if (key !== "Escape" || isComposing || !this.#isOpen) return;
    // The key closes only the picker, not a panel or dialog around it.
    event.preventDefault();
    event.stopPropagation();
    this.#open(false);
    // Hiding the popover would otherwise take the focus away from a swatch or slider in it.
    this.#part(".trigger").focus();
  }

  #moveBy(area: Area, across: number, up: number): void {
    const { h, s, v } = this.#hsv;
    const add = (share: number, more: number) => clampNumber(share + more, 0, 1);
    if (area === "sv") this.#pick(area, add(s, across), add(v, up));
    else this.#pick(area, add(area === "hue" ? h / 360 : this.#transparency / 100, across + up));
    this.#tell("color-change");
  }

  /** Chooses the value at a position in an area, given as fractions of its size from the left and from the bottom. */
  #pick(area: Area, across: number, up = 0): void {
    if (area === "transparency") this.#transparency = Math.round(100 * across);
    else {
      // The right end gives 360 rather than 0, which keeps the handle at that edge.
      if (area === "hue") this.#hsv.h = 360 * across;
      else Object.assign(this.#hsv, { s: across, v: up });
      // The hex color is derived from the exact shares. Reading them back from it would add
      // rounding errors with every step.
      this.#value = rgbToHex(hsvToRgb(this.#hsv));
    }
    this.#render();
  }

  #open(isOpen: boolean): void {
    this.#isOpen = isOpen;
    this.#render();
  }

  #startDrag(event: PointerEvent): void {
    const area = closestFromEvent(event, "[data-picker]");
    // Ignores a second press during a drag, buttons other than the main one and additional
    // fingers.
    if (!area || this.#drag || event.button > 0 || !event.isPrimary) return;
    requestHaptic();
    event.preventDefault();
    this.toggleAttribute("data-dragging", true);
    const rectangle = area.getBoundingClientRect();
    const kind = area.dataset["picker"] as Area;
    const update = (at: PointerEvent, isDone = false) => {
      // Screen coordinates grow downward, but `#pick` counts from the bottom: a pointer 20% below
      // the top gives a brightness of 0.8. Hue and transparency ignore this second value.
      this.#pick(kind, pointerRatio(at, rectangle, "x"), 1 - pointerRatio(at, rectangle, "y"));
      this.#tell(isDone ? "color-change" : "color-preview");
    };

    this.#drag = new AbortController();
    const { signal } = this.#drag;
    const isSame = ({ pointerId }: PointerEvent) => pointerId === event.pointerId;
    // The last previewed color becomes the final one, without a new position.
    const breakOff = () => {
      this.#endDrag();
      this.#tell("color-change");
    };
    // On the window, moves and the release are noticed even outside the area.
    window.addEventListener("pointermove", (move) => isSame(move) && update(move), { signal });
    window.addEventListener("pointercancel", (cancel) => isSame(cancel) && breakOff(), { signal });
    window.addEventListener("blur", breakOff, { signal });
    window.addEventListener(
      "pointerup",
      (release) => {
        if (!isSame(release)) return;
        // Ends the drag first, so that listeners to "color-change" find the picker without
        // "data-dragging".
        this.#endDrag();
        requestHaptic();
        update(release, true);
      },
      { signal },
    );
    // The press itself already picks a color, so a tap without any movement is enough.
    update(event);
  }

  /**
   * Also called without a drag, when it changes nothing.
   */
  #endDrag(): void {
    this.#drag?.abort();
    this.#drag = undefined;
    this.toggleAttribute("data-dragging", false);
  }

  /** Keeps the elements, so that they don't lose the focus or a drag. */
  #render(): void {
    const { h, s, v } = this.#hsv;
    const { r, g, b } = hexToRgb(this.#value);
    const showsTransparency = this.hasAttribute("show-transparency");
    const percent = (share: number) => `${Math.round(100 * share)}%`;
    this.#part(".trigger").ariaExpanded = String(this.#isOpen);
    // Red at 25% transparency becomes `rgba(255,0,0,0.75)`.
    this.#part(".chip").style.background = `rgba(${[r, g, b, 1 - this.#transparency / 100].join()})`;
    this.#part(".value").textContent = this.#value;
    this.#part(".meta").textContent = showsTransparency ? `${this.#transparency}%` : "";

    const popover = this.#part(".popover");
    popover.hidden = !this.#isOpen;
    // The hue at full strength, so that the area still shows blue shades while the picked color is
    // black.
    popover.style.setProperty("--pure", rgbToHex(hsvToRgb({ h, s: 1, v: 1 })));
    popover.style.setProperty("--picked", this.#value);
    this.#fillSwatches();
    Object.assign(this.#part("[data-picker=sv] > span").style, { left: percent(s), top: percent(1 - v) });
    this.#part("[data-picker=hue] > span").style.left = percent(h / 360);
    // Hiding the slider doesn't reset the percentage; events still report it.
    this.#part("[data-picker=transparency]").hidden = !showsTransparency;
    this.#part("[data-picker=transparency] > span").style.left = `${this.#transparency}%`;
    const values = { sv: this.#value, hue: `${Math.round(h)}°`, transparency: `${this.#transparency}%` };
    // A slider has only one numeric value, so the two-dimensional area gives its brightness there
    // and the whole color as text.
    const shares = { sv: v, hue: h / 360, transparency: this.#transparency / 100 };
    for (const area of Object.keys(AREAS) as Area[]) {
      const slider = this.#part(`[data-picker=${area}]`);
      slider.ariaLabel = lang(AREAS[area]);
      slider.ariaValueNow = String(Math.round(100 * shares[area]));
      slider.ariaValueText = values[area];
    }
  }

  #fillSwatches(): void {
    const given = this.getAttribute("swatches") ?? "";
    // Replacing the buttons at every render would take the focus from the swatch just chosen.
    if (given === this.#shownSwatches) return;
    this.#shownSwatches = given;
    // Invalid entries become empty and are dropped. If none is left, the default swatches are
    // used.
    const valid = given.split(",").flatMap((text) => normalizePickerColor(text, "") || []);
    const swatches = (valid.length ? valid : DEFAULT_COLOR_SWATCHES).map((color) => {
      const swatch = document.createElement("button");
      swatch.type = "button";
      Object.assign(swatch.dataset, { action: "swatch", color });
      swatch.ariaLabel = color;
      swatch.style.background = color;
      return swatch;
    });
    this.#part(".swatches").replaceChildren(...swatches);
  }

  #part(selector: string): HTMLElement {
    return this.#root.querySelector<HTMLElement>(selector)!;
  }
}

/** The position of the pointer along one side of a rectangle, from 0 to 1 */
export function pointerRatio(
  { clientX, clientY }: Pick<PointerEvent, "clientX" | "clientY">,
  { height, left, top, width }: Pick<DOMRect, "height" | "left" | "top" | "width">,
  axis: "x" | "y",
): number {
  const [offset, length] = axis === "x" ? [clientX - left, width] : [clientY - top, height];
  // An area without a size would lead to a division by zero. Otherwise, with a left edge at 100
  // and a width of 200, a pointer at 150 gives 0.25 and one at 400 gives 1.
  return length > 0 ? clampNumber(offset / length, 0, 1) : 0;
}

function closestFromEvent({ target }: Event, selector: string): HTMLElement | null {
  // A text node has no `closest`, so the search starts at its parent.
  const element = target instanceof Element ? target : target instanceof Node ? target.parentElement : null;
  return element?.closest<HTMLElement>(selector) ?? null;
}

function requestHaptic(): void {
  window.dispatchEvent(new Event("dovenix-interface-haptic"));
}

/** Registers the element. Further calls do nothing. */
export function defineColorPicker(): void {
  // Defining the same name twice would throw an error.
  if (!customElements.get(TAG)) customElements.define(TAG, ColorPickerElement);
}
