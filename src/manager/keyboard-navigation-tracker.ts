/**
 * Remembers which navigation keys are held down, so that a focus that the keyboard has moved can be told from others. The
 * tooltip feeds and asks the page's one tracker, and whoever handles the keys of the lists feeds it too.
 */
import { ARROW_KEYS } from "../core/focus/index.ts";

/** They move the focus through lists and controls. */
const FOCUS_KEYS: ReadonlySet<string> = new Set([...ARROW_KEYS, "Home", "End", "Tab"]);

type KeyPress = Pick<KeyboardEvent, "key" | "code" | "altKey" | "ctrlKey" | "metaKey">;

export interface KeyboardNavigationTracker {
  keydown(event: KeyPress): void;
  keyup(event: KeyPress): void;
  /** Forgets all keys: their release may never be heard. */
  reset(): void;
  isKeyboardNavigationActive(): boolean;
}

/** The physical key where the event names one: its value may differ between press and release. */
function keyIdentity({ code, key }: KeyPress): string {
  return code || key;
}

export function createKeyboardNavigationTracker(): KeyboardNavigationTracker {
  const held = new Set<string>();
  return {
    keydown(event) {
      const isCommand = event.altKey || event.ctrlKey || event.metaKey;
      if (!isCommand && FOCUS_KEYS.has(event.key)) held.add(keyIdentity(event));
    },
    keyup: (event) => held.delete(keyIdentity(event)),
    reset: () => held.clear(),
    isKeyboardNavigationActive: () => held.size > 0,
  };
}
