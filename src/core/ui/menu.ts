/**
 * The menu of a button: a list of actions, a choice of options, or a small panel of controls. It handles the keys while
 * it is open, and closes when the user chooses an entry, presses Escape or continues elsewhere.
 */
import "./menu.css";
import { makeElement } from "./make-element.ts";
import {
  AnchoredPopover,
  createPopoverFrame,
  POPOVER_CLASS,
  type PopoverFrame,
  type PopoverOptions,
} from "./popover.ts";
import { isOnNotice } from "./top-layer.ts";

export interface MenuOptions
  extends Pick<PopoverOptions, "anchorGap" | "compactHeightLimit" | "endHorizontal" | "flipHorizontal" | "maxHeight"> {
  /** The name for screen readers, unless the frame has one */
  label?: string | undefined;
  /** Fills the menu each time it opens. `makeItem` creates entries for it. */
  fill?(content: HTMLElement, menu: Menu): void;
  /**
   * An existing element to use as the menu, which stays in the page when the menu closes. Its entries act by
   * themselves. They need their ARIA roles, so that the menu recognizes them.
   */
  frame?: HTMLElement | undefined;
  /** "menu" for actions, "listbox" for options, "dialog" for everything else */
  role?: "menu" | "listbox" | "dialog" | undefined;
  /** Additional classes for the frame */
  className?: string | undefined;
  /** In pixels; the width of the longest entry by default */
  width?: number | undefined;
  /** The number of controls in each row. Up and down move between rows. */
  columns?: number | undefined;
  /** The element at which the menu opens, if it isn't the button */
  anchor?: HTMLElement | undefined;
  /** If false, starts with the first or last entry, even if another one is selected. */
  startsAtChosen?: boolean | undefined;
  /** If false, the focus stays on the button after a click, and keys move from there into the menu. */
  focusAfterClick?: boolean | undefined;
  /** Other elements that open the menu, such as the name beside the button */
  openers?: readonly HTMLElement[] | undefined;
  /** Where to insert the menu; by default, the dialog that contains its button, otherwise the end of the page */
  home?: ParentNode | undefined;
  /** The element to focus when the menu closes, if it isn't the button */
  returnTo?: HTMLElement | undefined;
  /** Called after the menu has closed. */
  onClose?(): void;
}

export interface MenuItemOptions {
  /** Shown before the label. */
  icon?: Element | undefined;
  /** Whether this entry is selected, if one of them can be */
  chosen?: boolean | undefined;
  /** If false, the entry decides where the focus goes. */
  returnFocus?: boolean | undefined;
}

export interface MenuOpening {
  /** Whether the menu was opened with a key. The focus is then visible. */
  keyboard?: boolean;
  /** Start with the last entry. */
  last?: boolean;
}

const GAP = 6;
const FIELD = "input:not([type=checkbox], [type=radio]), textarea, select";
const ENTRY = "button, a[href], input, textarea, select, [tabindex]";
const CHOICE = '[role^="menuitem"], [role="option"]';
const CHOSEN = '[aria-checked="true"], [aria-selected="true"], [aria-current="true"]';
const MODAL = '[aria-modal="true"], [popover]';
/** The page's own scrolling is reported by the last of these events. */
const MOVES = ["scroll", "resize", "dovenix-viewport-scroll"];

let lastId = 0;

export class Menu {
  readonly button: HTMLElement;
  readonly #options: MenuOptions;
  readonly #popover: AnchoredPopover;
  #frame: HTMLElement | undefined;
  #opened = new AbortController();

  constructor(button: HTMLElement, options: MenuOptions) {
    const {
      anchorGap = GAP,
      compactHeightLimit = false,
      endHorizontal,
      flipHorizontal = true,
      frame,
      maxHeight,
    } = options;
    this.button = button;
    this.#options = options;
    if (frame) {
      frame.id ||= `menu${++lastId}`;
      frame.popover = "manual";
      frame.classList.add(POPOVER_CLASS);
    }
    this.#popover = new AnchoredPopover({
      beforePosition: (shown) => this.#fitWidth(shown),
      anchorGap,
      endHorizontal,
      flipHorizontal,
      compactHeightLimit,
      maxHeight,
    });
  }

  get isOpen(): boolean {
    return this.#frame !== undefined;
  }

  /** Makes the button open and close the menu, until the signal is aborted. */
  bind(signal?: AbortSignal): this {
    const { focusAfterClick = true, openers = [], role = "menu" } = this.#options;
    const until = signal ? { signal } : {};
    this.button.ariaHasPopup = role;
    this.button.ariaExpanded = "false";
    for (const opener of [this.button, ...openers]) {
      opener.addEventListener(
        "click",
        (event) => {
          event.preventDefault();
          // Ignore the second click of a double click.
          if (this.isOpen && event.detail === 2) return;
          if (this.isOpen) this.close(true);
          else if (focusAfterClick) this.open({ keyboard: event.detail === 0 });
          else this.#show();
        },
        until,
      );
    }
    this.button.addEventListener(
      "keydown",
      (event) => {
        if (this.isOpen || !isPlain(event) || !["ArrowDown", "ArrowUp"].includes(event.key)) return;
        event.preventDefault();
        event.stopPropagation();
        this.open({ keyboard: true, last: event.key === "ArrowUp" });
      },
      until,
    );
    signal?.addEventListener("abort", () => this.close(), { once: true });
    return this;
  }

  /** Opens the menu, or focuses the open one: the selected entry, otherwise the first one. */
  open({ keyboard = false, last = false }: MenuOpening = {}): void {
    if (!this.button.isConnected) return;
    if (!this.#frame) this.#show();
    this.#focus(this.#firstEntry(last), keyboard);
  }

  /** Closes the menu. With `returnFocus`, focuses the element from which it was opened. */
  close(returnFocus = false): void {
    const { frame, onClose, returnTo = this.button } = this.#options;
    if (!this.#frame) return;
    this.#opened.abort();
    this.#popover.close();
    if (!frame) this.#frame.remove();
    this.#frame = undefined;
    this.button.ariaExpanded = "false";
    this.button.removeAttribute("aria-controls");
    if (returnFocus && returnTo.isConnected) returnTo.focus({ preventScroll: true });
    onClose?.();
  }

  /** Creates an entry that closes the menu and then runs its action. */
  makeItem(
    label: string,
    act: () => unknown,
    { chosen, icon, returnFocus = true }: MenuItemOptions = {},
  ): HTMLButtonElement {
    const item = makeElement("button", "menuEntry");
    const isChoice = chosen !== undefined;
    item.type = "button";
    item.tabIndex = -1;
    if (this.#options.role === "listbox") {
      item.role = "option";
      item.ariaSelected = String(Boolean(chosen));
    } else if (this.#options.role !== "dialog") {
      item.role = isChoice ? "menuitemradio" : "menuitem";
      if (isChoice) item.ariaChecked = String(chosen);
    }
    if (icon) item.append(icon);
    item.append(makeElement("span", "menuEntryLabel", label));
    item.addEventListener("click", () => {
      this.close(returnFocus);
      act();
    });
    return item;
  }

  /** Updates the position when the content or the button has moved. */
  reposition(): void {
    this.#popover.queuePosition();
  }

  #show(): void {
    const { anchor = this.button, fill, home } = this.#options;
    const { frame, scroll } = this.#makeFrame();
    this.#frame = frame;
    fill?.(scroll, this);
    if (!frame.isConnected) (home ?? homeOf(this.button)).append(frame);
    this.#popover.open(frame, anchor);
    this.button.ariaExpanded = "true";
    this.button.setAttribute("aria-controls", frame.id);
    this.#listen(frame);
  }

  #makeFrame(): PopoverFrame {
    const { className, frame: own, label = "", role = "menu" } = this.#options;
    if (own) return { frame: own, scroll: own };
    const { frame, scroll } = createPopoverFrame(`menu${++lastId}`, label, className);
    frame.role = role;
    scroll.classList.add("menu");
    return { frame, scroll };
  }

  #listen(frame: HTMLElement): void {
    this.#opened = new AbortController();
    const { signal } = this.#opened;
    const capturing = { signal, capture: true };
    const own = [frame, this.button, ...(this.#options.openers ?? [])];
    const isOwn = (event: Event) => event.composedPath().some((node) => own.includes(node as HTMLElement));
    const leave = (event: Event) => {
      if (!isOwn(event) && !isOnNotice(event)) this.close();
    };

    window.addEventListener("keydown", (event) => this.#followKey(event), capturing);
    // Keys that the menu doesn't use must not trigger shortcuts of the page.
    frame.addEventListener("keydown", (event) => event.stopPropagation(), { signal });
    // Clicks don't move the focus, whether it is on an entry or on the field that the menu belongs to.
    frame.addEventListener(
      "mousedown",
      (event) => {
        if (!(event.target as Element).closest(FIELD)) event.preventDefault();
      },
      { signal },
    );
    // Runs before the entry's own handler.
    const choose = ({ target }: Event) => {
      if ((target as Element).closest(CHOICE)) this.close(true);
    };
    if (this.#options.frame) frame.addEventListener("click", choose, capturing);
    // Assistive programs may send a click without a pointerdown.
    for (const type of ["pointerdown", "click"]) window.addEventListener(type, leave, capturing);
    // Focus changes within a shadow root are only reported there.
    for (const root of new Set([window, this.button.getRootNode()])) root.addEventListener("focusin", leave, capturing);
    // If only a frame in the page has received the focus, the document still has it.
    window.addEventListener("blur", () => this.close(!document.hasFocus()), { signal });
    document.addEventListener("visibilitychange", () => document.hidden && this.close(true), { signal });
    for (const type of MOVES) window.addEventListener(type, this.#popover.boundViewportPosition, capturing);

    const places = new MutationObserver(() => {
      if (!this.button.isConnected || !frame.isConnected) this.close();
    });
    places.observe(document, { childList: true, subtree: true });
    signal.addEventListener("abort", () => places.disconnect());
  }

  /** Makes the menu as wide as its longest entry, unless its width is given. */
  #fitWidth(frame: HTMLElement): void {
    const { width } = this.#options;
    if (width === undefined) frame.style.width = "max-content";
    this.#popover.width = width ?? Math.ceil(frame.getBoundingClientRect().width);
  }

  #entries(): HTMLElement[] {
    const found = this.#frame?.querySelectorAll<HTMLElement>(ENTRY) ?? [];
    return [...found].filter((entry) => !entry.matches(":disabled, [aria-disabled='true']") && entry.checkVisibility());
  }

  /** The entry that is focused when the menu opens */
  #firstEntry(last: boolean): HTMLElement | undefined {
    const { startsAtChosen = true } = this.#options;
    const entries = this.#entries();
    const chosen = startsAtChosen ? entries.find((entry) => entry.matches(CHOSEN)) : undefined;
    return chosen ?? entries.at(last ? -1 : 0);
  }

  #focus(entry: HTMLElement | undefined, focusVisible: boolean): void {
    if (!entry) return;
    entry.focus({ preventScroll: true, focusVisible });
    this.#popover.revealOption(entry);
  }

  #followKey(event: KeyboardEvent): void {
    if (event.isComposing) return;
    const isEscape = event.key === "Escape";
    const next = isEscape ? undefined : this.#entryAfter(event);
    if (!isEscape && !next) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (next) this.#focus(next, true);
    else this.close(true);
  }

  /** The entry to which a key moves from the focused one */
  #entryAfter(event: KeyboardEvent): HTMLElement | undefined {
    const { key, shiftKey } = event;
    const [target] = event.composedPath();
    if (!(target instanceof HTMLElement) || !isPlain(event)) return undefined;
    // In a field, only Tab moves on. All other keys belong to its text.
    const isMeant = this.#frame?.contains(target)
      ? key === "Tab" || !target.matches(FIELD)
      : key !== "Tab" && target === this.button;
    if (!isMeant) return undefined;
    const { columns = 1 } = this.#options;
    const step = {
      ArrowDown: columns,
      ArrowRight: 1,
      ArrowUp: -columns,
      ArrowLeft: -1,
      Tab: shiftKey ? -1 : 1,
    }[key];
    const entries = this.#entries();
    if (key === "Home") return entries[0];
    if (key === "End") return entries.at(-1);
    if (!step) return undefined;
    const place = entries.indexOf(target);
    if (place < 0) return this.#firstEntry(step < 0);
    return entries.at((place + step) % entries.length);
  }
}

function isPlain({ altKey, ctrlKey, metaKey }: KeyboardEvent): boolean {
  return !altKey && !ctrlKey && !metaKey;
}

/** The dialog, open popover or shadow root that contains the button; otherwise the page */
function homeOf(button: HTMLElement): ParentNode {
  const root = button.getRootNode();
  return button.closest(MODAL) ?? (root instanceof ShadowRoot ? root : document.body);
}
