import { expect, test } from "vitest";
import { cdp, userEvent } from "vitest/browser";
import { editor, open, shown } from "./editor-fixture.ts";

interface InputDomain {
  send(
    method: "Input.imeSetComposition",
    options: { text: string; selectionStart: number; selectionEnd: number },
  ): Promise<void>;
  send(method: "Input.insertText", options: { text: string }): Promise<void>;
}
const session = () => cdp() as unknown as InputDomain;

/** Simulates an input method: text that changes while composing, and is then committed. */
async function compose(...texts: string[]): Promise<void> {
  for (const text of texts) {
    await session().send("Input.imeSetComposition", { text, selectionStart: text.length, selectionEnd: text.length });
  }
  await session().send("Input.insertText", { text: texts.at(-1)! });
}

test.each([
  ["in a paragraph", "one |", "one 日本|"],
  ["in an empty item", "- [ ] |\n- [x] two", "- [ ] 日本|\n- [x] two"],
  ["over part of a field", "o|n|e", "o日本|e"],
  ["over the title and a list", "# o|ne\n\ntwo\n\n- [x] a\n- [x] b|c\n- [x] d", "# o日本|c\n\n- [x] d"],
  ["over list items", "- [ ] o|ne\n- [ ] two\n- [x] th|ree", "- [ ] o日本|ree"],
  ["over a card", "one\n\n|[Erker](https://a.example)|", "one\n\n日本|"],
  ["in an empty title", "# |\n\none", "# 日本|\n\none"],
  ["after the last card", "one\n\n[Erker](https://a.example)|", "one\n\n[Erker](https://a.example)\n\n日本|"],
  ["after a card", "[Erker](https://a.example)|\n\none", "[Erker](https://a.example)\n\n日本|\n\none"],
])("composed text: %s", async (_, before, after) => {
  open(before);
  const old = editor.value;
  await compose("に", "にほ", "日本");
  expect(shown()).toBe(after);
  expect(editor.history).toHaveLength(1);
  editor.undo();
  expect(editor.value).toEqual(old);
  shown();
});

test("changes from elsewhere wait until composing has ended", async () => {
  open("one|");
  const news = { title: "New", sections: editor.value.sections };
  await session().send("Input.imeSetComposition", { text: "に", selectionStart: 1, selectionEnd: 1 });
  expect(editor.receive(news)).toBe(false);
  await session().send("Input.insertText", { text: "に" });
  expect(editor.receive({ ...news, sections: editor.value.sections })).toBe(true);
  expect(shown()).toBe("# New\n\noneに|");
  await userEvent.keyboard("x");
  expect(shown()).toBe("# New\n\noneにx|");
});

test("composed text stays in its field, even if the browser removes the field before inserting the final text", () => {
  open("- one\n- |\n- two");
  const { element } = editor;
  element.dispatchEvent(new CompositionEvent("compositionstart"));
  element.querySelectorAll("li")[1]!.remove();
  element.dispatchEvent(Object.assign(new Event("input"), { inputType: "deleteCompositionText" }));
  document.execCommand("insertText", false, "é");
  element.dispatchEvent(new CompositionEvent("compositionend"));
  expect(shown()).toBe("- one\n- é|\n- two");
});
