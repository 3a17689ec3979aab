import { expect, it } from "vitest";
import { HeldKeys, unlockShortcutOf } from "./kiosk-keys.ts";

/** Presses keys, and releases those with a leading "-". Returns whether the shortcut is pressed at the end. */
function follow(steps: string, shortcut: string): boolean {
  const keys = new HeldKeys();
  const flags = { Control: false, Shift: false, Alt: false, Meta: false };
  for (const step of steps.split(" ")) {
    const key = step.replace("-", "");
    if (key in flags) flags[key as keyof typeof flags] = !step.startsWith("-");
    const { Alt: altKey, Control: ctrlKey, Meta: metaKey, Shift: shiftKey } = flags;
    const event = { key, altKey, ctrlKey, metaKey, shiftKey } as KeyboardEvent;
    if (step.startsWith("-")) keys.release(event);
    else keys.press(event);
  }
  return keys.match(shortcut);
}

it.each([
  ["Control Shift K", "Control+Shift+K", true],
  ["Control Shift -Control K", "Control+Shift+K", false],
  ["Control K", "Control+Shift+K", false],
  ["Meta Alt x", "COMMAND + option + X", true],
  // The system doesn't report that the letter was released.
  ["Meta k -Meta Control Shift", "Control+Shift+K", false],
  ["Control Shift K", " + ", false],
])("%s, for %s", (steps, shortcut, isHeld) => {
  expect(follow(steps, shortcut)).toBe(isHeld);
});

const press = (keys: string, key: string, code: string) =>
  ({
    key,
    code,
    altKey: keys.includes("A"),
    ctrlKey: keys.includes("C"),
    metaKey: keys.includes("M"),
    shiftKey: keys.includes("S"),
  }) as KeyboardEvent;

it.each([
  ["CS", "K", "KeyK", "Control+Shift+K"],
  // A Cyrillic keyboard, a digit with Shift, and Option on a Mac
  ["CS", "Л", "KeyK", "Control+Shift+K"],
  ["CS", "!", "Digit1", "Control+Shift+1"],
  ["A", "Dead", "KeyU", "Alt+U"],
  ["M", "F2", "F2", "Meta+F2"],
  ["AC", " ", "Space", "Control+Alt+Space"],
  ["S", "K", "KeyK", ""],
  ["", "k", "KeyK", ""],
  ["CS", "N", "KeyN", ""],
  ["M", "w", "KeyW", ""],
  ["C", "+", "BracketRight", ""],
])("records %s and %s as %4$s, which unlocks a kiosk", (keys, key, code, shortcut) => {
  const event = press(keys, key, code);
  expect(unlockShortcutOf(event)).toBe(shortcut);
  const held = new HeldKeys();
  held.press(event);
  expect(held.match(shortcut)).toBe(shortcut !== "");
});
