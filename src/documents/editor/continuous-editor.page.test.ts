import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { DocumentValue } from "../model/index.ts";
import { editor, open, shown } from "./editor-fixture.ts";

/** The value with another text in one of its sections */
const rewritten = ({ sections, title }: DocumentValue, index: number, text: string): DocumentValue => ({
  title,
  sections: sections.with(index, { ...sections[index]!, text } as (typeof sections)[number]),
});

test("typing a letter only changes its own text node", async () => {
  const onChange = vi.fn<(value: DocumentValue) => void>();
  open("one|\n\n- [x] two\n\nthree", { onChange });
  const { sections } = editor.value;
  const text = editor.element.children[1]!.firstChild;
  const changed: Node[] = [];
  const observer = new MutationObserver((records) => changed.push(...records.map(({ target }) => target)));
  observer.observe(editor.element, { attributes: true, characterData: true, childList: true, subtree: true });
  await userEvent.keyboard("s");
  await Promise.resolve();
  observer.disconnect();
  expect(new Set(changed)).toEqual(new Set([text]));
  expect(onChange).toHaveBeenCalledTimes(1);
  const [value] = onChange.mock.calls[0]!;
  expect(value.sections.map((section, index) => section === sections[index])).toEqual([false, true, true]);
});

test("the buttons between sections are only rendered again when sections change, not for each letter", async () => {
  const render = vi.fn();
  const controls = {
    layer: document.createElement("div"),
    buttons: [],
    render,
    keydown: () => false,
    destroy: vi.fn(),
  };
  open("one|", { createControls: () => controls });
  expect(render).toHaveBeenCalledTimes(1);
  await userEvent.keyboard("s");
  expect(render).toHaveBeenCalledTimes(1);
  await userEvent.keyboard("{Enter}");
  expect(render).toHaveBeenCalledTimes(2);
  open("one|", { createControls: () => controls, readOnly: true });
  expect([render.mock.calls.length, controls.destroy.mock.calls.length]).toEqual([2, 1]);
});

test("ticking a box is a change that can be undone", async () => {
  open("one|\n\n- [ ] two");
  // Each save replaces the value with an equal one.
  editor.receive(structuredClone(editor.value));
  await userEvent.click(page.getByRole("checkbox"));
  expect(shown()).toBe("one|\n\n- [x] two");
  editor.undo();
  expect(shown()).toBe("one|\n\n- [ ] two");
});

test("a triple click selects only one field, and so does a double click on an empty one", async () => {
  open("# Title\n\none|");
  await userEvent.tripleClick(page.getByText("Title"));
  await userEvent.keyboard("New{ArrowRight}{Enter}");
  await userEvent.dblClick(editor.element.children[1]!);
  await userEvent.keyboard("zero");
  expect(shown()).toBe("# New\n\nzero|\n\none");
});

test("selected words can be dragged to another position, unless another user has edited it", async () => {
  open("# one| two\n\nthree four");
  const title = page.getByText("one two");
  const drag = async () => {
    await userEvent.dblClick(title, { position: { x: 10, y: 10 } });
    const target = { sourcePosition: { x: 10, y: 10 }, targetPosition: { x: 0, y: 10 } };
    await userEvent.dragAndDrop(title, page.getByText("three four"), target);
  };
  editor.admitEdit = ({ sections }) => sections[0] === editor.value.sections[0];
  await drag();
  expect(shown().replaceAll("|", "")).toBe("# one two\n\nthree four");
  editor.admitEdit = undefined;
  // Others edit both positions in the meantime.
  editor.element.addEventListener("dragstart", () => {
    editor.receive({ ...rewritten(editor.value, 0, "three four five"), title: "See one two" });
  });
  await drag();
  expect(shown()).toBe("# See  two\n\none|three four five");
});

test("changes from elsewhere don't move the caret from its word, and undo doesn't remove them", async () => {
  open("one|\n\ntwo");
  await userEvent.keyboard("s");
  editor.receive(rewritten(editor.value, 0, "zero ones"));
  expect(shown()).toBe("zero ones|\n\ntwo");
  await userEvent.keyboard("{Control>}z{/Control}");
  expect(shown()).toBe("zero one|\n\ntwo");
  await userEvent.keyboard("{Control>}{Shift>}z{/Shift}{/Control}");
  expect(shown()).toBe("zero ones|\n\ntwo");
  editor.receive({ title: "", sections: editor.value.sections.slice(1) });
  expect(shown()).toBe("# |\n\ntwo");
});

test("the caret stays at its word when others split or join paragraphs", () => {
  open("one two| three\n\nfour");
  const [first, second] = editor.value.sections;
  const paragraph = (id: string, text: string) => ({ id, type: "paragraph", text }) as const;
  editor.receive({ title: "", sections: [paragraph(first!.id, "zero one"), paragraph("new", "two three"), second!] });
  expect(shown()).toBe("zero one\n\ntwo| three\n\nfour");
  editor.receive({ title: "", sections: [paragraph(first!.id, "zero one two three four")] });
  expect(shown()).toBe("zero one two| three four");
});

test("changes from elsewhere don't take the focus from a menu or list, and the caret stays at its word", () => {
  open("one|\n\ntwo");
  const button = document.createElement("button");
  document.body.append(button);
  button.focus();
  editor.receive(rewritten(editor.value, 0, "zero one"));
  expect(shown()).toBe("zero one|\n\ntwo");
  editor.receive({ title: "", sections: editor.value.sections.slice(1) });
  expect(document.activeElement).toBe(button);
});

test("undone and redone text keeps its position between the words of others", async () => {
  open("|");
  await userEvent.keyboard("a");
  editor.receive(rewritten(editor.value, 0, "a tree"));
  for (const expected of ["| tree", "a| tree", "| tree", "a| tree"]) {
    editor.undo(expected.startsWith("a"));
    expect(shown()).toBe(expected);
  }
});

test("a refused edit is removed, and can be repeated later", async () => {
  open("one|\n\ntwo");
  let retry = () => {};
  editor.admitEdit = (_, again) => {
    retry = again;
    return false;
  };
  await userEvent.keyboard("x");
  expect(shown()).toBe("one|\n\ntwo");
  editor.admitEdit = undefined;
  editor.receive(rewritten(editor.value, 1, "three"));
  retry();
  expect(shown()).toBe("onex|\n\nthree");
});

test("undo skips what others have changed", async () => {
  open("one|\n\ntwo");
  editor.admitEdit = () => true;
  await userEvent.keyboard("x{ArrowDown}y");
  editor.receive(rewritten(editor.value, 0, "other"));
  expect(editor.history).toHaveLength(1);
});

test("elements that a browser extension adds are removed, and remaining changes are adopted", async () => {
  open("one|\n\ntwo");
  const [, first, second] = editor.element.children;
  first!.append(Object.assign(document.createElement("b"), { textContent: " more" }));
  second!.remove();
  editor.element.append("loose");
  await expect.poll(() => editor.history.length).toBe(1);
  expect(shown()).toBe("one| more\n\nloose");
  editor.decorate(() => first!.classList.add("marked"));
  editor.element.append(" ");
  await expect.poll(() => editor.element.lastChild!.nodeName).toBe("P");
  expect(editor.history).toHaveLength(1);
});

test("a reader can't change anything", async () => {
  open("one|\n\n- [ ] two", { readOnly: true });
  await userEvent.keyboard("x{Enter}{Backspace}");
  editor.element.querySelector("p")!.textContent = "other";
  await expect.poll(() => editor.element.querySelector("p")!.textContent).toBe("one");
  expect(editor.element.querySelector("input")!.disabled).toBe(true);
});

test("a destroyed editor leaves nothing behind", () => {
  const { container } = open("one|");
  editor.destroy();
  expect(container.isConnected).toBe(false);
  expect(() => document.dispatchEvent(new Event("selectionchange"))).not.toThrow();
});
