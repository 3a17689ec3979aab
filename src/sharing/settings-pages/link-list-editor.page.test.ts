import { beforeEach, expect, it, vi } from "vitest";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { LinkListEditor } from "./link-list-editor.ts";

const onSave = vi.fn();
let editor: LinkListEditor;
const lines = () => [...editor.$root.querySelectorAll("li > span")].map(({ textContent }) => textContent);
const press = (selector: string) => editor.$root.querySelector<HTMLElement>(selector)!.click();

/** Fills in the open form and submits it. */
function enter(label: string, url: string): void {
  const fields = editor.$root.querySelectorAll("input");
  [label, url].forEach((text, index) => {
    fields[index]!.value = text;
  });
  press("[type=submit]");
}

beforeEach(() => {
  installPagePlugins();
  onSave.mockClear();
  document.body.innerHTML = "<main></main>";
  editor = new LinkListEditor({ root: document.querySelector("main")!, onSave });
  editor.setValue("Müller, Sohn & Co, https://a.example\nhttp://b.example/?at=1,2");
});

it("adds, changes and removes links, and saves all of them as one text", () => {
  expect(lines()).toEqual(["Müller, Sohn & Co", "http://b.example/?at=1,2"]);
  press(".addLink");
  enter(" <b>Map</b> ", "c.example/a b");
  expect(onSave).toHaveBeenLastCalledWith(
    "Müller, Sohn & Co, https://a.example\nhttp://b.example/?at=1,2\n<b>Map</b>, https://c.example/a%20b",
  );
  expect([lines().at(-1), document.activeElement?.className]).toEqual([
    "<b>Map</b>",
    expect.stringContaining("addLink"),
  ]);

  press("li:nth-child(2) button");
  enter("B", "http://b.example");
  expect(lines()[1]).toBe("B");
  editor.$root.querySelector("li button:last-child")!.dispatchEvent(new MouseEvent("click", { detail: 2 }));
  expect(lines()).toHaveLength(3);
  for (let count = 0; count < 3; count++) press("li button:last-child");
  expect(onSave).toHaveBeenLastCalledWith("");
});

it("refuses a link without an address", () => {
  press(".addLink");
  enter("Nowhere", "  ");
  expect([onSave.mock.calls, document.querySelector(".infoBubble")?.textContent]).toEqual([[], "Enter a web address."]);
  press(".settingsButtons button");
  expect([editor.boolFormOpen, lines().length]).toEqual([false, 2]);
});
