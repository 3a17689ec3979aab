/** The slider of the bar's brightness button, which makes the video lighter or darker */
import { q } from "../../../core/q/index.ts";
import { createPopoverFrame, makeElement } from "../../../core/ui/index.ts";
import { clampVideoBrightness, VIDEO_BRIGHTNESS_RANGE } from "../surface/index.ts";
import { makeOrderIcon } from "./control-icons.ts";
import { MenuPopover } from "./menu-popover.ts";
import { followPage, onInteractionOutside } from "./open-popover.ts";

export interface BrightnessOptions {
  /** `commit` is false while the slider is still being moved. */
  change(value: number, commit: boolean): void;
  labels: { title: string; reset: string };
}

export interface BrightnessPopover {
  /** Opens or closes the slider. `keyboard` makes the focus visible. */
  toggle(keyboard?: boolean): void;
  close(focusButton?: boolean): void;
  update(value: unknown): void;
}

interface Controls {
  frame: HTMLElement;
  slider: HTMLInputElement;
  text: HTMLElement;
  reset: HTMLButtonElement;
}

const WIDTH = 300;

let lastId = 0;

/** Adds the slider to a button. Its frame is inserted into `host`, or beside the button if that is above the video. */
export function createBrightnessPopover(
  host: HTMLElement,
  button: HTMLElement,
  { change, labels }: BrightnessOptions,
): BrightnessPopover {
  const popover = new MenuPopover({ width: WIDTH });
  let controls: Controls | null = null;
  let opened = new AbortController();
  let value = 0;
  button.ariaHasPopup = "dialog";
  button.ariaExpanded = "false";

  function show(next: unknown): void {
    value = clampVideoBrightness(next);
    if (!controls) return;
    const { reset, slider, text } = controls;
    const { max, min } = VIDEO_BRIGHTNESS_RANGE;
    slider.value = String(value);
    slider.style.setProperty("--at", String((value - min) / (max - min)));
    text.textContent = slider.ariaValueText = `${value > 0 ? "+" : ""}${value}%`;
    reset.disabled = value === 0;
  }

  function makeControls(): Controls {
    const { frame, scroll } = createPopoverFrame(`media-brightness-${++lastId}`, labels.title, "media-brightness");
    frame.role = "dialog";
    scroll.classList.add("media-brightness-body");
    const slider = makeElement("input", "media-brightness-slider");
    slider.type = "range";
    for (const [name, limit] of Object.entries(VIDEO_BRIGHTNESS_RANGE)) slider.setAttribute(name, String(limit));
    slider.ariaLabel = labels.title;
    const settle = (commit: boolean) => () => {
      show(slider.value);
      change(value, commit);
    };
    slider.addEventListener("input", settle(false));
    slider.addEventListener("change", settle(true));
    const text = makeElement("span", "media-brightness-value");
    text.ariaHidden = "true";
    const reset = makeElement("button", "iconButton small basic-tooltip");
    reset.type = "button";
    reset.ariaLabel = reset.dataset["title"] = labels.reset;
    reset.append(makeOrderIcon("reset"));
    reset.addEventListener("click", () => {
      show(0);
      change(0, true);
      q(slider).smartFocus();
    });
    scroll.append(slider, text, reset);
    q(slider).captureFocus();
    q(reset).captureFocus();
    return { frame, slider, text, reset };
  }

  function followKey(event: KeyboardEvent, { reset, slider }: Controls): void {
    event.stopPropagation();
    if (event.key === "Escape") close(true);
    else if (event.key === "Tab") q(event.target === slider && !reset.disabled ? reset : slider).smartFocus();
    else return;
    event.preventDefault();
  }

  function open(keyboard: boolean): void {
    if (button.hidden || !button.isConnected) return;
    const made = makeControls();
    const { frame, slider } = made;
    controls = made;
    show(value);
    (button.closest(".media-window-actions")?.parentElement ?? host).append(frame);
    popover.open(frame, button);
    button.ariaExpanded = "true";
    button.setAttribute("aria-controls", frame.id);
    button.classList.add("selected");

    opened = new AbortController();
    const { signal } = opened;
    onInteractionOutside([frame, button], signal, () => close());
    followPage(popover, signal);
    frame.addEventListener("keydown", (event) => followKey(event, made), { signal });
    q(slider).smartFocus(keyboard ? { keyboard } : {});
  }

  function close(focusButton = false): void {
    if (!controls) return;
    opened.abort();
    controls = null;
    popover.dismiss();
    button.ariaExpanded = "false";
    button.classList.remove("selected");
    button.removeAttribute("aria-controls");
    if (focusButton && button.isConnected) q(button).smartFocus();
  }

  return {
    toggle(keyboard = false) {
      if (controls) close(true);
      else open(keyboard);
    },
    close,
    update: show,
  };
}
