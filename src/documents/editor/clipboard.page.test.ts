import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import type { DocumentValue } from "../model/index.ts";
import { bookmarks, editor, open, shown } from "./editor-fixture.ts";
import { htmlToDocumentBlocks } from "./html-blocks.ts";

const CARD = "[Erker](https://a.example)";

function paste(html: string, text = ""): void {
  const clipboardData = new DataTransfer();
  if (html) clipboardData.setData("text/html", html);
  if (text) clipboardData.setData("text/plain", text);
  const event = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true });
  editor.element.firstElementChild!.dispatchEvent(event);
}

test("pasting a web page inserts its text without running or loading anything", async () => {
  open("one| two");
  const requests = performance.getEntriesByType("resource").length;
  Object.assign(window, { ran: false });
  paste(`<html><head><title>No</title><style>p {}</style></head><body><script>ran = true</script>
    <h1>Big <b>news</b></h1><h4>Small</h4><p>One<br>two <img src="/nowhere.png" alt="picture" onerror="ran = true"></p>
    <ul><li>a</li><li><p>b</p><p>c</p></li></ul><ol><li>d</li></ol><ul><li><input type=checkbox checked>e</li></ul>
    <table><tr><td>f</td><td>g</td></tr></table><blockquote>h</blockquote><pre>i
  j</pre><svg><text>No</text></svg>loose <i>text</i></body></html>`);
  expect(shown()).toBe(
    "one\n\n## Big news\n\n### Small\n\nOne\ntwo picture\n\n- a\n- b\n    c\n\n1. d\n\n- [x] e\n\nf\n\ng\n\n> h\n\ni\n  j\n\n" +
      "loose text|\n\n two",
  );
  await new Promise((done) => setTimeout(done, 50));
  expect(performance.getEntriesByType("resource").length).toBe(requests);
  expect(window).toHaveProperty("ran", false);
  editor.undo();
  expect(shown()).toBe("one| two");
});

test.each([
  ["a<br><br><br><br>b", [{ type: "paragraph", text: "a\n\nb" }]],
  ["<p>a</p><p></p><p> </p><p>b</p>", ["a", "", "b"].map((text) => ({ type: "paragraph", text }))],
  ["a<span class=Apple-converted-space>&nbsp;</span><b>b</b>", [{ type: "paragraph", text: "a b" }]],
  ["<dl><dt>a</dt><dd>b</dd></dl>", ["a", "b"].map((text) => ({ type: "paragraph", text }))],
  [
    ["·", "o", "2."]
      .map(
        (sign) => `<p style='mso-list:l0'><![if !supportLists]><i style='mso-list:Ignore'>${sign} </i><![endif]>a</p>`,
      )
      .join("\n"),
    [
      { type: "list", style: "bullet", items: ["a", "a"].map((text) => ({ text, checked: false })) },
      { type: "list", style: "numbered", items: [{ text: "a", checked: false }] },
    ],
  ],
  [
    "<div style='white-space: pre-wrap'>\n<p>a\n<b>b</b>\n<b>c</b></p>\n<p>d</p></div>",
    ["a\nb\nc", "d"].map((text) => ({ type: "paragraph", text })),
  ],
  ["<div style='white-space: pre'><div>a</div><br><div>  b</div></div>", [{ type: "paragraph", text: "a\n\n  b" }]],
  [
    "<ul><li role=checkbox aria-checked=true><img alt=checked aria-roledescription=checkbox><p>a</p></li></ul>",
    [{ type: "list", style: "checklist", items: [{ text: "a", checked: true }] }],
  ],
  ["<ul><div>a</div></ul>b", ["a", "b"].map((text) => ({ type: "paragraph", text }))],
  [
    "<ul><li>a</li><ul><li>b</li></ul><li>c</li></ul>",
    [{ type: "list", style: "bullet", items: ["a", "b", "c"].map((text) => ({ text, checked: false })) }],
  ],
])("the HTML %j is parsed as blocks", (html, blocks) => {
  expect(htmlToDocumentBlocks(html, document)).toEqual(blocks);
});

test("HTML that is too long or too deeply nested is refused and changes nothing", () => {
  expect(() => htmlToDocumentBlocks("a".repeat(4_194_305), document)).toThrow(
    "Clipboard HTML exceeds the experimental 4 MiB limit.",
  );
  expect(() => htmlToDocumentBlocks("<b>".repeat(102), document)).toThrow();
});

test.each([
  ["one| two", "", "x", "onex| two"],
  ["## one| two", "<p>x</p>", "", "## onex| two"],
  ["# one|\n\ntwo", "<p>x</p><p>y</p>", "", "# one\n\nx\n\ny|\n\ntwo"],
  ["- [x] a|b\n- [ ] c", "", "- x", "- [x] a\n\n- x|\n\n- [x] b\n- [ ] c"],
  ["1. a|b\n2. c", "", "1. x\n2. y", "1. a\n2. x\n3. y|\n4. b\n5. c"],
])("pasting into %j: %j%j", (before, html, text, after) => {
  open(before);
  paste(html, text);
  expect(shown()).toBe(after);
});

test.each([
  ["cards and lists", `|one\n\n${CARD}\n\n- [x] a\n- [ ] b|\n\nend`, `\n\nend\n\none\n\n${CARD}\n\n- [x] a\n- [ ] b|`],
  ["a card", `one\n\n|${CARD}|\n\nend`, `one\n\nend\n\n${CARD}|`],
  ["the title and part of a heading", "# |One\n\n## two|three\n\nend", "# three\n\nend\n\n## One\n\n## two|"],
  ["a field", "|one|\n\nend", "\n\nend\n\none|"],
])("pasting what was cut restores it completely: %s", async (_, before, after) => {
  open(before);
  await userEvent.keyboard("{Control>}x{/Control}{Control>}{End}{/Control}{Enter}{Control>}v{/Control}");
  await expect.poll(() => editor.history.length).toBe(3);
  expect(shown()).toBe(after);
});

test("a word cut from a heading is pasted into a line with its space", async () => {
  open("## |one |two\n\nthree");
  await userEvent.keyboard("{Control>}c{/Control}{ArrowDown}{Home}{Control>}v{/Control}");
  expect(shown()).toBe("## one two\n\none |three");
});

test("a card without a reference isn't cut, and other documents get a link", async () => {
  const withoutKey = {
    ...bookmarks,
    clipboardBlock: () => ({ type: "bookmark", title: "Erker", url: "https://a.example" }) as const,
  };
  open(`one\n\n|${CARD}|\n\nend`, { bookmarks: withoutKey });
  await userEvent.keyboard("{Control>}x{/Control}{Control>}{End}{/Control}{Enter}{Control>}v{/Control}");
  await expect.poll(() => editor.history.length).toBe(2);
  expect(editor.value.sections.map((section) => ("text" in section ? section.text : section.type))).toEqual([
    ...["one", "bookmark", "end"],
    CARD,
  ]);
});

test("pasting waits for its cards, and is canceled if the user types meanwhile", async () => {
  const answer = Promise.withResolvers<null>();
  open(`|${CARD}|\n\none`, { bookmarks: { ...bookmarks, resolveClipboardReference: () => answer.promise } });
  await userEvent.keyboard("{Control>}c{/Control}{Control>}{End}{/Control}{Control>}v{/Control}x");
  answer.resolve(null);
  await answer.promise;
  await new Promise((done) => setTimeout(done));
  expect(shown()).toBe(`${CARD}\n\nonex|`);
});

test("only the part of a pasted text that the owner accepts is inserted", () => {
  const textLength = ({ sections }: DocumentValue) =>
    sections.reduce((sum, section) => sum + ("text" in section ? section.text.length : 0), 0);
  open("|", { acceptsValue: (value) => textLength(value) <= 13 });
  paste("", "0123456789\n\n0123456789");
  expect(shown()).toBe("0123456789\n\n012|");
});
