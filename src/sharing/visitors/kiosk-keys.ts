/** Tracks which keys are held down, and whether they are the shortcut that ends the kiosk mode. */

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

/** Names of keys that don't stand for a single character */
const NO_CHARACTER = ["dead", "process", "unidentified"];
/** Browsers use these with Control or Command for windows and tabs. */
const OF_BROWSERS = ["n", "t", "w"];

/**
 * The name of a pressed key: its letter, digit or name. For other characters, such as letters of another alphabet or
 * "!" instead of "1", the position on the keyboard is used.
 */
function nameOf({ code, key }: Pick<KeyboardEvent, "code" | "key">): string {
  if (key === " ") return "space";
  const name = normalizeKeyName(key);
  if (/^[a-z\d]$/.test(name) || (name.length > 1 && !NO_CHARACTER.includes(name))) return name;
  return /^(?:Key|Digit|Numpad)([A-Z\d])$/.exec(code)?.[1]?.toLowerCase() ?? name;
}

/** The shortcut that is being pressed if it works as an unlock shortcut everywhere, otherwise "" */
export function unlockShortcutOf(event: KeyboardEvent): string {
  const { altKey, ctrlKey, metaKey, shiftKey } = event;
  const name = nameOf(event);
  const isKept = (ctrlKey || metaKey) && OF_BROWSERS.includes(name);
  // Shift alone only produces capital letters.
  if (isKept || !(altKey || ctrlKey || metaKey) || !/^[a-z\d]+$/.test(name) || NO_CHARACTER.includes(name)) return "";
  const modifiers = { Control: ctrlKey, Alt: altKey, Shift: shiftKey, Meta: metaKey };
  const held = Object.entries(modifiers).flatMap(([modifier, isHeld]) => (isHeld ? [modifier] : []));
  return [...held, name[0]!.toUpperCase() + name.slice(1)].join("+");
}

export class HeldKeys {
  /** The names of all keys that are held down */
  readonly #pressed = new Map<string, readonly string[]>();
  #modifiers: readonly string[] = [];

  press(event: KeyboardEvent): void {
    // Older shortcuts may contain the character itself.
    this.#pressed.set(idOf(event), [nameOf(event), normalizeKeyName(event.key)]);
    this.#followModifiers(event);
  }

  release(event: KeyboardEvent): void {
    // macOS doesn't report keys that are released while Command is held down.
    if (event.key === "Meta") this.forget();
    this.#pressed.delete(idOf(event));
    this.#followModifiers(event);
  }

  /** Call this when the window no longer receives key events. */
  forget(): void {
    this.#pressed.clear();
    this.#modifiers = [];
  }

  /** Whether all keys of a shortcut such as "Control+Shift+K" are held down */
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
