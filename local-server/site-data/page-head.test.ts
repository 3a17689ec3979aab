/*
 * Checks what `readPageHead` extracts from small pieces of markup, and that huge malformed input
 * neither blocks it nor yields a title. The function is pure, so a call with a fixed page address
 * suffices for each case.
 */
import { expect, it } from "vitest";
import { readPageHead } from "./page-head.ts";

/**
 * The path matters: `touch.png` resolves to `/a/touch.png`, while `/small.ico` starts at the root.
 */
const read = (markup: string) => readPageHead(markup, "https://example.org/a/b?c");

it.each([
  [
    "entities and line breaks",
    "<title>\n K&auml;se &amp; Brot&#x20ac;\n&#8211; &quot;gut&quot; </title>",
    'Käse & Brot€ – "gut"',
  ],
  ["only the first title", "<TITLE lang=en>One</TITLE><svg><title>Two</title></svg>", "One"],
  [
    "markup in comments and scripts",
    "<!-- <title>No</title> --><script>'<title>No</title>'</script><title>Yes</title>",
    "Yes",
  ],
  ["text with angle brackets", "<p> 1 < 2 </ x> <title>a < b</title>", "a < b"],
  [
    "the title for sharing if there is no other",
    '<title></title><meta property="og:title" content="Shared">',
    "Shared",
  ],
  ["nothing from the body", "<head></head><body><title>No</title>", ""],
  ["an unknown entity", "<title>AT&T &nosuch; &#xd800;</title>", "AT&T &nosuch; \ufffd"],
])("reads the title: %s", (_, markup, title) => {
  expect(read(markup).title).toBe(title);
});

it("reads description, keywords and icons, starting with the icon that fits a list best", () => {
  const head = read(`<head>
    <meta content='It&#39;s "good"' name=Description><meta name="keywords" content="a, b">
    <link rel="shortcut icon" href=/small.ico><link rel="apple-touch-icon" href="touch.png">
    <link rel="icon" sizes="512x512" href="//cdn.example/large.png"><link rel="icon" sizes="96x96" href="fit.png">
    <link rel="stylesheet" href="icon.css"><link rel="icon"><link rel="icon" href="http://[broken">`);
  expect(head).toMatchObject({ description: `It's "good"`, keywords: "a, b" });
  // The ranks are 96, 180 from the `apple-touch-icon` default, 512, and 10,000 - 32 = 9968 for the
  // icon without a size. `/favicon.ico` is always added last. The stylesheet, the link without an
  // address and the invalid address are dropped.
  expect(head.icons).toEqual([
    "https://example.org/a/fit.png",
    "https://example.org/a/touch.png",
    "https://cdn.example/large.png",
    "https://example.org/small.ico",
    "https://example.org/favicon.ico",
  ]);
});

// Repeated unfinished constructs would take quadratic time if each one made the reader search the
// rest again.
it.each(["<a '", '<a "', "<!--", "<script>", "<a ", "<", "&#", "<meta a = "])(
  "finishes quickly with a page full of %s",
  (piece) => {
    expect(read(piece.repeat(300_000)).title).toBe("");
    // A title is handed over at its end tag, so one that never ends stays empty.
    expect(read(`<title>${piece.repeat(300_000)}`).title).toBe("");
  },
);
