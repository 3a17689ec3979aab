import { expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { addAccordionRow, addSettingsField } from "./settings-rows.ts";

const { body } = document;

it("shows how many characters are left in a field once there are few", async () => {
  body.replaceChildren();
  const field = Object.assign(document.createElement("input"), { maxLength: 80, value: "a".repeat(60) });
  const counter = addSettingsField(body, "Name", field).querySelector(".settingsCounter")!;
  expect(counter.textContent).toBe("");
  field.focus();
  await userEvent.keyboard("b");
  expect(counter.textContent).toBe("19 left");
});

it("opens the part that belongs to a switch when it is clicked, and reports only that", async () => {
  body.replaceChildren();
  const changed = vi.fn();
  const accordion = addAccordionRow(body, { name: "Picture blur" }, changed);
  accordion.show(true);
  expect([accordion.isOpen, accordion.body.checkVisibility(), changed.mock.calls]).toEqual([true, true, []]);
  accordion.row.focus();
  await userEvent.keyboard("{Enter}{ }{Enter}");
  expect([accordion.isOpen, changed.mock.calls]).toEqual([false, [[false], [true], [false]]]);
});
