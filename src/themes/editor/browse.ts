/**
 * Shows only the lists behind the settings. All input moves the lists or ends this mode. The settings keep their state,
 * but are hidden and can't be reached.
 */
import { makeElement } from "../../core/ui/index.ts";
import { ignoreRemainingEvents, isTouchEvent, pressStart, swallow } from "./gesture.ts";
import { ListPan } from "./list-pan.ts";

const CLASS = "settings-preview-browse";
const EXIT_KEYS: readonly string[] = ["Escape", " ", "Enter", "Backspace"];
/** These events are stopped without having an effect. */
const SWALLOWED = ["keyup", "mousedown", "mouseup", "dblclick", "contextmenu"] as const;

export interface BrowseOptions {
  readonly returnLabel: string;
  readonly returnHint: string;
  /** Without the hint, nothing says how to return, because the preview is short. */
  readonly showsHint: boolean;
  /** Called when the user wants to return. */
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
  /** The click at the end of a pan is ignored. */
  #hasPanned = false;

  /** Starts the mode. The remaining events of the last press are ignored until `binding` is aborted. */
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

  /** Shows the settings again. */
  end(): void {
    this.#ended.abort();
    this.#pan.stop();
    this.#return.remove();
    this.#root.classList.remove(CLASS);
    this.#root.inert = this.#wasInert;
  }

  /** Handles all events before the page does. */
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
      // Screen readers send a click without a press.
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
    // Touches are handled by their own events.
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
    // The key that started this mode may still be held down.
    if (EXIT_KEYS.includes(key)) {
      if (!repeat) this.#leave();
    } else this.#pan.pressKey(key);
  }

  #leave(): void {
    this.#options.leave();
    ignoreRemainingEvents(this.#binding);
  }
}

/** Creates the element that covers the page: one large button. */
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
