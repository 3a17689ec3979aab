import { expect, it } from "vitest";
import { makeStackMap } from "../../../shared/bookmarks/placement.ts";
import type { StackRecord } from "../../../shared/bookmarks/stack-record.ts";
import {
  buildClipboardTree,
  type ClipboardBookmarkItem,
  looksLikeBookmarkHtml,
  toBookmarkHtml,
} from "./clipboard-form.ts";
import { parseBookmarkHtml } from "./parse-bookmark-html.ts";

function record(stack_id: number, parent_id: number, fields: Partial<StackRecord> = {}): StackRecord {
  const texts = { nickname: `Item ${stack_id}`, value: "", description: "", tags: "", notes: "" };
  return { stack_id, parent_id, order_id: stack_id, is_url: 0, ...texts, ...fields } as StackRecord;
}

function outline(items: readonly ClipboardBookmarkItem[]): unknown[] {
  return items.map(({ children, name, type }) => (type === "folder" ? [name, ...outline(children)] : name));
}

it("restores what it has written: each folder once, in order, with exactly the same texts", () => {
  const texts = { description: ` <b>&amp;"'\r\n\tz `, tags: `"to read", x`, notes: "One\n\n&#10;two" };
  const link = { is_url: 1, value: `https://a.example/?a=1&b='2'"<>`, nickname: ` <A> & "B" ` } as const;
  const records = [
    record(1, 0, texts),
    record(12, 1, { order_id: 3, ...link, ...texts }),
    record(11, 1, { order_id: 9, is_url: 1, value: "javascript:alert('a\nb')", nickname: "" }),
    record(13, 1, { order_id: 1 }),
    record(14, 13),
    record(2, 0),
  ];
  const tree = buildClipboardTree(makeStackMap(records), [records[4]!, records[5]!, records[0]!]);
  expect(outline(tree)).toEqual([
    ["Item 2"],
    ["Item 1", ["Item 13", ["Item 14"]], link.nickname, "javascript:alert('a\nb')"],
  ]);
  const html = toBookmarkHtml(tree);
  expect(looksLikeBookmarkHtml(html)).toBe(true);
  expect(html).not.toContain('tags=""');
  tree[1]!.children[1]!.name = link.nickname.trim();
  expect(parseBookmarkHtml(html)).toEqual(tree);
});

it("copies an open link to another user's collection as a link, and its rows only if they are selected", () => {
  const records = [
    record(1, 0),
    record(2, 1, { value: "https://a.example/w/x", webfeed_source: "x" }),
    record(3, 2, { webfeed: true }),
  ];
  const tree = makeStackMap(records);
  expect(buildClipboardTree(tree, [records[0]!])[0]!.children).toMatchObject([
    { type: "link", url: records[1]!.value },
  ]);
  expect(outline(buildClipboardTree(tree, records.slice(1)))).toEqual(["Item 2", ["Item 3"]]);
});

it("copies nothing that contains a text document, or a folder that contains itself", () => {
  const records = [record(1, 0), record(2, 1), record(3, 2, { is_url: 2 })];
  expect(() => buildClipboardTree(makeStackMap(records), [records[0]!])).toThrow(
    expect.objectContaining({ code: "document_export_unsupported" }),
  );
  const loop = [record(1, 2), record(2, 1)];
  expect(() => buildClipboardTree(makeStackMap(loop), [record(1, 0)])).toThrow("folder structure");
});

it("reads what other programs copy, without invalid addresses, and nothing if a folder has no name", () => {
  const markup = `<p>See <a href="https://a.example/"><i>A</i></a> or <a href="/b">b</a>, <a name="c">c</a></p>
    <a href="https://d.example/"></a><a href="place:sort=1">e</a>
    <DL><DT><H3>F</H3><DL><DT><A HREF="mailto:g@a.example" SHORTCUTURL="key">G</A><DD>Words</DL></DL>`;
  const items = parseBookmarkHtml(markup);
  expect(outline(items)).toEqual(["A", "https://d.example/", ["F", "G"]]);
  expect(items[2]!.children[0]).toMatchObject({ description: "Words", tags: "key" });
  expect(() => parseBookmarkHtml(`${markup}<H3> </H3>`)).toThrow("no name");
});

it("reads folders that Firefox has copied", () => {
  const link = (name: string) => `<A HREF="https://a.example/">${name}</A>\r\n`;
  const inner = `<DL><DT>Inner</DT>\r\n<DD>\r\n${link("B")}</DD>\r\n</DL>\r\n`;
  const items = [link("A"), "<HR>\r\n", inner, link("C")].map((item) => `<DD>\r\n${item}</DD>\r\n`);
  const markup = `<DL><DT>F &amp; G</DT>\r\n${items.join("")}</DL>\r\n\r\n${link("D")}`;
  expect(outline(parseBookmarkHtml(markup))).toEqual([["F & G", "A", ["Inner", "B"], "C"], "D"]);
});

it.each([
  ["https://a.example/", false],
  ["<a>href=1</a>", false],
  ["<abbr href='x'>", false],
  ['x <A\nclass="y" HREF = "z">', true],
  ["<DL>", true],
])("recognizes bookmarks in %j: %s", (text, expected) => {
  expect(looksLikeBookmarkHtml(text)).toBe(expected);
});
