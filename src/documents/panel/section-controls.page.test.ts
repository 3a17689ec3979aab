import { afterEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { bookmarks, editor, open, shown } from "../editor/editor-fixture.ts";
import type { DocumentBookmarkBlock } from "../model/index.ts";
import { documentLabels } from "../store/index.ts";
import { SectionControls } from "./section-controls.ts";
import { SectionTypeMenu } from "./section-type-menu.ts";

const labels = documentLabels();
const controls = () => editor.sectionControls as SectionControls;
const write = (text: string, options = {}) =>
  open(text, { createControls: (core) => new SectionControls(core, new SectionTypeMenu(labels), labels), ...options });

afterEach(() => document.body.classList.remove("desktop-overlay-popover"));

it.each([
  ["{Escape}{Enter}{ArrowDown}{ArrowDown}{ArrowDown}{Enter}x", "one\n\n> x|\n\ntwo"],
  ["a{Escape}{Enter}{Home}{ArrowUp}{ArrowUp}{Enter}x", "onea\n\n- [ ] x|\n\ntwo"],
  ["{Escape}{Escape}x", "onex|\n\ntwo"],
  ["{Escape}{Enter}{Escape}{Escape}x", "onex|\n\ntwo"],
  ["{Shift>}{Enter}{/Shift}x", "one\nx|\n\ntwo"],
])("with the keyboard only: %s", async (keys, after) => {
  write("one|\n\ntwo");
  await userEvent.keyboard(keys);
  expect(shown()).toBe(after);
});

it("uses Backspace instead of Escape, which the overlay handles", async () => {
  document.body.classList.add("desktop-overlay-popover");
  write("one|\n\ntwo");
  await userEvent.keyboard("{Tab}{Enter}{Backspace}{Backspace}x");
  expect(shown()).toBe("onex|\n\ntwo");
});

it("has a button for every gap, and keeps the buttons of unchanged gaps", () => {
  write("one|\n\ntwo\n\nthree");
  const before = [...controls().buttons];
  expect(before).toHaveLength(4);
  editor.insertBreak();
  const after = controls().buttons;
  expect(after.filter((button) => before.includes(button))).toHaveLength(4);
  expect(after.map(({ dataset }) => dataset["insertion"])).toEqual(["0", "1", "2", "3", "4"]);
  expect(after.filter(({ classList }) => classList.contains("is-last"))).toEqual([after[4]]);
});

it("reacts to a click between two texts only if the mouse has rested there", async () => {
  write("one|\n\ntwo");
  const [, middle, last] = controls().buttons as HTMLButtonElement[];
  const press = (button: HTMLButtonElement) => {
    const options = { bubbles: true, cancelable: true, pointerType: "mouse", detail: 1 };
    button.dispatchEvent(new PointerEvent("pointerdown", options));
    const isTaken = button.dispatchEvent(new MouseEvent("mousedown", options));
    button.dispatchEvent(new MouseEvent("click", options));
    return isTaken && controls().active?.button === button;
  };
  middle!.dispatchEvent(new PointerEvent("pointerover", { bubbles: true, pointerType: "mouse" }));
  expect(press(middle!)).toBe(false);
  await vi.waitFor(() => expect(middle!.className).toBe("is-hover-ready"));
  expect([press(middle!), press(last!)]).toEqual([true, true]);
});

it("inserts a bookmark at its intended position, or not at all if the text below was deleted", async () => {
  const block: DocumentBookmarkBlock = { type: "bookmark", bookmarkId: 5, title: "Erker", url: "https://a.example" };
  let choose: ((chosen: DocumentBookmarkBlock) => void) | undefined;
  const chooseBookmark = (_anchor: HTMLElement, onChoose: typeof choose) => {
    choose = onChoose;
    return document.createElement("div");
  };
  const renderCard = (card: HTMLElement) => {
    card.innerHTML = `<a href="https://a.example" data-icon="open">Open</a>`;
  };
  const start = () => {
    write("one|\n\ntwo", { bookmarks: { ...bookmarks, chooseBookmark, renderCard } });
    controls().menu.onChoose?.(1, "bookmark");
  };
  const others = (change: "above" | "below") => {
    const { sections, title } = editor.value;
    const more = { id: "new", type: "paragraph", text: "zero" } as const;
    editor.receive({ title, sections: change === "above" ? [more, ...sections] : sections.slice(0, 1) });
  };
  start();
  others("above");
  choose!(block);
  expect(document.activeElement?.textContent).toBe("Open");
  await userEvent.keyboard("below");
  const texts = editor.value.sections.map((section) => ("text" in section ? section.text : section.type));
  expect(texts).toEqual(["zero", "one", "bookmark", "below", "two"]);
  start();
  others("below");
  choose!(block);
  expect(editor.value.sections).toHaveLength(1);
});
