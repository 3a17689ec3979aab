/**
 * `xyselect`, the slider, switch and grid of all settings: a handle that moves between numbered places. The element's
 * class sets its look: "switch" (two places), "xyselect-line" (many) or "xyselect-grid" (named places, each an element
 * with the class "xyselect-place"). The markup can contain the handle, including its name for screen readers.
 */
import "./xyselect.css";
import { installFocus } from "../focus/index.ts";
import { plugin, q } from "../q/index.ts";
import { makeElement } from "./make-element.ts";
import { numberOf, type Place, placeAfterKey, placeAt, placeOf, type Size } from "./slide-places.ts";

/** A place: a number, or "x,y" in a grid */
export type XyselectValue = string | number;

interface CommonOptions {
  /** The number of columns */
  cols: number;
  /** The initial place of the handle */
  value?: XyselectValue | undefined;
  /** If false, only the handle reacts to clicks. */
  autoSelect?: boolean | undefined;
  /** The name for screen readers, if the markup has none */
  label?: string | undefined;
  /** The name of a place for screen readers, also shown while a line is moved; its number by default */
  text?: ((column: number, row: number) => string) | undefined;
  /** Called once when the control is ready. */
  init?(element: HTMLElement): unknown;
}

/** Callbacks receive the value and the element. */
export interface LineOptions extends CommonOptions {
  rows?: undefined;
  /** Called for every step. */
  change?(value: number, element: HTMLElement): unknown;
  /** Called when the user releases the handle, and after every key press. */
  commit?(value: number, element: HTMLElement): unknown;
  /** Called after `commit` if the value has changed. */
  done?(value: number, row: number, element: HTMLElement): unknown;
}

/** Callbacks receive column, row and the element. */
export interface GridOptions extends CommonOptions {
  rows: number;
  change?(column: number, row: number, element: HTMLElement): unknown;
  commit?(column: number, row: number, element: HTMLElement): unknown;
  done?(column: number, row: number, element: HTMLElement): unknown;
}

export type XyselectOptions = LineOptions | GridOptions;

declare module "../q/index.ts" {
  interface QChain<Entry> {
    /** Turns the elements into slide controls. */
    xyselect(options: XyselectOptions): this;
    /** Moves the handles. Unless `quietly` is set, the callbacks run as if the user had done it. */
    xyselect(what: "value", value: XyselectValue, quietly?: boolean): this;
  }
}

const HANDLE = "_xyselect-handle";
const VALUE_CLASS = "xyselect-value-";
/** The last committed value. During `change`, `commit` and `done`, it is still the previous one. */
const COMMITTED = "value-commit";

const KEYS = "keydown.xyselect";
/** Beyond this distance, the pointer drags instead of clicking, in pixels. Fingers slip when they tap. */
const JITTER = 10;

type Point = Pick<PointerEvent, "clientX" | "clientY">;

/** The current press */
interface Press {
  pointer: number;
  start: Point;
  /** Where the pointer is now */
  at: Point;
  /** The distance from the center of the handle to the pointer */
  held: { x: number; y: number };
  hasMoved: boolean;
  /** Nothing changes before the pointer has moved or been released: a finger or pen may be about to scroll the page. */
  waits: boolean;
  /** False if the press scrolls the page, and until "mousedown", which the page stops for some second clicks. */
  counts: boolean;
}

const controls = new WeakMap<HTMLElement, SlideControl>();

class SlideControl {
  readonly #element: HTMLElement;
  readonly #handle: HTMLElement;
  readonly #options: XyselectOptions;
  readonly #size: Size;
  readonly #names: HTMLElement[];
  readonly #isSwitch: boolean;
  readonly #ended = new AbortController();
  #place: Place;
  #press: Press | undefined;

  constructor(element: HTMLElement, options: XyselectOptions) {
    this.#element = element;
    this.#options = options;
    this.#size = { columns: Math.max(1, options.cols), rows: Math.max(1, options.rows ?? 1) };
    this.#place = placeOf(options.value ?? 0, this.#size);
    this.#names = [...element.querySelectorAll<HTMLElement>(":scope > .xyselect-place")];
    this.#isSwitch = this.#size.columns === 2 && this.#size.rows === 1 && !this.#names.length;
    this.#handle = element.querySelector<HTMLElement>(`:scope > .${HANDLE}`) ?? this.#addHandle();
    element.classList.add("xyselect-bound");
    // Otherwise, vertical movements scroll the page.
    if (this.#size.rows > 1) element.style.touchAction = "none";
    this.#describe();
    this.#draw();
    this.#settle();
    this.#listen();
    options.init?.(element);
  }

  end(): void {
    this.#ended.abort();
    if (this.#hasFocus()) this.#leaveKeys();
  }

  set(value: XyselectValue, quietly: boolean): void {
    const place = placeOf(value, this.#size);
    this.#place = place;
    this.#draw();
    if (!quietly) {
      this.#tell("change");
      this.#tell("commit");
      this.#tell("done");
    }
    this.#settle();
  }

  #addHandle(): HTMLElement {
    const handle = makeElement("span", HANDLE);
    this.#element.prepend(handle);
    return handle;
  }

  /** Gives the handle its role, its range and the name of the control. */
  #describe(): void {
    const handle = this.#handle;
    handle.tabIndex = 0;
    handle.role = this.#isSwitch ? "switch" : "slider";
    if (!this.#isSwitch) {
      handle.ariaValueMin = "0";
      handle.ariaValueMax = String(this.#size.columns * this.#size.rows - 1);
    }
    if (this.#options.label) handle.ariaLabel = this.#options.label;
    // Screen readers read them as the handle's value.
    for (const place of this.#names) place.ariaHidden = "true";
    q(handle).captureFocus();
  }

  #draw(): void {
    const element = this.#element;
    const handle = this.#handle;
    const { column, row } = this.#place;
    const { columns, rows } = this.#size;
    const number = numberOf(this.#place, this.#size);
    const values = { cols: columns, rows, x: column, y: row };
    for (const [name, value] of Object.entries(values)) element.style.setProperty(`--xyselect-${name}`, String(value));
    for (const [index, place] of this.#names.entries()) place.classList.toggle("selected", index === number);

    const holder = element.parentElement?.classList;
    const earlier = [...(holder ?? [])].filter((name) => name.startsWith(VALUE_CLASS));
    holder?.remove(...earlier);
    holder?.add(`${VALUE_CLASS}${number}`);

    if (this.#isSwitch) handle.ariaChecked = String(column === 1);
    else {
      handle.ariaValueNow = String(number);
      handle.ariaValueText =
        this.#options.text?.(column, row) ?? this.#names[number]?.textContent.trim() ?? String(number);
    }
  }

  #settle(): void {
    const { column, row } = this.#place;
    const value = this.#options.rows === undefined ? String(column) : `${column},${row}`;
    this.#element.setAttribute(COMMITTED, value);
  }

  #tell(event: "change" | "commit" | "done"): void {
    const options = this.#options;
    const { column, row } = this.#place;
    if (options.rows !== undefined) options[event]?.(column, row, this.#element);
    else if (event === "done") options.done?.(column, row, this.#element);
    else options[event]?.(column, this.#element);
  }

  #moveTo(place: Place): void {
    if (place.column === this.#place.column && place.row === this.#place.row) return;
    this.#place = place;
    this.#draw();
    this.#tell("change");
  }

  get #committed(): Place {
    return placeOf(this.#element.getAttribute(COMMITTED) ?? 0, this.#size);
  }

  /** The user has released the handle. */
  #finish(): void {
    const { column, row } = this.#place;
    const before = this.#committed;
    this.#tell("commit");
    if (column !== before.column || row !== before.row) this.#tell("done");
    this.#settle();
  }

  #isBlocked(): boolean {
    return (
      this.#element.ariaBusy === "true" || this.#element.closest(".disabled, [aria-disabled='true'], [inert]") !== null
    );
  }

  #listen(): void {
    const element = this.#element;
    const { signal } = this.#ended;
    element.addEventListener("pointerdown", (event) => this.#startPress(event), { signal });
    element.addEventListener("pointermove", (event) => this.#followPress(event), { signal });
    element.addEventListener(
      "pointercancel",
      ({ pointerId }) => {
        if (pointerId === this.#press?.pointer) this.#press.counts = false;
      },
      { signal },
    );
    element.addEventListener("lostpointercapture", (event) => this.#endPress(event), { signal });
    element.addEventListener("click", (event) => this.#followClick(event), { signal });
    element.addEventListener("mousedown", (event) => this.#confirmPress(event), { signal });
    this.#handle.addEventListener("focus", () => this.#bindKeys(), { signal });
    this.#handle.addEventListener("blur", () => this.#leaveKeys(), { signal });
    if (this.#hasFocus()) this.#bindKeys();
  }

  #startPress(event: PointerEvent): void {
    const { button, clientX, clientY, isPrimary, pointerId, pointerType, target } = event;
    const isOnHandle = this.#handle.contains(target as Node);
    const isMeant = isOnHandle || this.#options.autoSelect !== false;
    if (!isPrimary || button !== 0 || !isMeant || this.#isBlocked()) return;
    this.#element.setPointerCapture(pointerId);
    this.#handle.focus({ preventScroll: true, focusVisible: false });
    const held = { x: 0, y: 0 };
    // A knob doesn't jump if it is held at its edge. If the handle covers a whole place, the position of the pointer
    // counts.
    if (isOnHandle && !this.#names.length && !this.#isSwitch) {
      const { height, left, top, width } = this.#handle.getBoundingClientRect();
      held.x = clientX - left - width / 2;
      held.y = clientY - top - height / 2;
    }
    // Fingers and pens can scroll, and cause "mousedown" only after the press.
    const isMouse = pointerType === "mouse";
    const waits = this.#isSwitch || !isMouse;
    this.#press = { pointer: pointerId, start: event, at: event, held, hasMoved: false, waits, counts: !isMouse };
    if (!waits) this.#moveTo(this.#placeUnder(event));
  }

  #confirmPress(event: MouseEvent): void {
    // Pressing any part of the control focuses the handle.
    event.preventDefault();
    if (this.#press) this.#press.counts = true;
  }

  #followPress(event: PointerEvent): void {
    const press = this.#press;
    if (event.pointerId !== press?.pointer) return;
    press.at = event;
    const across = Math.abs(event.clientX - press.start.clientX);
    const along = Math.abs(event.clientY - press.start.clientY);
    // In a single row, only horizontal movements drag the handle.
    press.hasMoved ||= across > JITTER || (along > JITTER && this.#size.rows > 1);
    if (press.hasMoved || !press.waits) this.#moveTo(this.#placeUnder(event));
  }

  #endPress({ pointerId }: PointerEvent): void {
    const press = this.#press;
    if (pointerId !== press?.pointer) return;
    if (!press.counts) this.#moveTo(this.#committed);
    // A click anywhere toggles a switch, unlike a line with two places.
    else if (this.#isSwitch && !press.hasMoved) this.#moveTo({ column: 1 - this.#place.column, row: 0 });
    else this.#moveTo(this.#placeUnder(press.at));
    this.#press = undefined;
    this.#finish();
  }

  /**
   * Handles presses by screen readers and voice control, which don't fire "lostpointercapture". All other presses have
   * ended by the time of the click.
   */
  #followClick({ detail }: MouseEvent): void {
    const press = this.#press;
    if ((detail && !press) || this.#isBlocked()) return;
    if (this.#isSwitch) this.#moveTo({ column: 1 - this.#place.column, row: 0 });
    else if (press) this.#moveTo(this.#placeUnder(press.at));
    this.#press = undefined;
    this.#finish();
  }

  #placeUnder({ clientX, clientY }: Point): Place {
    const element = this.#element;
    const handle = this.#handle;
    const { columns, rows } = this.#size;
    const { height, left, top, width } = element.getBoundingClientRect();
    const { x, y } = this.#press!.held;
    // The page may be scaled.
    const across = ((clientX - x - left) * element.offsetWidth) / width;
    const down = ((clientY - y - top) * element.offsetHeight) / height;
    return {
      column: placeAt(across, element.offsetWidth, handle.offsetWidth, columns),
      row: placeAt(down, element.offsetHeight, handle.offsetHeight, rows),
    };
  }

  /** Listens on the body. Code that takes over the keyboard without moving the focus has to remove this listener. */
  #bindKeys(): void {
    q("body")
      .unbind(KEYS)
      .bind(KEYS, (event) => this.#followKey(event));
  }

  #leaveKeys(): void {
    q("body").unbind(KEYS);
  }

  #hasFocus(): boolean {
    return document.activeElement === this.#handle;
  }

  #followKey(event: KeyboardEvent): void {
    const { altKey, ctrlKey, key, metaKey, shiftKey } = event;
    if (event.target !== this.#handle || altKey || ctrlKey || metaKey || shiftKey || this.#isBlocked()) return;
    const turns = this.#isSwitch && (key === " " || key === "Enter");
    const place = turns ? { column: 1 - this.#place.column, row: 0 } : placeAfterKey(key, this.#place, this.#size);
    if (!place) return;
    event.preventDefault();
    event.stopPropagation();
    if ((turns && event.repeat) || (place.column === this.#place.column && place.row === this.#place.row)) return;
    this.#moveTo(place);
    this.#finish();
  }
}

/** Adds `xyselect` to chains. */
export function installXyselect(): void {
  installFocus();
  plugin("xyselect", function (given: XyselectOptions | "value", value: XyselectValue = 0, quietly = false) {
    this.each((_index, element) => {
      if (given === "value") controls.get(element)?.set(value, quietly);
      else {
        controls.get(element)?.end();
        controls.set(element, new SlideControl(element, given));
      }
    });
    return this;
  });
}
