/*
 * Operates a drop-down menu of three languages through real key presses. A helper builds it in an
 * empty page, focuses its button and returns the mock that records reported choices. The tests
 * compare the value, the hidden field, the button's text and the focus.
 */
import { afterEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { installFocus } from "../focus/index.ts";
import { DropdownSelect } from "./dropdown-select.ts";

const LANGUAGES = [
  { value: "en", label: "English" },
  { value: "de", label: "Deutsch" },
  { value: "fr", label: "Français" },
];
let select: DropdownSelect;
const focused = () => document.activeElement?.textContent;
const press = (keys: string) => userEvent.keyboard(keys);

function show(value: string) {
  installFocus();
  const change = vi.fn();
  const mount = document.createElement("div");
  document.body.replaceChildren(mount);
  select = new DropdownSelect(mount, { options: LANGUAGES, value, change, name: "language" });
  select.domButton.focus();
  return change;
}

afterEach(() => select.destroy());

it("can be used with the keyboard alone, and also reports when the same option is chosen again", async () => {
  const change = show("de");
  await press("{ArrowDown}");
  expect(focused()).toBe("Deutsch");
  // The list wraps around: from "Deutsch" over "Français" to "English". The next ArrowUp leads
  // back to "Français".
  await press("{ArrowDown}{ArrowDown}");
  expect(focused()).toBe("English");
  await press("{ArrowUp}{Enter}");
  expect([select.value, select.domInput.value, focused()]).toEqual(["fr", "fr", "Français"]);
  expect(document.activeElement).toBe(select.domButton);
  // The first Enter opens the list at the chosen option, and the second chooses it again, which is
  // reported too.
  await press("{Enter}{Enter}");
  expect(change.mock.calls).toEqual([
    ["fr", LANGUAGES[2]],
    ["fr", LANGUAGES[2]],
  ]);
  // Escape discards the move to another option and returns the focus to the button.
  await press("{Enter}{ArrowDown}{Escape}");
  expect([select.value, document.activeElement]).toEqual(["fr", select.domButton]);
});

it("shows the first option if the value doesn't exist, without reporting that", () => {
  const change = show("xx");
  expect([select.value, select.domInput.value, select.domButton.textContent]).toEqual(["en", "en", "English"]);
  // Setting a value in code reports nothing unless `notify` is passed.
  expect([select.setValue("de"), select.domButton.textContent]).toEqual(["de", "Deutsch"]);
  expect(change).not.toHaveBeenCalled();
});
