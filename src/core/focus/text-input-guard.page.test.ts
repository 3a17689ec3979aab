import { afterEach, describe, expect, it } from "vitest";
import { cdp, userEvent } from "vitest/browser";
import { guardTextInput, type TextField, type TextInputGuard } from "./text-input-guard.ts";

let field: TextField;
let guard: TextInputGuard;
/** The values reported to the page */
let told: string[];

function open(tag: "input" | "textarea", value = "", limit = 10): void {
  field = document.body.appendChild(document.createElement(tag));
  field.value = value;
  guard = guardTextInput(field, (text) => text.length <= limit);
  told = [];
  field.addEventListener("input", () => told.push(field.value));
  field.focus();
  field.setSelectionRange(value.length, value.length);
}

/** The value, with the selection in brackets */
function shown(): string {
  const { selectionEnd, selectionStart, value } = field;
  return `${value.slice(0, selectionStart!)}[${value.slice(selectionStart!, selectionEnd!)}]${value.slice(selectionEnd!)}`;
}

async function paste(text: string): Promise<void> {
  const source = document.body.appendChild(document.createElement("textarea"));
  const { selectionEnd, selectionStart } = field;
  source.value = text;
  source.select();
  document.execCommand("copy");
  source.remove();
  field.focus();
  field.setSelectionRange(selectionStart, selectionEnd);
  await userEvent.keyboard("{ControlOrMeta>}v{/ControlOrMeta}");
}

async function undo(): Promise<void> {
  await userEvent.keyboard("{ControlOrMeta>}z{/ControlOrMeta}");
}

afterEach(() => field.remove());

it("accepts typing up to the limit and refuses the rest", async () => {
  open("input", "12345678");
  await userEvent.keyboard("90x");
  expect(shown()).toBe("1234567890[]");
  field.setSelectionRange(2, 4);
  await userEvent.keyboard("ab");
  expect(shown()).toBe("12ab[]567890");
  await userEvent.keyboard("c");
  expect(shown()).toBe("12ab[]567890");
  expect(told).toEqual(["123456789", "1234567890", "12a567890", "12ab567890"]);
});

describe("pasting", () => {
  it("keeps what fits, and can be undone", async () => {
    open("input", "12345678");
    field.setSelectionRange(2, 4);
    await paste("x".repeat(50));
    expect(shown()).toBe("12xxxx[]5678");
    expect(told).toEqual(["12xxxx5678"]);
    await undo();
    expect(field.value).toBe("12345678");
  });

  it.each<[string, "input" | "textarea", string, string, string]>([
    ["text that fits", "textarea", "12", "a\r\nb", "12a\nb[]"],
    ["several lines in a single-line field", "input", "12345678", "a\r\nb\rc", "12345678ab[]"],
    ["several lines in a text area", "textarea", "12345678", "a\r\nbc", "12345678a\n[]"],
    ["text up to a character of two units at the limit", "input", "12345678", "a😀b", "12345678a[]"],
    ["nothing in a full field", "input", "1234567890", "a", "1234567890[]"],
  ])("accepts %s", async (_case, tag, value, text, result) => {
    open(tag, value);
    await paste(text);
    expect(shown()).toBe(result);
    expect(told).toHaveLength(field.value === value ? 0 : 1);
  });

  it("accepts a text as long as a book", async () => {
    open("textarea", "", 49_119);
    const text = "a <b>line</b> &amp; more\n\n".repeat(4000);
    await paste(text);
    expect(field.value === text.slice(0, 49_119)).toBe(true);
    expect(told).toHaveLength(1);
    await undo();
    expect(field.value).toBe("");
  });
});

it("shortens dropped text too", async () => {
  open("input", "12345678");
  const source = document.body.appendChild(document.createElement("p"));
  source.textContent = "Drag me";
  source.draggable = true;
  source.ondragstart = (event) => event.dataTransfer?.setData("text/plain", "abcdef");
  await userEvent.dragAndDrop(source, field);
  source.remove();
  expect(field.value).toHaveLength(10);
  expect(field.value.replace("ab", "")).toBe("12345678");
  expect(told).toEqual([field.value]);
});

it("refuses a line break in a full text area without losing the undo history", async () => {
  open("textarea", "12345678");
  await userEvent.keyboard("90{Enter}");
  expect([shown(), told.length]).toEqual(["1234567890[]", 2]);
  await undo();
  expect(field.value).not.toBe("1234567890");
});

describe("input method", () => {
  const compose = (text: string) =>
    cdp().send("Input.imeSetComposition", { text, selectionStart: text.length, selectionEnd: text.length });

  it("composes without interference, and reports the result to the page once", async () => {
    open("input", "123");
    await compose("に");
    await compose("にほんごがながい");
    expect([guard.composing, field.value.length, told]).toEqual([true, 11, []]);
    await compose("日本");
    await cdp().send("Input.insertText", { text: "日本語" });
    expect([guard.composing, shown(), told]).toEqual([false, "123日本語[]", ["123日本語"]]);
  });

  it("restores the old value if the result doesn't fit, without telling the page", async () => {
    open("input", "12345678");
    field.setSelectionRange(1, 3);
    await compose("にほんご");
    await cdp().send("Input.insertText", { text: "にほんごの" });
    expect([guard.composing, shown(), told]).toEqual([false, "1[23]45678", []]);
  });
});

it("allows shortening a value that was too long from the start", async () => {
  open("input", "123456789012345");
  await userEvent.keyboard("x{Backspace}{Backspace}");
  expect(shown()).toBe("1234567890123[]");
});

it("reverts changes from other sources, unless the owner has called `sync`", () => {
  open("input", "12345678");
  field.value = "123456789012345";
  field.dispatchEvent(new InputEvent("input", { bubbles: true }));
  expect([field.value, told]).toEqual(["12345678", []]);
  field.value = "123456789012345";
  field.dispatchEvent(new InputEvent("input", { bubbles: true, inputType: "insertFromPaste" }));
  expect([field.value, told]).toEqual(["1234567890", ["1234567890"]]);
  field.value = "new";
  guard.sync();
  field.dispatchEvent(new InputEvent("input", { bubbles: true }));
  expect([field.value, told.length]).toEqual(["new", 1]);
  expect(guardTextInput(field, () => false)).toBe(guard);
});
