import { expect, it } from "vitest";
import { normalizeShortcut } from "./accelerators.ts";
import {
  commandLetter,
  formatShortcut,
  getAddHelperShortcut,
  isZoomShortcut,
  loadAddHelperShortcut,
  matchesShortcut,
  saveAddHelperShortcut,
  shortcutConflict,
  shortcutFromEvent,
  undoDirection,
} from "./index.ts";

const MAC = "Macintosh";
const OTHER = "Windows";

it.each([
  ["Shift+Cmd+KeyA", "Meta+Shift+KeyA"],
  [" Alt + Equal ", "Alt+Equal"],
  ["Shift+KeyA", ""],
  ["KeyA", ""],
  ["Hyper+Alt+KeyA", ""],
  ["Alt+Power", ""],
])("normalizes %j to %j", (text, shortcut) => expect(normalizeShortcut(text)).toBe(shortcut));

it.each([
  ["Alt+KeyF", "search"],
  ["Alt+KeyQ", "navigation"],
  ["Control+Shift+KeyK", "kiosk"],
  ["Control+Shift+Space", "desktop-toggle"],
  ["Alt+ArrowLeft", "navigation"],
  ["Alt+Equal", ""],
])("finds what %s is already used for", (shortcut, conflict) =>
  expect(shortcutConflict(shortcut, OTHER)).toBe(conflict),
);

it("recognizes the keys of an event, zoom shortcuts, and key names of the system", () => {
  const event = new KeyboardEvent("keydown", { altKey: true, shiftKey: true, code: "Digit0", key: "}" });
  expect(shortcutFromEvent(event)).toBe("Alt+Shift+Digit0");
  expect([MAC, OTHER].map((system) => isZoomShortcut("Control+Digit0", system))).toEqual([false, true]);
  expect([MAC, OTHER].map((system) => formatShortcut("Meta+Alt+Numpad5", system).join(" "))).toEqual([
    "Command Option 5",
    "Meta Alt 5",
  ]);
});

it.each([
  ["a Latin layout", "X", "KeyX", "x"],
  ["a French layout, where A and Q are swapped", "a", "KeyQ", "a"],
  ["a Russian layout", "ч", "KeyX", "x"],
  ["a Dvorak layout", ";", "KeyZ", ";"],
])("finds the letter of a command on %s", (_keyboard, key, code, letter) =>
  expect(commandLetter({ key, code })).toBe(letter),
);

it.each([
  ["an English keyboard", "Alt+Equal", { altKey: true, key: "=", code: "Equal" }, true],
  ["a German keyboard", "Alt+Equal", { altKey: true, shiftKey: true, key: "=", code: "Digit0" }, true],
  ["a French keyboard", "Alt+KeyQ", { altKey: true, key: "q", code: "KeyA" }, true],
  ["another modifier", "Alt+KeyQ", { altKey: true, shiftKey: true, key: "Q", code: "KeyQ" }, false],
])("recognizes the character that is shown for a shortcut: %s", (_keyboard, shortcut, options, isPressed) =>
  expect(matchesShortcut(shortcut, new KeyboardEvent("keydown", options))).toBe(isPressed),
);

it("ignores key presses without a key, which browsers report when they fill in a field", () =>
  expect(matchesShortcut("Alt+KeyQ", new Event("keydown") as KeyboardEvent)).toBe(false));

it("knows the keys for undo and redo of each system", () => {
  const press = (options: KeyboardEventInit) => new KeyboardEvent("keydown", options);
  const events = [{ key: "z" }, { ctrlKey: true, key: "z" }, { metaKey: true, shiftKey: true, key: "Z" }].map(press);
  expect(events.map((event) => undoDirection(event))).toEqual([0, -1, 1]);
  expect([MAC, OTHER].map((system) => undoDirection(press({ ctrlKey: true, key: "y" }), system))).toEqual([0, 1]);
});

it("returns the current shortcut, even if another one was stored while it was being read", async () => {
  localStorage.setItem("add-helper-shortcut", "Alt+KeyF");
  expect(await loadAddHelperShortcut()).toBe("Alt+Equal");
  await saveAddHelperShortcut("Alt+KeyB");
  expect([await loadAddHelperShortcut(), getAddHelperShortcut()]).toEqual(["Alt+KeyB", "Alt+KeyB"]);
});
