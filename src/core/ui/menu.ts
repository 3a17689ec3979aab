/**
 * The menu that hangs from a button: a list of actions, a choice of words, or a small panel of controls. It takes the keys,
 * and it closes when somebody chooses, presses Escape or goes on elsewhere.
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
  /** What screen readers call the menu, unless its own frame says so. */
  label?: string | undefined;
  /** Fills the menu each time it opens; `makeItem` makes what it needs for that. */
  fill?(content: HTMLElement, menu: Menu): void;
  /**
   * The menu as the page has written it, which stays where it is when the menu closes. Its entries have their roles, by which
   * the menu knows that somebody has chosen, and act by themselves.
   */
  frame?: HTMLElement | undefined;
  /** "menu" for actions, "listbox" for a choice, "dialog" for anything else. */
  role?: "menu" | "listbox" | "dialog" | undefined;
  /** Further classes for the frame. */
  className?: string | undefined;
  /** In pixels; as wide as its words unless given. */
  width?: number | undefined;
  /** How many controls stand in each row: up and down lead to the next row. */
  columns?: number | undefined;
  /** Where the menu hangs if not at its button. */
  anchor?: HTMLElement | undefined;
  /** False begins with the first or the last entry also where another one is chosen. */
  startsAtChosen?: boolean | undefined;
  /** False leaves the focus on the button after a click: keys lead on from there. */
  focusAfterClick?: boolean | undefined;
  /** What else opens the menu, such as the name beside the button. */
  openers?: readonly HTMLElement[] | undefined;
  /** Where the menu stands in the page if not in the dialog of its button, or else at the page's end. */
  home?: ParentNode | undefined;
  /** Gets the focus when the menu closes, if not the button. */
  returnTo?: HTMLElement | undefined;
  /** Told when the menu has closed. */
  onClose?(): void;
}

export interface MenuItemOptions {
  /** Stands before the label. */
  icon?: Element | undefined;
  /** Whether this one is chosen, where one of them is. */
  chosen?: boolean | undefined;
  /** False leaves it to the entry where the focus goes. */
  returnFocus?: boolean | undefined;
}

export interface MenuOpening {
  /** Whether a key has opened it: then people see where the focus is. */
  keyboard?: boolean;
  /** Begin with the last entry. */
  last?: boolean;
}

const GAP = 6;
const FIELD = "input:not([type=checkbox], [type=radio]), textarea, select";
const ENTRY = "button, a[href], input, textarea, select, [tabindex]";
const CHOICE = '[role^="menuitem"], [role="option"]';
const CHOSEN = '[aria-checked="true"], [aria-selected="true"], [aria-current="true"]';
const MODAL = '[aria-modal="true"], [popover]';
/** The page's own scrolling tells of itself by this event. */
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

  /** Lets its button open and close the menu, until the signal is aborted. */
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
          // The second click of a double one is no second wish.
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

  /** Opens the menu, or leads into the open one: to what is chosen, or else to its first entry. */
  open({ keyboard = false, last = false }: MenuOpening = {}): void {
    if (!this.button.isConnected) return;
    if (!this.#frame) this.#show();
    this.#focus(this.#firstEntry(last), keyboard);
  }

  /** Closes the menu; `returnFocus` leads back to where it was opened. */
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

  /** Makes an entry that closes the menu and then acts. */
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

  /** Places the menu anew when its content or its button has moved. */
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
    // What the menu doesn't know is no shortcut of the page either.
    frame.addEventListener("keydown", (event) => event.stopPropagation(), { signal });
    // Whatever has the focus keeps it, be it an entry or the field to which the menu belongs.
    frame.addEventListener(
      "mousedown",
      (event) => {
        if (!(event.target as Element).closest(FIELD)) event.preventDefault();
      },
      { signal },
    );
    // Ahead of what the entry does.
    const choose = ({ target }: Event) => {
      if ((target as Element).closest(CHOICE)) this.close(true);
    };
    if (this.#options.frame) frame.addEventListener("click", choose, capturing);
    // A click alone is made by programs that press for people.
    for (const type of ["pointerdown", "click"]) window.addEventListener(type, leave, capturing);
    // Moves of the focus within a shadow are heard only there.
    for (const root of new Set([window, this.button.getRootNode()])) root.addEventListener("focusin", leave, capturing);
    // The page itself still has the focus when only a frame in it has taken it.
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

  /** Where somebody begins who comes into the menu. */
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

  /** The entry to which a key leads from where the focus is. */
  #entryAfter(event: KeyboardEvent): HTMLElement | undefined {
    const { key, shiftKey } = event;
    const [target] = event.composedPath();
    if (!(target instanceof HTMLElement) || !isPlain(event)) return undefined;
    // In a field only this key leads on; the others move in its text.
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

/** The dialog, the open popover or the shadow in which a button stands; the page otherwise. */
function homeOf(button: HTMLElement): ParentNode {
  const root = button.getRootNode();
  return button.closest(MODAL) ?? (root instanceof ShadowRoot ? root : document.body);
}
