import { expect, it } from "vitest";
import { type BookmarkFileEntry, parseBookmarkFile, readBookmarkFile } from "./index.ts";

/** One line per entry, indented by its depth */
function outline(entries: readonly BookmarkFileEntry[], indent = ""): string[] {
  return entries.flatMap(({ address, children, name }) => [
    `${indent}${name}${address && ` ${address}`}`,
    ...outline(children, `${indent}  `),
  ]);
}

it.each([
  [
    "a browser's",
    `<!DOCTYPE NETSCAPE-Bookmark-file-1><TITLE>Bookmarks <A HREF="x:y">no</A></TITLE><H1>Bookmarks</H1>
<DL><p>
    <DT><H3 ADD_DATE="1" PERSONAL_TOOLBAR_FOLDER="true">Bar &amp; more</H3>
    <DL><p>
        <DT><A HREF="https://a.example/?a=1&amp;b=2" ICON="data:image/png;base64,AA==">A</A>
        <DT><H3></H3>
        <DL><p>
            <DT><A HREF="https://b.example/">B</A>
        </DL><p>
        <HR>
        <DT><A HREF="https://c.example/">C</A>
    </DL><p>
    <DT><A HREF="https://d.example/">D</A>
</DL><p>`,
    ["Bar & more", "  A https://a.example/?a=1&b=2", "  ", "    B https://b.example/", "  C https://c.example/"],
    ["D https://d.example/"],
  ],
  [
    "another browser's",
    `<!DOCTYPE NETSCAPE-Bookmark-file-1>
	<HTML>
	<Title>Bookmarks</Title>
	<H1>Bookmarks</H1>
	<DT><H3 FOLDED>Favourites</H3>
	<DL><p>
		<DT><A HREF="https://a.example/">A</A>
	</DL><p>
	<DT><H3 FOLDED id="com.example.ReadingList">Reading List</H3>
	<DL><p>
	</DL><p>
</HTML>`,
    ["Favourites", "  A https://a.example/"],
    ["Reading List"],
  ],
  [
    "a bookmark manager's",
    `<!DOCTYPE NETSCAPE-Bookmark-file-1><DL><p><DT><A HREF="https://a.example/" PRIVATE="1" TOREAD="0" TAGS="x,y">A</A>
<DD>About
<DT><A HREF="https://b.example/" DATA-COVER="https://b.example/b.png" DATA-IMPORTANT="true">B</A></DL><p>`,
    ["A https://a.example/"],
    ["B https://b.example/"],
  ],
  [
    "uppercase, unquoted and nested",
    `<DL><P><DL><P><DT><H3>Work</H3></DT><DL><P><DT><A HREF=https://a.example/>A
      line</A><DT><A HREF='https://b.example/'><B>B</B></A></DL></DL><DT><A HREF="https://c.example/">C</DL>`,
    ["Work", "  A line https://a.example/", "  B https://b.example/"],
    ["C https://c.example/"],
  ],
  [
    "a program's unescaped",
    `<DL><p><DT><A HREF="https://a.example/">The <script> tag</A><DD>And <title>, <iframe>, <!--
<DT><H3><!-- tag</H3>
<DT><A HREF="https://b.example/">B</A></DL>`,
    ["The <script> tag https://a.example/", "<!-- tag"],
    ["B https://b.example/"],
  ],
  [
    "a web page's",
    `<p>See <a href="https://a.example/">A</a>, <script>"<a href='x:'>no</a>"</script><object><a href="y:">no</a></object>`,
    ["A https://a.example/"],
    [],
  ],
])("reads the folders and links of %s markup, in order", (_, markup, first, second) => {
  expect(outline(parseBookmarkFile(markup))).toEqual([...first, ...second]);
});

it("keeps all texts of an entry, and prefers our own attributes", () => {
  const markup = `<DL><p>
    <DT><H3 TAGS="machine learning,to read,,News,news">Folder</H3>
    <DD>About a &lt;folder&gt;
and its <i>second</i> line
    <DL><p>
      <DT><A HREF="a:" SHORTCUTURL="my key, other" data-dovenix-notes="One\n&#10;two">A</A><DD>Words
      <DT><A HREF="b:" TAGS="x,y" data-dovenix-tags="&quot;to read&quot;, x" data-dovenix-description="Own&#13;">&#10; B</A>
      <DD>Other
    </DL><p></DL><p>`;
  const [folder] = parseBookmarkFile(markup);
  expect(folder).toMatchObject({
    description: "About a <folder>\nand its second line",
    tags: '"machine learning" "to read" News',
  });
  expect(folder!.children).toMatchObject([
    { notes: "One\n\ntwo", tags: "my-key other", description: "Words" },
    { name: "\n B", notes: "", tags: '"to read", x', description: "Own\r" },
  ]);
});

it("reads a file split at any position, and lists of any length", async () => {
  const link = '<DT><A HREF="https://a.example/?x=1&amp;y" data-dovenix-notes="&#10;ab">A &amp; &#228;</A>\n';
  const file = `<DL><p>${link.repeat(40)}</DL>`;
  const parts = file.match(/[\s\S]{1,7}/g)!;
  expect(await readBookmarkFile(parts, () => undefined)).toEqual(parseBookmarkFile(file));
  expect(await readBookmarkFile([link], () => undefined)).toEqual([]);

  let entry = parseBookmarkFile('<DT><H3>x</H3><DL><A HREF="a:">a</A>'.repeat(50_000))[0];
  let depth = 0;
  for (; entry; entry = entry.children.at(-1)) depth++;
  expect(depth).toBe(1000);
});
