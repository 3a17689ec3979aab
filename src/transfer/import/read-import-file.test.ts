import { strToU8, zipSync } from "fflate";
import { expect, it } from "vitest";
import { maxEncryptedFieldBytes } from "../../../shared/bookmarks/index.ts";
import { fitItems } from "./fit-items.ts";
import { readImportFile } from "./read-import-file.ts";

const turn = () => undefined;
const names = async (file: Uint8Array) =>
  (await readImportFile(file, "Untitled", turn)).items.map(({ level, name }) => `${level} ${name}`);
const latin = (text: string) => Uint8Array.from(text, (character) => character.charCodeAt(0));
const named = (charset: string) => latin(`<META CONTENT="text/html; charset=${charset}"><DL><A HREF="a:">`);
const join = (...parts: Uint8Array[]) => Uint8Array.from(parts.flatMap((part) => [...part]));

it.each([
  [
    "a bookmark file",
    strToU8('\uFEFF <!-- --><DL><p><DT><H3></H3><DL><p><DT><A HREF="a:">Käse</A>'),
    ["1 Untitled", "2 Käse"],
  ],
  ["a bookmark file without a list", strToU8('<!DOCTYPE NETSCAPE-Bookmark-file-1>\n<DT><A HREF="a:">A</A>'), ["1 A"]],
  ["an old bookmark file", latin('<DL><DT><A HREF="a:">Käse</A><A HREF="place:x">no</A>'), ["1 Käse"]],
  [
    "a bookmark file that ends in the middle of a character",
    join(strToU8('<DL><A HREF="a:">Käse Übun'), latin("\xc3</A>")),
    ["1 Käse Übun\uFFFD"],
  ],
  ["a bookmark file that names its encoding", join(named("windows-1251"), latin("\xd0\xf3\xf1</A>")), ["1 Рус"]],
  ["a bookmark file that names a wrong encoding", join(named("UTF-8"), latin("Käse</A>")), ["1 Käse"]],
  ["a bookmark file with a byte order mark", latin("\xfe\xff\0<\0D\0L\0>\0<\0H\x003\0>\x20\xac"), ["1 €"]],
  ["a reading list", strToU8('<h1>Unread</h1><ul><li><a href="a:" tags="">A</a></li></ul>'), ["1 A"]],
  ["a table", strToU8("title,url\nA,https://a.example/"), ["1 A"]],
  ["an archive", zipSync({ "1.csv": strToU8("url\na.org"), "2.csv": strToU8("url\nb.org") }), ["1 a.org", "1 b.org"]],
  ["a web page", strToU8('<html>\n<ul><li><a href="https://a.example/">A</a>\nhttps://b.example/</html>'), []],
  [
    "a web page with definition lists",
    strToU8('<nav><a href="https://a.org">A</a></nav><dl><dt>B<dd>See <a href="https://b.org">B</a></dl>'),
    [],
  ],
  ["a picture", Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 13, 10, 26, 10, 0, 0), []],
])("recognizes %s by its content", async (_, file, expected) => {
  expect(await names(file)).toEqual(expected);
});

it("shortens texts that would never fit, and skips invalid addresses, and titles that are addresses", async () => {
  const long = "ä".repeat(maxEncryptedFieldBytes);
  const link = { type: "link", level: 1, link: "a:" } as const;
  const items = [
    { ...link, name: "Whole", notes: "a".repeat(maxEncryptedFieldBytes) },
    { ...link, name: "Long", notes: long, tags: `x "${long}"` },
    { ...link, name: "Too long", link: `a:${long}` },
    { ...link, name: "Half \ud83e" },
    { ...link, name: "a:" },
  ];
  const { items: fitting, leftOut, shortened } = await fitItems({ items, leftOut: [] }, turn);
  expect(fitting.map(({ name }) => name)).toEqual(["Whole", "Long", "Half \uFFFD", ""]);
  expect(new TextEncoder().encode(fitting[1]!.notes).length).toBe(maxEncryptedFieldBytes - 1);
  expect(fitting[1]!.tags).toBe("x");
  expect([leftOut, shortened]).toEqual([[{ name: "Too long", reason: "long-address" }], ["Long"]]);
});
