/**
 * Lets the user see the page behind the settings while choosing a look. While a control is dragged, everything else in
 * the settings is hidden. A button shows only the lists for as long as the user likes, and a new background picture is
 * shown for a moment. The settings screen binds it to its panel, and ends a running preview when it closes.
 *
 * Controls take part with the attribute "data-appearance-preview"; "data-appearance-preview-latch" also includes taps.
 * What stays visible with them is an element around them with "data-appearance-preview-group", and any element of the
 * panel with "data-appearance-preview-keep".
 */
import "./appearance-preview.css";
import { COMPACT_LAYOUT } from "../../lists/index.ts";
import { Browse } from "./browse.ts";
import { hasMoved, isTouchEvent, type PressStart, pointIn, pressStart } from "./gesture.ts";
import { NOTICE_TIME, PreviewNotice } from "./preview-notice.ts";
import { showAlone } from "./shown-alone.ts";

const BUTTON = "#appearancePreview";
const APPEARANCE_PANEL = "#settingsThemePage";
const CONTROL = "[data-appearance-preview]";
const GROUP = "[data-appearance-preview-group]";
const KEPT = "[data-appearance-preview-keep]";
const LATCH = "data-appearance-preview-latch";
const COLOR_PICKER = "dovenix-color-picker";
/** Tells a color picker which of its areas to show alone. */
const PICKER_AREA = "settings-preview-control";
const FALLBACK_FOCUS = "#settingsBack";
const HOLD = "settings-preview-hold";

export interface AppearancePreviewOptions {
  /** If false, the button is hidden and there are no previews. */
  readonly enabled: boolean;
  /** The label of the return button for screen readers, and its visible text */
  readonly returnLabel: string;
  readonly returnHint: string;
  readonly backgroundChangedLabel: string;
  readonly appearanceChangedLabel: string;
  /** Restores the focus. */
  restoreFocus(element: HTMLElement): void;
}

export interface AppearancePreviewBinding {
  /** Ends the current preview. `restore` also restores the focus, `keepNotice` lets the notice disappear by itself. */
  exit(restore?: boolean, keepNotice?: boolean): void;
  /** Call this when the background picture has changed. */
  backgroundChanged(): void;
  destroy(): void;
}

/** A press on a control that has a preview */
interface PreviewPress extends PressStart {
  readonly control: HTMLElement;
  /** The pressed area of a color picker */
  readonly pickerName: string | undefined;
}

/** Adds the previews to the settings panel. */
export function bindAppearancePreview(root: HTMLElement, options: AppearancePreviewOptions): AppearancePreviewBinding {
  return new AppearancePreview(root, options);
}

class AppearancePreview implements AppearancePreviewBinding {
  readonly #root: HTMLElement;
  readonly #options: AppearancePreviewOptions;
  readonly #button: HTMLElement | null;
  readonly #layout = matchMedia(COMPACT_LAYOUT);
  readonly #notice = new PreviewNotice();
  readonly #bound = new AbortController();
  /** "linger" is the short preview after a tap. */
  #mode: "none" | "hold" | "linger" | "browse" = "none";
  #press: PreviewPress | undefined;
  #pressed = new AbortController();
  #showAll: (() => void) | undefined;
  #browse: Browse | undefined;
  #focusTarget: HTMLElement | null = null;
  #exitTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(root: HTMLElement, options: AppearancePreviewOptions) {
    this.#root = root;
    this.#options = options;
    this.#button = root.querySelector<HTMLElement>(BUTTON);
    this.#offer();
    if (options.enabled) this.#listen();
  }

  exit(restore = false, keepNotice = false): void {
    if (!keepNotice) this.#notice.hide();
    clearTimeout(this.#exitTimer);
    this.#dropPress();
    this.#showAll?.();
    this.#showAll = undefined;
    this.#mode = "none";
    const browse = this.#browse;
    this.#browse = undefined;
    if (!browse) return;
    browse.end();
    if (!restore) return;
    const isButtonHidden = this.#button?.classList.contains("hidden") ?? true;
    const target = isButtonHidden ? this.#root.querySelector<HTMLElement>(FALLBACK_FOCUS) : this.#focusTarget;
    if (target) this.#options.restoreFocus(target);
  }

  backgroundChanged(): void {
    if (!this.#isAvailable()) return;
    const { activeElement } = document;
    const isInside = activeElement instanceof HTMLElement && this.#root.contains(activeElement);
    this.#startBrowse(isInside ? activeElement : this.#button, false);
    this.#notice.show(this.#options.backgroundChangedLabel);
    this.#exitTimer = setTimeout(() => this.exit(true, true), NOTICE_TIME);
  }

  destroy(): void {
    this.exit();
    this.#bound.abort();
  }

  #listen(): void {
    const { signal } = this.#bound;
    const first = { capture: true, passive: true, signal };
    for (const type of ["mousedown", "touchstart", "pointerdown"] as const) {
      this.#root.addEventListener(type, (event) => this.#startPress(event), first);
    }
    this.#button?.addEventListener("click", () => this.#isAvailable() && this.#startBrowse(this.#button, true), {
      signal,
    });
    window.addEventListener("blur", () => this.exit(), { signal });
    document.addEventListener("visibilitychange", () => document.hidden && this.exit(), { signal });
    this.#layout.addEventListener("change", () => this.#offer(), { signal });
  }

  /** Shows the button if the settings cover the lists. Otherwise ends the current preview. */
  #offer(): void {
    const isOffered = this.#options.enabled && this.#layout.matches;
    this.#button?.classList.toggle("hidden", !isOffered);
    if (!isOffered) this.exit(this.#mode === "browse");
  }

  #isAvailable(): boolean {
    const panel = this.#root.querySelector(APPEARANCE_PANEL);
    const isOpen = document.body.classList.contains("settingsOpen") && panel?.matches(".active:not(.hidden)") === true;
    return this.#options.enabled && this.#layout.matches && isOpen;
  }

  // ---------- Showing only one control ----------

  #startPress(event: MouseEvent | TouchEvent): void {
    const isOther = isTouchEvent(event) ? event.touches.length > 1 : event.button !== 0;
    if (isOther || this.#press || this.#mode === "hold" || this.#mode === "browse" || !this.#isAvailable()) return;
    if (this.#mode === "linger") {
      if (event.type !== "pointerdown") return;
      clearTimeout(this.#exitTimer);
      this.#mode = "none";
      this.#notice.show(this.#options.appearanceChangedLabel, { stays: true });
    }
    const { control, pickerName } = pressedControl(event);
    if (!control?.closest(APPEARANCE_PANEL) || !this.#root.contains(control)) {
      if (this.#showAll) this.exit();
      return;
    }
    // A color picker stops all later events of a press.
    if ((pickerName !== undefined) !== (event.type === "pointerdown")) return;
    this.#press = { ...pressStart(event), control, pickerName };
    this.#followPress(this.#press);
  }

  #followPress(press: PreviewPress): void {
    this.#pressed = new AbortController();
    const options = { capture: true, passive: true, signal: this.#pressed.signal };
    const on = (names: readonly string[], follow: (event: Event) => void) => {
      for (const name of names) window.addEventListener(`${press.family}${name}`, follow, options);
    };
    on(["move"], (event) => {
      const point = pointIn(event, press);
      if (point && this.#mode === "none" && hasMoved(press, point)) this.#startHold(press);
    });
    on(
      ["up", "end", "cancel"],
      (event) => pointIn(event, press) && this.#endPress(press, !event.type.endsWith("cancel")),
    );
  }

  #startHold({ control, pickerName }: PreviewPress): void {
    this.#showAll?.();
    this.#mode = "hold";
    this.#notice.show(this.#options.appearanceChangedLabel, { stays: true });
    const showAll = showAlone(this.#root, control.closest(GROUP) ?? control, this.#root.querySelector(KEPT));
    this.#root.classList.add(HOLD);
    if (pickerName !== undefined) control.setAttribute(PICKER_AREA, pickerName);
    this.#showAll = () => {
      showAll();
      this.#root.classList.remove(HOLD);
      control.removeAttribute(PICKER_AREA);
    };
  }

  #endPress(press: PreviewPress, isRelease: boolean): void {
    const wasHeld = this.#mode === "hold";
    const latches = press.pickerName !== undefined || press.control.hasAttribute(LATCH);
    if (latches && !wasHeld && isRelease) {
      this.#startHold(press);
      this.#mode = "linger";
      this.#dropPress();
      this.#exitTimer = setTimeout(() => this.exit(false, true), NOTICE_TIME);
    } else {
      this.exit(false, wasHeld && isRelease);
      if (!wasHeld || !isRelease) return;
    }
    this.#notice.show(this.#options.appearanceChangedLabel);
  }

  #dropPress(): void {
    this.#pressed.abort();
    this.#press = undefined;
  }

  // ---------- Showing only the lists ----------

  #startBrowse(focusTarget: HTMLElement | null, showsHint: boolean): void {
    this.exit();
    this.#focusTarget = focusTarget;
    this.#mode = "browse";
    const { returnHint, returnLabel } = this.#options;
    const leave = () => this.exit(true);
    this.#browse = new Browse(this.#root, { returnHint, returnLabel, showsHint, leave }, this.#bound.signal);
  }
}

/** The control with a preview that contains the pressed element, and the pressed area if it is a color picker */
function pressedControl(event: Event): { control: HTMLElement | null; pickerName?: string | undefined } {
  const path = event.composedPath().filter((node) => node instanceof HTMLElement);
  const pickerName = path.find((element) => element.hasAttribute("data-picker"))?.dataset["picker"];
  if (pickerName !== undefined)
    return { control: path.find((element) => element.matches(COLOR_PICKER)) ?? null, pickerName };
  return { control: path.find((element) => element.matches(CONTROL)) ?? null };
}
