import { expect, it } from "vitest";
import { HeldKeys } from "./kiosk-keys.ts";

/** Presses and releases keys, "-" before a released one, and answers whether the shortcut is held at the end. */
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
  // The system doesn't tell that the letter was let go.
  ["Meta k -Meta Control Shift", "Control+Shift+K", false],
  ["Control Shift K", " + ", false],
])("%s, for %s", (steps, shortcut, isHeld) => {
  expect(follow(steps, shortcut)).toBe(isHeld);
});
