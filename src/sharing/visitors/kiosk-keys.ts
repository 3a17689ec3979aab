/** Which keys are held down, and whether they are those that end the kiosk mode. */

const NAMES: Readonly<Record<string, string>> = {
  control: "ctrl",
  command: "meta",
  cmd: "meta",
  option: "alt",
};

export const UNLOCK_SHORTCUT = "Control+Shift+K";

export function normalizeKeyName(name: string): string {
  const key = name.trim().toLowerCase();
  return NAMES[key] ?? key;
}

/** Keys that a keyboard makes of several, or that stand for no character. */
const NO_CHARACTER = ["dead", "process", "unidentified"];
/** With Control or Command, browsers keep them for windows and tabs. */
const OF_BROWSERS = ["n", "t", "w"];

/**
 * What a pressed key is called: its letter or digit, or its name. One that gives neither, such as a letter of another alphabet or
 * "!" in the place of "1", counts by its place on the keyboard.
 */
function nameOf({ code, key }: Pick<KeyboardEvent, "code" | "key">): string {
  if (key === " ") return "space";
  const name = normalizeKeyName(key);
  if (/^[a-z\d]$/.test(name) || (name.length > 1 && !NO_CHARACTER.includes(name))) return name;
  return /^(?:Key|Digit|Numpad)([A-Z\d])$/.exec(code)?.[1]?.toLowerCase() ?? name;
}

/** The shortcut that somebody presses, if it can end a kiosk everywhere; otherwise "". */
export function unlockShortcutOf(event: KeyboardEvent): string {
  const { altKey, ctrlKey, metaKey, shiftKey } = event;
  const name = nameOf(event);
  const isKept = (ctrlKey || metaKey) && OF_BROWSERS.includes(name);
  // Shift alone writes capital letters.
  if (isKept || !(altKey || ctrlKey || metaKey) || !/^[a-z\d]+$/.test(name) || NO_CHARACTER.includes(name)) return "";
  const modifiers = { Control: ctrlKey, Alt: altKey, Shift: shiftKey, Meta: metaKey };
  const held = Object.entries(modifiers).flatMap(([modifier, isHeld]) => (isHeld ? [modifier] : []));
  return [...held, name[0]!.toUpperCase() + name.slice(1)].join("+");
}

export class HeldKeys {
  /** What each key that is down is called. */
  readonly #pressed = new Map<string, readonly string[]>();
  #modifiers: readonly string[] = [];

  press(event: KeyboardEvent): void {
    // Older shortcuts may have the character itself.
    this.#pressed.set(idOf(event), [nameOf(event), normalizeKeyName(event.key)]);
    this.#followModifiers(event);
  }

  release(event: KeyboardEvent): void {
    // On macOS, keys that are let go while the command key is down are never heard of.
    if (event.key === "Meta") this.forget();
    this.#pressed.delete(idOf(event));
    this.#followModifiers(event);
  }

  /** The window no longer hears when they are let go. */
  forget(): void {
    this.#pressed.clear();
    this.#modifiers = [];
  }

  /** Whether all keys of a shortcut such as "Control+Shift+K" are held. */
  match(shortcut: string): boolean {
    const keys = shortcut.split("+").map(normalizeKeyName).filter(Boolean);
    const held = new Set([...this.#pressed.values(), this.#modifiers].flat());
    return keys.length > 0 && keys.every((key) => held.has(key));
  }

  #followModifiers({ altKey, ctrlKey, metaKey, shiftKey }: KeyboardEvent): void {
    const modifiers = { alt: altKey, ctrl: ctrlKey, meta: metaKey, shift: shiftKey };
    this.#modifiers = Object.entries(modifiers).flatMap(([key, isHeld]) => (isHeld ? [key] : []));
    for (const [id, [name]] of this.#pressed) if (name! in modifiers) this.#pressed.delete(id);
  }
}

function idOf({ code, key }: KeyboardEvent): string {
  return code || normalizeKeyName(key);
}
