import { expect, it } from "vitest";
import { userEvent } from "vitest/browser";
import { installFileChooser, pickFile } from "./pick-file.ts";

it("reports whether a file chooser is open, and allows only one at a time", async () => {
  const told: boolean[] = [];
  installFileChooser((open) => told.push(open));
  const inputs = () => document.querySelectorAll<HTMLInputElement>("input[type=file]");
  await userEvent.click(document.body);
  // The chooser belongs to the system, so it isn't opened here.
  const click = HTMLInputElement.prototype.click;
  HTMLInputElement.prototype.click = () => {};
  const first = pickFile();
  const second = pickFile({ accept: ".html", multiple: true });
  HTMLInputElement.prototype.click = click;
  expect([await first, inputs().length, told.splice(0)]).toEqual([[], 1, [true, false, true]]);
  const transfer = new DataTransfer();
  transfer.items.add(new File(["a"], "a.html"));
  const [input] = inputs();
  input!.files = transfer.files;
  input!.dispatchEvent(new Event("change"));
  input!.dispatchEvent(new Event("cancel"));
  expect([(await second).map(({ name }) => name), inputs().length, told]).toEqual([["a.html"], 0, [false]]);
});
