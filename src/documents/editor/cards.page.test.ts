import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { moveCard } from "./card-transfers.ts";
import { bookmarks, editor, open, shown } from "./editor-fixture.ts";

const CARD = "[Erker](https://a.example)";
const OTHER = "[Garten](https://b.example)";
const press = (title: string) => userEvent.click(page.getByText(title, { exact: true }));

test.each([
  ["x", `one\n\nx|\n\ntwo`],
  ["{Backspace}", "one|\n\ntwo"],
  ["{Enter}x", `one\n\n${CARD}\n\nx|\n\ntwo`],
  ["{ArrowRight}x", `one\n\n${CARD}\n\nx|two`],
  ["{ArrowUp}x", `onex|\n\n${CARD}\n\ntwo`],
  ["{Tab}{Shift>}{Tab}{/Shift}{Delete}", "one|\n\ntwo"],
])("a clicked card is selected, and handles %j", async (keys, after) => {
  open(`one|\n\n${CARD}\n\ntwo`);
  await press("Erker");
  expect(editor.element.querySelector("[data-card-selected]")).toBe(document.activeElement);
  await userEvent.keyboard(keys);
  expect(shown()).toBe(after);
});

test("keys change a focused card, not the title, even if the selection is missing", async () => {
  open(`# one|\n\n${CARD}\n\ntwo`);
  await press("Erker");
  getSelection()!.removeAllRanges();
  await userEvent.keyboard("x");
  expect(shown()).toBe("# one\n\nx|\n\ntwo");
});

test.each([
  ["x", ["one", "bookmark", "x", "two"]],
  ["{Delete}", ["one", "two"]],
  ["{Backspace}", ["one", "two"]],
])("on a button of a selected card, %s doesn't join the texts above and below", async (key, after) => {
  const renderCard = (card: HTMLElement) => {
    card.innerHTML = "<button>Remove</button>";
  };
  open(`one|\n\n${CARD}\n\ntwo`, { bookmarks: { ...bookmarks, renderCard } });
  editor.element.querySelector<HTMLElement>("[data-bookmark-card]")!.focus();
  await userEvent.keyboard(`{Tab}${key}`);
  expect(editor.value.sections.map((section) => ("text" in section ? section.text : section.type))).toEqual(after);
});

test("clicking the empty line below a selected card moves the caret there", async () => {
  open(`one\n\n${CARD}\n\n|two`).insertBreak();
  await press("Erker");
  await userEvent.click(editor.element.querySelectorAll("p")[1]!);
  await userEvent.keyboard("x");
  expect(shown()).toBe(`one\n\n${CARD}\n\nx|\n\ntwo`);
});

test("the caret can be placed between cards and after the last one", async () => {
  open(`one|\n\n${CARD}\n\n${OTHER}`);
  await press("Garten");
  await userEvent.keyboard("{ArrowDown}{Shift}x");
  expect(shown()).toBe(`one\n\n${CARD}\n\n${OTHER}\n\nx|`);
  open(`one\n\n${CARD}|\n\n${OTHER}`);
  await userEvent.keyboard("{Shift}x");
  expect(shown()).toBe(`one\n\n${CARD}\n\nx|\n\n${OTHER}`);
});

test("a card can be dragged to another position", async () => {
  open(`one|\n\n${CARD}\n\ntwo\n\nthree`);
  await userEvent.dragAndDrop(page.getByText("Erker"), page.getByText("three"), { targetPosition: { x: 20, y: 2 } });
  expect(shown()).toBe(`one\n\ntwo\n\n|${CARD}|\n\nthree`);
  editor.undo();
  expect(shown().replaceAll("|", "")).toBe(`one\n\n${CARD}\n\ntwo\n\nthree`);
});

test("a card stays a card when it is dragged with the surrounding text", async () => {
  open(`one |two\n\n${CARD}\n\nthr|ee\n\nfour`);
  const target = { sourcePosition: { x: 40, y: 10 }, targetPosition: { x: 0, y: 10 } };
  await userEvent.dragAndDrop(page.getByText("one two"), page.getByText("four"), target);
  await expect.poll(shown).toBe(`one ee\n\ntwo\n\n${CARD}\n\nthr|\n\nfour`);
});

test("dropping a card in the gaps next to it doesn't move it", () => {
  const { value } = open(`one\n\n${CARD}\n\ntwo`);
  const [, card] = value.sections;
  const places = [0, 1, 2, 3, 4, Number.NaN].map((gap) =>
    moveCard(value, card!.id, gap)?.next.sections.findIndex(({ type }) => type === "bookmark"),
  );
  expect(places).toEqual([0, undefined, undefined, 2, undefined, undefined]);
});
