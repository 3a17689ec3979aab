/**
 * Decides whether a key belongs to the player. The manager's keyboard handling asks before it handles a key itself, and
 * the controls bar asks for the arrow keys on its own elements.
 */

/** The player that is controlled by keys */
export interface MediaKeySurface {
  /** Whether Space may start and pause it */
  available(): boolean;
  toggle(): void;
  seekable(): boolean;
  /** Whether it is in its own window. Only there does it use the arrow keys. */
  detached(): boolean;
  /** Seeks relative to the current position. */
  seek(seconds: number): void;
}

const STEPS: Readonly<Record<string, number>> = { ArrowLeft: -5, ArrowRight: 5 };

const roles = (...names: readonly string[]) => names.map((name) => `[role="${name}"]`);

/** Inside these elements, the arrow keys move a caret, a value or a selection. */
const KEEPS_ARROWS = [
  ...["input", "textarea", "select", "audio, video"],
  ...roles("menu", "menuitem", "menuitemcheckbox", "menuitemradio", "spinbutton", "slider", "listbox", "option"),
  ...roles("combobox", "radiogroup", "tablist", "tree"),
  ...["[contenteditable]:not([contenteditable='false'])", ".media-panel-handle", ".media-panel-resize"],
].join(", ");

/** Inside these elements, Space activates, selects or types. The player's own surface and bar handle it themselves. */
const KEEPS_SPACE = [
  ...["input", "textarea", "select", "button", "summary", "[contenteditable]:not([contenteditable='false'])"],
  // On the row of a link, Space has no function. The row of a folder is a button, which Space opens.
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

/** Gives the keys to this player. Returns the function that releases them, unless another player has them by then. */
export function setActiveMediaSurface(surface: MediaKeySurface): () => void {
  active = surface;
  return () => {
    if (active === surface) active = null;
  };
}

const isWithin = (place: EventTarget | null | undefined, selector: string): boolean =>
  place instanceof Element && place.closest(selector) !== null;

/** How many seconds an arrow key seeks; 0 if the key doesn't belong to the player */
export function seekStepFor(event: KeyboardEvent): number {
  const { altKey, ctrlKey, defaultPrevented, key, metaKey, shiftKey, target } = event;
  if (altKey || ctrlKey || metaKey || shiftKey || defaultPrevented) return 0;
  const step = Object.hasOwn(STEPS, key) ? STEPS[key]! : 0;
  return step && !isWithin(target, KEEPS_ARROWS) ? step : 0;
}

/** Whether the player has handled the key. `focused` is the element that the manager regards as focused. */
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
