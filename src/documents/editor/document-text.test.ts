import { expect, test } from "vitest";
import { documentBlocksToText, textToDocumentBlocks, type WritableBlock } from "./document-text.ts";

const REFERENCE = "a-_1".repeat(12);
const read = (text: string) => textToDocumentBlocks(text, true);
const paragraph = (text: string) => ({ type: "paragraph", text }) as const;

test("text is readable, and can be parsed without changes", () => {
  const blocks: WritableBlock[] = [
    { type: "heading", text: "Heading" },
    { type: "subheading", text: "Sub" },
    paragraph("one\ntwo"),
    { type: "quote", text: "said\n\ntwice" },
    { type: "list", style: "bullet", items: [{ text: "a\nb", checked: false }] },
    { type: "list", style: "numbered", items: ["a", "b"].map((text) => ({ text, checked: false })) },
    { type: "list", style: "checklist", items: [true, false].map((checked) => ({ text: "a", checked })) },
  ];
  const text = documentBlocksToText([{ type: "title", text: "Title" }, ...blocks]);
  expect(text).toBe(
    "# Title\n\n## Heading\n\n### Sub\n\none\ntwo\n\n> said\n> \n> twice\n\n- a\n    b\n\n1. a\n2. b\n\n- [x] a\n- [ ] a",
  );
  expect(read(text)).toEqual([{ type: "heading", text: "Title" }, ...blocks]);
});

test.each([
  ["a [b]", "https://a.example/x y", "[a \\[b\\]](<https://a.example/x y>)"],
  ["", "https://a.example/?a&lt;=1", "[https://a.example/?a\\&lt;=1](https://a.example/?a&amp;lt;=1)"],
  ["one\ntwo", "x:\n>", "[one two](<x:%0A\\>>)"],
])("the card %j is a link, and becomes a card again if its reference is known", (title, url, link) => {
  const card = { type: "bookmark", title, url, reference: REFERENCE } as const;
  expect(documentBlocksToText([card])).toBe(link);
  const text = documentBlocksToText([card], { references: true });
  expect(read(text)).toEqual([
    {
      type: "clipboard-bookmark",
      reference: REFERENCE,
      title: (title || url).replace("\n", " "),
      url: url.replace("\n", "%0A"),
      text: link,
    },
  ]);
  const [line] = text.split("\n");
  expect(read(line!)).toEqual([paragraph(line!)]);
});

test("a card's mark at the end of a line turns it into a card", () => {
  const marked = (text: string) => read(`${text}<!--dovenix-bookmark:v1:${REFERENCE}-->`)[0];
  expect(marked("abc ")).toEqual({
    type: "clipboard-bookmark",
    reference: REFERENCE,
    title: "",
    url: "abc",
    text: "abc",
  });
  expect(marked("a\tb")).toMatchObject({ title: "a", url: "b" });
});

test.each([
  ["", [paragraph("")]],
  ["---", [paragraph("---")]],
  ["#### a", [paragraph("#### a")]],
  ["## a ##\r\nb", [{ type: "heading", text: "a" }, paragraph("b")]],
  ["a\n```\n# b\n\n- c", [paragraph("a"), paragraph("```\n# b\n\n- c")]],
  ["~~~\na\n~~~~\nb", [paragraph("~~~\na\n~~~~"), paragraph("b")]],
  [
    "1) a\n* [X] b",
    [
      { type: "list", style: "numbered", items: [{ text: "a", checked: false }] },
      { type: "list", style: "checklist", items: [{ text: "b", checked: true }] },
    ],
  ],
])("the text %j is parsed as blocks", (text, blocks) => {
  expect(read(text)).toEqual(blocks);
});

test("long malicious lines are parsed quickly", () => {
  for (const part of ["```\n```\n", "# ", "#", " ", "[", "\\", "- ", "[a](", "&"]) {
    expect(read(`# ${part.repeat(100_000)}x`)[0]!.type).toBe("heading");
  }
});
