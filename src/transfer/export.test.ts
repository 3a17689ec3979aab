import { expect, it } from "vitest";
import type { StackMap, StackRecord } from "../../shared/bookmarks/index.ts";
import { writeBookmarkFile } from "./bookmark-file/index.ts";
import { writeBookmarkTable } from "./bookmark-table.ts";
import { CsvBookmarkImporter } from "./csv/index.ts";

const none = { description: "", tags: "", notes: "", title: "", keywords: "", wordcloud: "", icon: "" };

function treeOf(...items: (Pick<StackRecord, "parent_id" | "is_url" | "nickname"> & Partial<StackRecord>)[]): StackMap {
  const tree: Record<number, Record<number, [StackRecord]>> = {};
  for (const [index, item] of items.entries()) {
    const record = { ...none, value: "", stack_id: index + 1, order_id: index + 1, ...item };
    tree[item.parent_id] = { ...tree[item.parent_id], [record.stack_id]: [record] };
  }
  return tree;
}

const tree = treeOf(
  { parent_id: 0, is_url: 0, nickname: "Work <& play>", description: "Both" },
  {
    ...{ parent_id: 1, is_url: 1, nickname: 'Say "hi"', value: "https://a.example/?a=1&b='2'" },
    ...{
      description: "One\n<DT>two",
      tags: '"to read", news',
      notes: "First\r\nsecond",
      created: "2026-02-28 10:20:30",
    },
  },
  { parent_id: 1, is_url: 0, nickname: "Empty" },
  { parent_id: 0, is_url: 1, nickname: "", value: "https://b.example/" },
  { parent_id: 0, is_url: 2, nickname: "Document" },
  { parent_id: 0, is_url: 1, nickname: "Somebody else's", value: "https://c.example/", webfeed: 1 },
  { parent_id: 0, is_url: 0, nickname: "Open collection", value: "https://e.example/w/x", webfeed_source: "x" },
  { parent_id: 8, is_url: 1, nickname: "Somebody else's", value: "https://c.example/", webfeed: 1 },
  { parent_id: -1, is_url: 1, nickname: "=1+1", value: "https://d.example/" },
);

it("exports every folder and link on a line of the bookmark file, whatever their texts contain", () => {
  const lines = writeBookmarkFile(tree, "Bar").split("\n");
  const start = lines.indexOf("<DL><p>");
  expect(lines[0]).toBe("<!DOCTYPE NETSCAPE-Bookmark-file-1>");
  expect(lines.slice(start).map((line) => line.trim())).toEqual([
    "<DL><p>",
    '<DT><H3 PERSONAL_TOOLBAR_FOLDER="true">Bar</H3>',
    "<DL><p>",
    '<DT><A HREF="https://d.example/">=1+1</A>',
    "</DL><p>",
    '<DT><H3 data-dovenix-description="Both">Work &lt;&amp; play&gt;</H3>',
    "<DD>Both",
    "<DL><p>",
    '<DT><A HREF="https://a.example/?a=1&amp;b=&#39;2&#39;" ADD_DATE="1772274030" TAGS="to read,news"' +
      ' data-dovenix-description="One&#10;&lt;DT&gt;two" data-dovenix-tags="&quot;to read&quot;, news"' +
      ' data-dovenix-notes="First&#13;&#10;second">Say &quot;hi&quot;</A>',
    "<DD>One&#10;&lt;DT&gt;two",
    "<DT><H3>Empty</H3>",
    "<DL><p>",
    "</DL><p>",
    "</DL><p>",
    '<DT><A HREF="https://b.example/">https://b.example/</A>',
    '<DT><A HREF="https://e.example/w/x">Open collection</A>',
    "</DL><p>",
    "",
  ]);
});

it("exports a table with a line for each item, the links of a folder together, and without formulas", () => {
  expect(writeBookmarkTable(tree, "Bar", ",").split("\r\n")).toEqual([
    "\uFEFFtitle,url,folder,tags,description,notes,created",
    "https://b.example/,https://b.example/,,,,,",
    "Open collection,https://e.example/w/x,,,,,",
    "Work <& play>,,Work <& play>,,Both,,",
    `"Say ""hi""",https://a.example/?a=1&b='2',Work <& play>,"""to read"", news",One <DT>two,First second,2026-02-28 10:20:30`,
    "Empty,,Work <& play> / Empty,,,,",
    '"\t=1+1",https://d.example/,Bar,,,,',
    "",
  ]);
});

it("exports a table from which folders are restored to their position, whatever their names, and code with its line breaks", () => {
  const code = "javascript:// One\nalert(2)";
  const nested = treeOf(
    { parent_id: 0, is_url: 0, nickname: "A / B; 1, 2 " },
    { parent_id: 1, is_url: 0, nickname: "=C\n" },
    { parent_id: 2, is_url: 0, nickname: "/ D" },
    { parent_id: 3, is_url: 1, nickname: "E", value: code },
  );
  for (const separator of [",", ";"]) {
    const table = writeBookmarkTable(nested, "", separator);
    expect(table).toMatch(`\uFEFFtitle${separator}url`);
    expect(new CsvBookmarkImporter().parse(table).items).toMatchObject([
      { name: "A / B; 1, 2", level: 1 },
      { name: "=C", level: 2 },
      { name: "/ D", level: 3 },
      { name: "E", level: 4, link: code },
    ]);
  }
});
