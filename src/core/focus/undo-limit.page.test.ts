/*
 * Types into a real text area and checks that undo stops at the text last set from code, while
 * later edits can be undone and redone. The stages share one field, so their order matters.
 */
import { expect, it } from "vitest";
import { userEvent } from "vitest/browser";
import { limitUndo } from "./undo-limit.ts";

const press = (keys: string) => userEvent.keyboard(keys);
const undo = () => press("{ControlOrMeta>}z{/ControlOrMeta}");
const redo = () => press("{ControlOrMeta>}{Shift>}z{/Shift}{/ControlOrMeta}");

it("undoes and redoes all edits since the text was last set from code, but no earlier ones", async () => {
  const field = document.body.appendChild(document.createElement("textarea"));
  field.value = "Flour";
  limitUndo(field);
  field.focus();
  await press("{ControlOrMeta>}a{/ControlOrMeta}{Delete}");
  await undo();
  expect(field.value).toBe("Flour");
  await redo();
  await press("Milk{Enter}Salt");

  field.value = `Bread\n${field.value}`;
  // A dispatched event isn't trusted, so the new text is only noticed at the next `beforeinput`.
  field.dispatchEvent(new InputEvent("input"));
  for (const _time of [1, 2, 3]) await undo();
  for (const _time of [1, 2, 3]) await redo();
  expect(field.value).toBe("Bread\nMilk\nSalt");

  await press("{Enter}Jam");
  // Surplus presses must change nothing once the text set from code is back.
  for (const _time of [1, 2, 3, 4, 5]) await undo();
  expect(field.value).toBe("Bread\nMilk\nSalt");
  for (const _time of [1, 2, 3, 4, 5]) await redo();
  expect(field.value).toBe("Bread\nMilk\nSalt\nJam");
  field.remove();
});
