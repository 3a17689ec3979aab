/**
 * Gives the whole window to the lists behind the settings: whatever people do moves the lists, or leads back. The settings stay
 * where they are, out of sight and out of reach.
 */
import { makeElement } from "../../core/ui/index.ts";
import { isTouchEvent, pressStart, swallow, swallowRest } from "./gesture.ts";
import { ListPan } from "./list-pan.ts";

const CLASS = "settings-preview-browse";
const EXIT_KEYS: readonly string[] = ["Escape", " ", "Enter", "Backspace"];
/** Nobody else hears of these, and nothing follows from them. */
const SWALLOWED = ["keyup", "mousedown", "mouseup", "dblclick", "contextmenu"] as const;

export interface BrowseOptions {
  readonly returnLabel: string;
  readonly returnHint: string;
  /** Without it nothing says how to leave: it is over in a moment. */
  readonly showsHint: boolean;
  /** Somebody wants to go back. */
  leave(): void;
}

export class Browse {
  readonly #root: HTMLElement;
  readonly #wasInert: boolean;
  readonly #options: BrowseOptions;
  readonly #return: HTMLElement;
  readonly #pan = new ListPan();
  readonly #ended = new AbortController();
  readonly #binding: AbortSignal;
  /** A click that ends a pan isn't meant. */
  #hasPanned = false;

  /** Begins. What is left of the last press is swallowed until `binding` ends. */
  constructor(root: HTMLElement, options: BrowseOptions, binding: AbortSignal) {
    this.#root = root;
    this.#options = options;
    this.#binding = binding;
    this.#wasInert = root.inert;
    root.inert = true;
    root.classList.add(CLASS);
    this.#return = makeReturn(options);
    document.body.append(this.#return);
    this.#return.focus({ preventScroll: true });
    this.#listen();
  }

  /** Gives the window back. */
  end(): void {
    this.#ended.abort();
    this.#pan.stop();
    this.#return.remove();
    this.#root.classList.remove(CLASS);
    this.#root.inert = this.#wasInert;
  }

  /** Takes every event before the page does. */
  #listen(): void {
    const options = { capture: true, passive: false, signal: this.#ended.signal };
    const take = <Name extends keyof WindowEventMap>(
      names: readonly Name[],
      follow: (event: WindowEventMap[Name]) => void = () => {},
    ) => {
      for (const name of names) {
        window.addEventListener(
          name,
          (event) => {
            swallow(event);
            follow(event);
          },
          options,
        );
      }
    };
    take(["pointerdown", "touchstart"], (event) => this.#press(event));
    take(["pointermove", "touchmove"], (event) => this.#pan.move(event));
    take(["pointerup", "pointercancel", "touchend", "touchcancel"], (event) => this.#release(event));
    take(["click"], ({ detail }) => {
      // Screen readers click without a press.
      if (!detail || !this.#hasPanned) this.#options.leave();
      this.#hasPanned = false;
    });
    take(["keydown"], (event) => this.#followKey(event));
    take(["wheel"], (event) => this.#pan.turnWheel(event));
    take(SWALLOWED);
  }

  #press(event: PointerEvent | TouchEvent): void {
    this.#hasPanned = false;
    if (isTouchEvent(event)) {
      if (event.touches.length > 1) this.#pan.cancel();
      else this.#pan.start(pressStart(event));
      return;
    }
    // Fingers come as touches.
    if (event.pointerType === "touch" || !event.isPrimary || event.button !== 0 || this.#pan.isRunning) return;
    this.#pan.start(pressStart(event));
    this.#return.setPointerCapture(event.pointerId);
  }

  #release(event: PointerEvent | TouchEvent): void {
    const isTap = this.#pan.end(event);
    if (isTap === undefined) return;
    this.#hasPanned = true;
    if (isTap) this.#leave();
  }

  #followKey({ key, repeat }: KeyboardEvent): void {
    // The key that has begun this may still be held.
    if (EXIT_KEYS.includes(key)) {
      if (!repeat) this.#leave();
    } else this.#pan.pressKey(key);
  }

  #leave(): void {
    this.#options.leave();
    swallowRest(this.#binding);
  }
}

/** Makes what lies over the page meanwhile: one large button. */
function makeReturn({ returnHint, returnLabel, showsHint }: BrowseOptions): HTMLElement {
  const element = makeElement("div", "settings-preview-return");
  element.role = "button";
  element.tabIndex = 0;
  element.ariaLabel = returnLabel;
  const hint = makeElement("span", "floating", returnHint);
  hint.ariaHidden = "true";
  hint.hidden = !showsHint;
  element.append(hint);
  return element;
}
