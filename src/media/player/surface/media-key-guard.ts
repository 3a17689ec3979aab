/**
 * Decides whether a key belongs to the player. The manager's keyboard asks with every key before it takes one itself, and the
 * controls bar asks for the arrows on its own elements.
 */

/** The player that keys drive. */
export interface MediaKeySurface {
  /** Whether Space may start and pause it. */
  available(): boolean;
  toggle(): void;
  seekable(): boolean;
  /** Whether it plays in a window of its own. Only there the arrows are its. */
  detached(): boolean;
  /** By so many seconds from where it is. */
  seek(seconds: number): void;
}

const STEPS: Readonly<Record<string, number>> = { ArrowLeft: -5, ArrowRight: 5 };

const roles = (...names: readonly string[]) => names.map((name) => `[role="${name}"]`);

/** Within these the arrows move a caret, a value or a choice. */
const KEEPS_ARROWS = [
  ...["input", "textarea", "select", "audio, video"],
  ...roles("menu", "menuitem", "menuitemcheckbox", "menuitemradio", "spinbutton", "slider", "listbox", "option"),
  ...roles("combobox", "radiogroup", "tablist", "tree"),
  ...["[contenteditable]:not([contenteditable='false'])", ".media-panel-handle", ".media-panel-resize"],
].join(", ");

/** Within these Space presses, chooses or writes. The player's own surface and bar take it themselves. */
const KEEPS_SPACE = [
  ...["input", "textarea", "select", "button", "summary", "[contenteditable]:not([contenteditable='false'])"],
  // On a link's row in the lists it does nothing; on that of a folder, a button, it opens.
  ':is(a[href], [role="link"]):not(.menuItem)',
  ...roles(
    "button",
    "menuitem",
    "menuitemcheckbox",
    "menuitemradio",
    "option",
    "checkbox",
    "switch",
    "radio",
    "slider",
  ),
  ...roles("spinbutton", "combobox", "textbox", "tab"),
  ...[".media-surface", ".media-controls"],
].join(", ");

let active: MediaKeySurface | null = null;

/** Gives the keys to this player. The answer takes them back, unless another has them by then. */
export function setActiveMediaSurface(surface: MediaKeySurface): () => void {
  active = surface;
  return () => {
    if (active === surface) active = null;
  };
}

const isWithin = (place: EventTarget | null | undefined, selector: string): boolean =>
  place instanceof Element && place.closest(selector) !== null;

/** How many seconds an arrow key seeks; 0 when it isn't the player's. */
export function seekStepFor(event: KeyboardEvent): number {
  const { altKey, ctrlKey, defaultPrevented, key, metaKey, shiftKey, target } = event;
  if (altKey || ctrlKey || metaKey || shiftKey || defaultPrevented) return 0;
  const step = Object.hasOwn(STEPS, key) ? STEPS[key]! : 0;
  return step && !isWithin(target, KEEPS_ARROWS) ? step : 0;
}

/** Whether the player has taken the key. `focused` is what the manager's own focus is on. */
export function handleMediaSurfaceKey(event: KeyboardEvent, focused?: Element | null): boolean {
  const { altKey, ctrlKey, defaultPrevented, key, metaKey, repeat, shiftKey, target } = event;
  if (Object.hasOwn(STEPS, key)) {
    if (!(active?.detached() && active.seekable())) return false;
    const step = seekStepFor(event);
    if (!step || isWithin(focused, KEEPS_ARROWS)) return false;
    event.preventDefault();
    active.seek(step);
    return true;
  }
  if (defaultPrevented || key !== " " || altKey || ctrlKey || metaKey || shiftKey) return false;
  if (isWithin(target, KEEPS_SPACE) || isWithin(focused, KEEPS_SPACE)) return false;
  if (!active?.available()) return false;
  event.preventDefault();
  if (!repeat) active.toggle();
  return true;
}
