/** The loader on a busy button */
import "./button-loader.css";
import { plugin } from "../q/index.ts";
import { anchorTo } from "./anchor.ts";

declare module "../q/index.ts" {
  interface QChain<Entry> {
    /** Shows that the buttons are busy. */
    buttonLoading(): this;
    /** Ends the busy state. */
    buttonStopLoading(): this;
  }
}

/** Labels from this length on are harder to read beside an animation, so their loader is fainter. */
const QUIET_LENGTH = 12;
const FADE_PER_LETTER = 0.0125;

const loaders = new WeakMap<HTMLElement, HTMLElement>();

function labelOf(button: HTMLElement): string {
  const { value } = button as HTMLButtonElement;
  return (typeof value === "string" && value.trim()) || (button.textContent ?? "").trim();
}

function isDisabled(button: HTMLElement): boolean {
  return button.matches(":disabled, .disabled, [aria-disabled='true']");
}

function stopLoading(button: HTMLElement): void {
  loaders.get(button)?.remove();
  loaders.delete(button);
  button.classList.remove("buttonLoading", "under-loader");
  button.ariaBusy = null;
}

/** In the document, the loader follows the button; on the screen, it covers it. */
export function installButtonLoader(): void {
  plugin("buttonLoading", function () {
    this.each((_index, button) => {
      const { ownerDocument, parentElement } = button;
      if (!parentElement) return;
      stopLoading(button);
      button.classList.add("buttonLoading");
      button.ariaBusy = "true";
      // Where the loader can't be placed above the button, the button shows a ring of its own.
      if (!CSS.supports("top", "anchor(top)")) return;
      const loader = ownerDocument.createElement("span");
      loader.className = "buttonLoader";
      loader.classList.toggle("disabled", isDisabled(button));
      const strength = Math.max(0.5, 1 - FADE_PER_LETTER * Math.max(0, labelOf(button).length - QUIET_LENGTH));
      loader.style.setProperty("--button-loader-dark-opacity", String(0.2 * strength));
      loader.style.setProperty("--button-loader-light-opacity", String(0.12 * strength));
      loader.ariaHidden = "true";
      // Not "primary", by which callers find the button
      loader.classList.toggle("on-primary", button.classList.contains("primary"));

      // In the document, the loader is next to the button. On the screen, it is above it.
      anchorTo(button, loader);
      button.classList.add("under-loader");
      parentElement.append(loader);
      loaders.set(button, loader);
    });
    return this;
  });

  plugin("buttonStopLoading", function () {
    this.each((_index, button) => stopLoading(button));
    return this;
  });
}
