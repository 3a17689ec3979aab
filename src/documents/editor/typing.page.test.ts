import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { editor, open, shown } from "./editor-fixture.ts";

const CARD = "[Erker](https://a.example)";

test.each([
  ["letters", "# Title\n\none|", " two", "# Title\n\none two|"],
  ["a letter between two others", "o|e", "n", "on|e"],
  ["the first letter of an empty title", "|", "{ArrowUp}T", "# T|\n\n"],
  ["spaces", "a|", "  b", "a  b|"],
  ["all letters deleted", "ab|", "{Backspace}{Backspace}", "|"],
  ["Enter in a paragraph", "on|e", "{Enter}", "on\n\n|e"],
  ["Enter in a heading", "## one|", "{Enter}two", "## one\n\ntwo|"],
  ["Enter in the title", "# on|e\n\ntwo", "{Enter}", "# on\n\n|e\n\ntwo"],
  ["a new line", "# on|e", "{Shift>}{Enter}{/Shift}x", "# on\nx|e\n\n"],
  ["a new line at the end", "one|", "{Shift>}{Enter}{/Shift}x{Backspace}", "one\n|"],
  ["Enter in a checklist", "- [x] one|", "{Enter}two", "- [x] one\n- [ ] two|"],
  ["Enter twice ends a list", "- one|\n- two", "{ArrowDown}{End}{Enter}{Enter}x", "- one\n- two\n\nx|"],
  ["Enter in an empty list", "- |", "{Enter}x", "x|"],
  ["Enter over sections", "o|ne\n\ntwo\n\n- a\n- b|c\n- d", "{Enter}", "o\n\n|c\n\n- d"],
  ["a letter over the title and a list", "# o|ne\n\ntwo\n\n- a\n- b|c\n- d", "x", "# ox|c\n\n- d"],
  ["a letter over list items", "- o|ne\n- two\n- th|ree\n- four", "x", "- ox|ree\n- four"],
  ["Delete over sections", "o|ne\n\ntwo\n\nth|ree", "{Delete}", "o|ree"],
  ["a letter after a card", `${CARD}|\n\none`, "x", `${CARD}\n\nx|\n\none`],
  ["a letter before a card", `one\n\n|${CARD}`, "x", `one\n\nx|\n\n${CARD}`],
  ["a letter over a card", `one\n\n|${CARD}|`, "x", "one\n\nx|"],
  ["Backspace at a paragraph's start", "one\n\n|two", "{Backspace}", "one|two"],
  ["Delete at a paragraph's end", "one|\n\ntwo", "{Delete}", "one|two"],
  ["Backspace at the first section's start", "# one\n\n|two", "{Backspace}", "# one|two\n\n"],
  ["Backspace below an empty paragraph", "one\n\n|two", "{Enter}{Backspace}", "one\n\n|two"],
  ["Backspace at an item's start", "one\n\n- [ ] |two\n- [x] three", "{Backspace}", "one|two\n\n- [x] three"],
  ["Backspace between items", "- [ ] one\n- [x] |two\n- [ ] three", "{Backspace}", "- [ ] one|two\n- [ ] three"],
  ["Delete at an item's end", "- [ ] one|\n- [x] two", "{Delete}", "- [ ] one|two"],
  ["Delete at a list's end", "- [ ] one|\n\ntwo", "{Delete}", "- [ ] one|two"],
  ["Backspace below a list", "- [ ] one\n\n|two", "{Backspace}", "- [ ] one|two"],
  ["Backspace below a card", `one\n\n${CARD}\n\n|two`, "{Backspace}", "one\n\n|two"],
  ["Backspace in an empty line below a card", `${CARD}\n\na|`, "{Backspace}{Backspace}", `${CARD}|`],
  ["Enter after a card", `${CARD}|\n\ntwo`, "{Enter}x", `${CARD}\n\nx|\n\ntwo`],
  ["Backspace in an empty line above text", `${CARD}\n\n|two`, "{Enter}{ArrowUp}{Backspace}", `${CARD}\n\n|two`],
  ["Delete in an empty line above a card", `one|\n\n${CARD}`, "{Enter}{Delete}", `one|\n\n${CARD}`],
  ["Delete above a card", `one|\n\n${CARD}\n\ntwo`, "{Delete}", "one|\n\ntwo"],
  ["Backspace after a card", `one\n\n${CARD}|\n\ntwo`, "{Backspace}", "one|\n\ntwo"],
  ["Delete before a card", `one\n\n|${CARD}\n\ntwo`, "{Delete}", "one|\n\ntwo"],
  ["Delete on a selected card", `one\n\n|${CARD}|\n\ntwo`, "{Delete}", "one|\n\ntwo"],
  ["Backspace before a card", `one\n\n|${CARD}`, "{Backspace}x", `onex|\n\n${CARD}`],
  ["a word", "one two|\n\nthree", "{Control>}{Backspace}{/Control}", "one |\n\nthree"],
  ["a word at a paragraph's start", "one two\n\n|three", "{Control>}{Backspace}{/Control}", "one two|three"],
  ["a word at an item's end", "- [ ] one|\n\ntwo", "{Control>}{Delete}{/Control}", "- [ ] one|two"],
  ["formatting does nothing", "|one|", "{Control>}bi{/Control}", "|one|"],
  ["the caret skips a checkbox to the left", "one\n\n- [ ] |two", "{ArrowLeft}x", "onex|\n\n- [ ] two"],
  ["the caret skips a checkbox to the right", "- [ ] one|\n- [ ] two", "{ArrowRight}x", "- [ ] one\n- [ ] x|two"],
])("%s", async (_, before, keys, after) => {
  open(before);
  const old = structuredClone(editor.value);
  await userEvent.keyboard(keys);
  expect(shown()).toBe(after);
  while (editor.history.length) editor.undo();
  expect(editor.value).toEqual(old);
  shown();
});

test("clicking beside the text of a checklist item places the caret in it", async () => {
  open("one\n\n- [ ] two\n- [ ] ");
  for (const [item, after] of ["one\n\n- [ ] twox|\n- [ ] ", "one\n\n- [ ] twox\n- [ ] x|"].entries()) {
    (document.activeElement as HTMLElement).blur();
    const line = editor.element.querySelectorAll("li")[item]!;
    await userEvent.click(line, { position: { x: 200, y: 10 } });
    await userEvent.keyboard("x");
    expect(shown()).toBe(after);
  }
});

test("the caret stays in view at the window's edge, and undo scrolls to its change", async () => {
  open(`${"line\n\n".repeat(100)}line|`);
  const isInView = () => {
    const { bottom, top } = editor.element.lastElementChild!.getBoundingClientRect();
    return top >= 0 && bottom <= innerHeight + 1;
  };
  editor.element.lastElementChild!.scrollIntoView({ block: "end" });
  await userEvent.keyboard("{Enter}{Enter}");
  expect(isInView()).toBe(true);
  scrollTo(0, 0);
  expect(isInView()).toBe(false);
  await userEvent.keyboard("{Control>}z{/Control}");
  expect(isInView()).toBe(true);
});
