/** The menu for buttons that don't fit into the bar. They are moved here, and back when there is room. */
import { q } from "../../../core/q/index.ts";
import { makeElement, showOnTop } from "../../../core/ui/index.ts";

export interface OverflowMenu {
  readonly element: HTMLElement;
  readonly isOpen: boolean;
  toggle(keyboard: boolean): void;
  close(focusMore?: boolean): void;
  position(): void;
  destroy(): void;
}

export interface OverflowMenuOptions {
  /** Closes the bar's other popovers. */
  beforeOpen(): void;
  /** Closes what its own buttons have opened. */
  onClose(): void;
}

/** The distances to the button and to the edges of the window, in pixels */
const GAP = 8;
/** Popovers opened from this menu count as part of it. */
const OPENED = "[popover], dialog";

export function createOverflowMenu(
  more: HTMLButtonElement,
  role: string,
  { beforeOpen, onClose }: OverflowMenuOptions,
): OverflowMenu {
  const element = makeElement("div", "floating media-overflow-menu");
  element.role = role;
  element.ariaLabel = more.ariaLabel;
  // Set exactly while the menu is open. Aborting it removes all listeners of that opening at once.
  let opened: AbortController | null = null;

  // Aligns the right edges of menu and button, but keeps the gap to the window. With a button
  // ending at 390, a menu of 200 and a window of 400, left is min(190, 192) = 190. The menu goes
  // below the button if fewer than 8 pixels would remain above it. It must be in the page to have
  // a size.
  function position(): void {
    const at = more.getBoundingClientRect();
    const { offsetHeight: height, offsetWidth: width } = element;
    const left = Math.max(GAP, Math.min(at.right - width, window.innerWidth - width - GAP));
    const above = at.top - height - GAP;
    element.style.left = `${Math.round(left)}px`;
    element.style.top = `${Math.round(above >= GAP ? above : at.bottom + GAP)}px`;
  }

  // `opened` is cleared before `onClose`, so a nested call returns at once. The element is removed
  // but kept, and the next opening uses it again.
  function close(focusMore = false): void {
    if (!opened) return;
    opened.abort();
    opened = null;
    onClose();
    element.remove();
    more.ariaExpanded = "false";
    more.classList.remove("selected");
    if (focusMore && more.isConnected) q(more).smartFocus();
  }

  function open(keyboard: boolean): void {
    beforeOpen();
    document.body.append(element);
    showOnTop(element);
    position();
    more.ariaExpanded = "true";
    more.classList.add("selected");
    opened = new AbortController();
    const { signal } = opened;
    const leave = (event: Event) => {
      const path = event.composedPath();
      const isOpened = path.some((node) => node instanceof Element && node.matches(OPENED));
      // The button is left out because its click toggles the menu: closing here would make that
      // click open it again.
      if (!path.includes(more) && !isOpened) close();
    };
    document.addEventListener("pointerdown", leave, { signal, capture: true });
    const followKey = (event: KeyboardEvent) => {
      // While one of its buttons is expanded, Escape is left to what that button opened.
      if (event.key !== "Escape" || element.querySelector('[aria-expanded="true"]')) return;
      event.preventDefault();
      event.stopPropagation();
      close(true);
    };
    document.addEventListener("keydown", followKey, { signal, capture: true });
    window.addEventListener("resize", position, { signal });
    const first = element.querySelector<HTMLElement>("button:not([hidden], :disabled)");
    if (keyboard && first) q(first).smartFocus({ keyboard });
  }

  return {
    element,
    get isOpen() {
      return opened !== null;
    },
    toggle(keyboard) {
      if (opened) close(true);
      else open(keyboard);
    },
    close,
    position,
    destroy: () => close(),
  };
}
