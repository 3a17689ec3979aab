/**
 * Remembers which navigation keys are held down, to know whether the keyboard has moved the focus. The page has a
 * single tracker, which the tooltip and the keyboard handling of the lists report to.
 */
import { ARROW_KEYS } from "../core/focus/index.ts";

/** Keys that move the focus through lists and controls */
const FOCUS_KEYS: ReadonlySet<string> = new Set([...ARROW_KEYS, "Home", "End", "Tab"]);

type KeyPress = Pick<KeyboardEvent, "key" | "code" | "altKey" | "ctrlKey" | "metaKey">;

export interface KeyboardNavigationTracker {
  keydown(event: KeyPress): void;
  keyup(event: KeyPress): void;
  /** Forgets all keys, because the page may not receive their release. */
  reset(): void;
  isKeyboardNavigationActive(): boolean;
}

/** Identifies the physical key if possible, because `key` can differ between press and release. */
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
