/*
 * Checks that validation returns an accepted shortcut itself and "" for anything else, and that
 * conversion and labels, which start with validation, pass that "" on. The platform is an argument
 * in these calls, so `navigator` isn't read.
 */
import { expect, test } from "vitest";
import { acceleratorLabel, platformAccelerator, validateAccelerator } from "./accelerators.ts";

test.each([
  "CommandOrControl+Shift+Space",
  "Control+F12",
  "Alt+9",
  "Command+Enter",
  "Ctrl+=",
  "Shift+`",
  "Command+Shift+Alt+Control+K",
])("accepts %s as a shortcut", (accelerator) => {
  expect(validateAccelerator(accelerator)).toBe(accelerator);
});

// Five times "CommandOrControl" has only known parts, but 5 × 16 letters and 4 plus signs make 84
// characters, above the limit of 80. "Control+" fails because its second part is empty.
test.each([
  "",
  "Shift",
  "Command+Shift+Alt+Control+K+L",
  "Control+F123",
  "Control+f5",
  "Control+k",
  "Control+ K",
  "Control+",
  Array(5).fill("CommandOrControl").join("+"),
  42,
  null,
  undefined,
])("rejects %j as a shortcut", (accelerator) => {
  expect(validateAccelerator(accelerator)).toBe("");
  expect(platformAccelerator(accelerator, true)).toBe("");
  expect(acceleratorLabel(accelerator, false)).toBe("");
});

test("uses the platform's names for keys and labels", () => {
  const accelerator = "CommandOrControl+Alt+Plus";
  expect(platformAccelerator(accelerator, true)).toBe("Command+Option+Plus");
  expect(platformAccelerator(accelerator, false)).toBe("Ctrl+Alt+Plus");
  for (const isMac of [true, false]) {
    const native = platformAccelerator(accelerator, isMac);
    expect(validateAccelerator(native)).toBe(native);
  }
  // The key is spelled "Plus" because "+" separates the parts; only the label shows the sign.
  expect(acceleratorLabel(accelerator, true)).toBe("Command + Option + +");
  expect(acceleratorLabel("Control+Escape", false)).toBe("Ctrl + Esc");
  expect([true, false].map((isMac) => acceleratorLabel("Cmd+K", isMac))).toEqual(["Command + K", "Win + K"]);
});
