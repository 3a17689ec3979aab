import { strToU8, zipSync } from "fflate";
import { expect, it } from "vitest";
import { CsvBookmarkImporter, readArchive } from "./index.ts";

const read = (text: string) => new CsvBookmarkImporter().parse(text);
const link = (name: string, address: string, level = 1, more = {}) =>
  expect.objectContaining({ type: "link", name, link: address, level, ...more });
const folder = (name: string) => ({ type: "folder", name, level: 1 });

it("reads a table of a spreadsheet: semicolons, multi-line notes, folders sorted by date", () => {
  const { items, leftOut } = read(
    `\uFEFFfolder;title;url;notes;tags
Work;"One; two";https://a.example/x;"First
""second""

third";"to read, news"
Home;Home;example.org:8080/page;;
Work;https://no-title.example;https://b.example/;;"[""x y"",""z""]"
;Top;www.example.com;;
;Script;javascript:void(0);;
;Two at;https://a@b@c.example/;;
;Broken;no address;;
;Missing;;;
`,
  );
  expect(items).toEqual([
    folder("Work"),
    link("One; two", "https://a.example/x", 2, { notes: 'First\n"second"\n\nthird', tags: '"to read" news' }),
    link("https://no-title.example", "https://b.example/", 2, { tags: '"x y" z' }),
    folder("Home"),
    link("Home", "https://example.org:8080/page", 2),
    link("Top", "https://www.example.com"),
    link("Script", "javascript:void(0)"),
    link("Two at", "https://a@b@c.example/"),
  ]);
  expect(leftOut).toEqual([
    { name: "Broken", reason: "unreadable-address" },
    { name: "Missing", reason: "no-address" },
  ]);
});

it.each([
  [
    "by their names",
    "title,url,time_added,tags,status\nhttps://a.example/,https://a.example/,1,a|b c,unread\nB,https://b.example/,2,,unread",
    [link("https://a.example/", "https://a.example/", 1, { tags: 'a "b c"' }), link("B", "https://b.example/")],
  ],
  [
    "by their values",
    "Art\tSeite\tAdresse\tSeit\nx\tA page\thttps://a.example/\t2024-01-31\nx\tAnother\tb.org\t2024-02-01",
    [link("A page", "https://a.example/"), link("Another", "https://b.org")],
  ],
  [
    "by their names and values",
    "Container,Page,Link,On\nWork,A page,https://a.example/,on\nWork,Another,b.org,off",
    [folder("Work"), link("A page", "https://a.example/", 2), link("Another", "https://b.org", 2)],
  ],
  [
    "next to icons",
    "Name,Icon,Link\nA,https://a.org/a.png,https://a.org\nB,https://b.org/b.png,https://b.org",
    [link("A", "https://a.org"), link("B", "https://b.org")],
  ],
  [
    "without a header",
    "https://a.example/\nlocalhost:3000\n",
    [link("https://a.example/", "https://a.example/"), link("localhost:3000", "https://localhost:3000")],
  ],
  [
    "without a header, separated by commas",
    "A, b, c\thttps://a.org\nD\thttps://b.org",
    [link("A, b, c", "https://a.org"), link("D", "https://b.org")],
  ],
  [
    "without a header, with commas in addresses",
    "https://a.org/@1,2\nhttps://b.org\nhttps://c.org/3,4",
    ["https://a.org/@1,2", "https://b.org", "https://c.org/3,4"].map((address) => link(address, address)),
  ],
  [
    "if all rows contain commas",
    "title,url\nA, b,https://a.org/3,4\nC,https://c.org/@1,2",
    [link("A, b", "https://a.org/3,4"), link("C", "https://c.org/@1,2")],
  ],
  [
    "with the address first, and commas in titles",
    "url,title\nhttps://a.org,A, b\nhttps://c.org,C",
    [link("A, b", "https://a.org"), link("C", "https://c.org")],
  ],
  [
    "with the address first, and commas in both",
    "url,title\nhttps://a.org/@1,2,A, b\nhttps://c.org,1,000 C\nhttps://d.org/x,D,d\nhttps://e.org,E's,e",
    [
      ...[link("A, b", "https://a.org/@1,2"), link("1,000 C", "https://c.org")],
      ...[link("D,d", "https://d.org/x"), link("E's,e", "https://e.org")],
    ],
  ],
  [
    "with commas in the text of any column",
    "folder,url,title,notes\nHome, sweet home,https://a.org/x,2024, a review,A, b\nWork,https://b.org,B,b",
    [
      ...[folder("Home, sweet home"), link("2024, a review", "https://a.org/x", 2, { notes: "A, b" })],
      ...[folder("Work"), link("B", "https://b.org", 2, { notes: "b" })],
    ],
  ],
  [
    "with commas in titles below an address without one",
    "title,url\nhttps://a.org,https://a.org\nB, b,https://b.org\nC,https://c.org",
    [link("https://a.org", "https://a.org"), link("B, b", "https://b.org"), link("C", "https://c.org")],
  ],
  [
    "without a header, if some addresses have no title",
    "https://a.org/x,A\nhttps://b.org/y\nhttps://c.org,C",
    [link("A", "https://a.org/x"), link("https://b.org/y", "https://b.org/y"), link("C", "https://c.org")],
  ],
  [
    "if there are more columns than names",
    'title,url\n"A","https://a.org/x","2"\n"B","https://b.org/y","3"',
    [link("A", "https://a.org/x"), link("B", "https://b.org/y")],
  ],
  [
    "below a line of text",
    "Mine\nurl,title\nhttps://a.org/x,A\nhttps://b.org,B",
    ["https://a.org/x", "https://b.org"].map((address) => link(address, address)),
  ],
  [
    "of a list of open tabs",
    "https://a.org/x | A, b | c\n\nhttps://b.org | B",
    [link("A, b | c", "https://a.org/x"), link("B", "https://b.org")],
  ],
  [
    "if the first title looks like that of an open tab",
    "https://a.org/x,A | c\nhttps://b.org,B",
    [link("A | c", "https://a.org/x"), link("B", "https://b.org")],
  ],
  [
    "of a program that doesn't use quotes",
    'title\turl\n"Foo" bar\thttps://a.org\nB\thttps://b.org\n\nC "x"\thttps://c.org\n"D\td"\thttps://d.org',
    [
      link('"Foo" bar', "https://a.org"),
      link("B", "https://b.org"),
      link('C "x"', "https://c.org"),
      link("D\td", "https://d.org"),
    ],
  ],
  [
    "by their names in other languages",
    "Titel,Adresse,Ordner,Notizen\nA,https://a.org,Work,One\nA,https://b.org,Work,Two",
    [folder("Work"), link("A", "https://a.org", 2, { notes: "One" }), link("A", "https://b.org", 2, { notes: "Two" })],
  ],
  [
    "if titles contain single quotes or commas",
    `title,url,notes\n"Foo,https://a.org,\nB,https://b.org,27"\n"C, d" e,"https://c.org",\nF,https://f.org,"One,\ntwo"\n1,000 things, or more,https://g.org,\n"D \\"d\\"",https://d.org,"`,
    [
      link('"Foo', "https://a.org"),
      link("B", "https://b.org", 1, { notes: '27"' }),
      link('"C, d" e', "https://c.org"),
      link("F", "https://f.org", 1, { notes: "One,\ntwo" }),
      link("1,000 things, or more", "https://g.org"),
      link('D "d"', "https://d.org"),
    ],
  ],
  [
    "of two programs that leave the first field empty",
    "\ttitle\turl\r\n0\tA\thttps://a.org\n1\tB\thttps://b.org\r2\tC\thttps://c.org",
    [link("A", "https://a.org"), link("B", "https://b.org"), link("C", "https://c.org")],
  ],
  [
    "with titles that end with a host name",
    "Seite;Link\nPictures by a.org;https://a.org\nThis is b.org;https://b.org",
    [link("Pictures by a.org", "https://a.org"), link("This is b.org", "https://b.org")],
  ],
  ["of an empty text", " \n\n", []],
  ["of a letter", "Hi Ben,\nvisit us at example.org\nanna@example.org", []],
])("finds the columns %s", (_, text, expected) => {
  expect(read(text).items).toEqual(expected);
});

it("restores the folders of our own tables, and doesn't change their tags", () => {
  const own = `title,url,folder,tags,description,notes,created
A,https://a.example/,,"""to read"", news",About,,
In / Out,,In / Out,x,Both,,
B,https://b.example/,In / Out,,,,
Deep,,In / Out / Deep,,,,
C,https://c.example/,In / Out / Deep,,,,
Deep,,In / Out / Deep,,,,
D,https://d.example/,In / Out / Deep,,,,
E,//e.example/,Gone / Left,,,,`;
  const ownFolder = (name: string, level: number, more = {}) =>
    expect.objectContaining({ type: "folder", name, level, ...more });
  expect(read(own).items).toEqual([
    link("A", "https://a.example/", 1, { tags: '"to read", news', description: "About" }),
    ownFolder("In / Out", 1, { tags: "x", description: "Both" }),
    link("B", "https://b.example/", 2),
    ownFolder("Deep", 2),
    link("C", "https://c.example/", 3),
    ownFolder("Deep", 2),
    link("D", "https://d.example/", 3),
    ownFolder("Gone", 1),
    ownFolder("Left", 2),
    link("E", "//e.example/", 3),
  ]);
});

it("unpacks the tables of an archive, and stops at one that would fill the memory", async () => {
  const turn = () => undefined;
  const archive = zipSync({ "a/one.csv": strToU8("1"), "notes.txt": strToU8("no"), "two.CSV": strToU8("2") });
  const files = await readArchive(archive, turn);
  expect(files.map((file) => new TextDecoder().decode(file))).toEqual(["1", "2"]);
  const bomb = zipSync({ "bomb.csv": new Uint8Array(5_000_000) });
  await expect(readArchive(bomb, turn, 4_000_000)).rejects.toThrow("too large");
});
