import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import "./form.css";
import { TagSuggestionMenu } from "./tag-suggestion-menu.ts";
import type { TagSuggestionAnswer } from "./types.ts";

const ANSWER: TagSuggestionAnswer = {
  savedTags: ["leipzig", "to read", "❤️", "one"].map((tag) => ({ tag, label: tag === "❤️" ? "heart" : tag, count: 2 })),
  suggestedTags: [{ tag: "lease", label: "Lease", source: "Title" }],
};

let input: HTMLTextAreaElement;
const request = vi.fn(async (): Promise<TagSuggestionAnswer | null> => ANSWER);

const options = () => [...document.querySelectorAll<HTMLElement>("[data-tag-suggestion]")];
const names = () => options().map((option) => option.dataset["tagSuggestion"]);
const status = () => document.querySelector("[role=status]")?.textContent ?? "";
const active = () => document.querySelector<HTMLElement>("[aria-selected=true]")?.dataset["tagSuggestion"];

async function open(value = "one"): Promise<void> {
  document.body.innerHTML = `<div class="linkDetails"><p>Above</p><div><textarea></textarea></div></div><button>b</button>`;
  input = document.querySelector("textarea")!;
  input.value = value;
  new TagSuggestionMenu({ input, field: input.parentElement!, request });
  input.focus();
  input.setSelectionRange(value.length, value.length);
  await vi.waitFor(() => expect(status()).not.toContain("Loading"));
}

beforeEach(() => void request.mockReset().mockImplementation(async () => ANSWER));
afterEach(() => document.body.replaceChildren());

it("shows all tags that aren't used yet, then those that match the typed text", async () => {
  await open();
  expect(names()).toEqual(["leipzig", "to read", "❤️", "lease"]);
  await userEvent.keyboard(" le");
  expect(names()).toEqual(["leipzig", "lease"]);
  await userEvent.keyboard("{ArrowDown}{ArrowDown}{ArrowDown}");
  expect([active(), input.getAttribute("aria-activedescendant")]).toEqual(["lease", options()[1]!.id]);
  await userEvent.keyboard("{ArrowUp}{Enter}");
  expect([input.value, active()]).toEqual(["one leipzig", undefined]);
  // The next one is added at the end, although the caret is inside a tag.
  await userEvent.dblClick(options()[0]!);
  expect([input.value, document.activeElement]).toEqual(['one leipzig "to read"', input]);
  await userEvent.keyboard("{Backspace}{Backspace}{Backspace}zzz");
  expect(status()).toBe("No other tags");
  // Screen readers announce this once, not with every letter.
  const said = document.querySelector("[role=status]")!;
  await userEvent.keyboard("z");
  expect(said.isConnected).toBe(true);
  // The message covers the next field, which can still be clicked.
  const { x, y } = said.getBoundingClientRect();
  expect(document.elementFromPoint(x + 2, y + 2)?.closest(".tagSuggestions")).toBeFalsy();
});

it("closes with Escape or with the field, and opens with the previous results", async () => {
  await open();
  await userEvent.keyboard("{Escape}");
  expect([names(), input.ariaExpanded]).toEqual([[], "false"]);
  // Without a list, the field handles the keys.
  await userEvent.keyboard("{ArrowDown}{Enter}");
  expect(input.value).toBe("one\n");
  document.querySelector("button")!.focus();
  request.mockReturnValue(new Promise(() => {}));
  input.focus();
  expect(names()).toHaveLength(4);
  document.querySelector("button")!.focus();
  await vi.waitFor(() => expect(names()).toEqual([]));
});

it("stays at its field when an element above is removed", async () => {
  await open();
  const distance = () =>
    document.querySelector(".tagSuggestions")!.getBoundingClientRect().top - input.getBoundingClientRect().bottom;
  const before = distance();
  document.querySelector("p")!.remove();
  expect(distance()).not.toBeCloseTo(before);
  await vi.waitFor(() => expect(distance()).toBeCloseTo(before));
});

it("lets Tab move to the next field, however long the list is", async () => {
  const savedTags = Array.from({ length: 99 }, (_, index) => ({ tag: `tag${index}`, label: `tag${index}`, count: 1 }));
  request.mockResolvedValue({ savedTags });
  await open();
  await vi.waitFor(() => expect(names()).toHaveLength(99));
  await userEvent.keyboard("{Tab}");
  expect(document.activeElement).toBe(document.querySelector("button"));
});

it("says when there are no suggestions, and ignores outdated answers", async () => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  request.mockRejectedValueOnce(new Error("not ready"));
  await open("");
  expect(status()).toContain("can’t be suggested");
  expect(warn).toHaveBeenCalledOnce();

  let answerFirst = (_answer: TagSuggestionAnswer) => {};
  request.mockReturnValueOnce(new Promise((resolve) => (answerFirst = resolve)));
  input.dispatchEvent(new FocusEvent("focus"));
  input.dispatchEvent(new FocusEvent("focus"));
  await vi.waitFor(() => expect(names()).toHaveLength(5));
  answerFirst({ savedTags: [] });
  await Promise.resolve();
  expect(names()).toHaveLength(5);
});
