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

export class HeldKeys {
  readonly #held = new Set<string>();

  press(event: KeyboardEvent): void {
    this.#held.add(normalizeKeyName(event.key));
    this.#followModifiers(event);
  }

  release(event: KeyboardEvent): void {
    // On macOS, keys that are let go while the command key is down are never heard of.
    if (event.key === "Meta") this.#held.clear();
    this.#held.delete(normalizeKeyName(event.key));
    this.#followModifiers(event);
  }

  /** The window no longer hears when they are let go. */
  forget(): void {
    this.#held.clear();
  }

  /** Whether all keys of a shortcut such as "Control+Shift+K" are held. */
  match(shortcut: string): boolean {
    const keys = shortcut.split("+").map(normalizeKeyName).filter(Boolean);
    return keys.length > 0 && keys.every((key) => this.#held.has(key));
  }

  #followModifiers({ altKey, ctrlKey, metaKey, shiftKey }: KeyboardEvent): void {
    for (const [key, isHeld] of Object.entries({ alt: altKey, ctrl: ctrlKey, meta: metaKey, shift: shiftKey })) {
      if (isHeld) this.#held.add(key);
      else this.#held.delete(key);
    }
  }
}
