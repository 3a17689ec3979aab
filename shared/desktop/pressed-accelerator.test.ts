/*
 * Checks how a key press becomes shortcut text, and how such text becomes the labels of its keys.
 * Both depend on the platform, so each case runs with `isMac` true and false.
 */
import { expect, it } from "vitest";
import { acceleratorFromEvent, acceleratorKeys } from "./pressed-accelerator.ts";

const NO_KEYS = { metaKey: false, ctrlKey: false, altKey: false, shiftKey: false };

// "!" has no name of its own, so the code "Digit1" supplies the 1. "ö" has neither a name nor a
// letter or digit code and is just capitalized, while "Dead" is longer than one character and
// gives "".
it.each([
  [{ metaKey: true, shiftKey: true, key: "!", code: "Digit1" }, "Command+Shift+1"],
  [{ altKey: true, key: "å", code: "KeyA" }, "Alt+A"],
  [{ ctrlKey: true, key: "=", code: "Equal" }, "Control+Plus"],
  [{ ctrlKey: true, shiftKey: true, key: "_", code: "Minus" }, "Control+Shift+-"],
  [{ ctrlKey: true, key: "Enter", code: "Enter" }, "Control+Return"],
  [{ ctrlKey: true, key: "f12", code: "F12" }, "Control+F12"],
  [{ ctrlKey: true, key: "ö", code: "Semicolon" }, "Control+Ö"],
  [{ ctrlKey: true, key: "Dead", code: "Equal" }, ""],
  [{ shiftKey: true, key: "Shift", code: "ShiftLeft" }, ""],
  [{ key: "k", code: "KeyK" }, ""],
])("converts %j to the shortcut %j", (event, accelerator) => {
  for (const isMac of [true, false]) expect(acceleratorFromEvent({ ...NO_KEYS, ...event }, isMac)).toBe(accelerator);
});

it("names letters as the system registers them if the keyboard isn't an English one", () => {
  // macOS takes Q from the code "KeyQ"; elsewhere the typed "a" is matched before the code is
  // looked at.
  const french = { ...NO_KEYS, altKey: true, key: "a", code: "KeyQ" };
  expect([true, false].map((isMac) => acceleratorFromEvent(french, isMac))).toEqual(["Alt+Q", "Alt+A"]);
});

it("labels keys like those on the keyboard", () => {
  // Reduces a marker such as "[[Esc =kbd008]]" to its English text, "Esc".
  const keys = ["CommandOrControl+Alt+Plus", "Cmd+Escape", "Option+k", ""].map((accelerator) =>
    [true, false].map((isMac) =>
      acceleratorKeys(accelerator, isMac)
        .join(" ")
        .replace(/ =\w+\]\]|\[\[/g, ""),
    ),
  );
  expect(keys).toEqual([
    ["Command Option +", "Ctrl Alt +"],
    ["Command Esc", "Win Esc"],
    ["Option K", "Alt K"],
    ["", ""],
  ]);
});
