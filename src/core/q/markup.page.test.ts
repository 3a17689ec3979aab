/*
 * Checks that our own markup is parsed while texts from users stay plain text. Some tests compare
 * the resulting elements at runtime. The rules for refused strings exist only in the types, so
 * they are tested by the type checker and not by running code.
 */
import { beforeEach, describe, expect, it } from "vitest";
import { markup, q, trustedMarkup } from "./index.ts";

/** A possible bookmark title */
const title: string = "<img src=x onerror=alert(1)><b>mine</b>";

beforeEach(() => {
  document.body.innerHTML = "<p></p>";
});

it("combines our own parts into markup", () => {
  const cells = [1, 2].map((width) => markup`<i class="w${width}"></i>`);
  // Arrays are joined without commas, and numbers are allowed because they can't contain tags.
  expect(markup`<b>${cells}${7}</b>`).toBe('<b><i class="w1"></i><i class="w2"></i>7</b>');
  expect(q(markup`<b>${cells}</b>`).children().length).toBe(2);
  expect(
    q("p")
      .html(trustedMarkup(`<b>${1}</b>`))
      .html(),
  ).toBe("<b>1</b>");
});

it("shows texts from users as they are", () => {
  q("p").plainText(title);
  expect([q("p").text(), q("p").children().length]).toEqual([title, 0]);
  // A `Text` node is inserted as it is, whereas a string given to `append` would be parsed.
  q("p").empty().append(new Text(title)).attr("title", title);
  expect([q("p").text(), q("p").attr("title"), q("p").children().length]).toEqual([title, title, 0]);
  expect(q("p").plainText(null).plainText(undefined).text()).toBe("");
});

describe("own texts", () => {
  // Only tags without attributes become elements, and only some of them: `script` stays visible
  // text. In the last row, the first pair fails because of the line break between its tags, the
  // second because of its attribute.
  it.each([
    ["x<br/>y<br >z", "x<br>y<br>z"],
    ["a <b>b</b> & <script>c</script>", "a <b>b</b> &amp; &lt;script&gt;c&lt;/script&gt;"],
    ["<div><i>a</i></div> <u>b</u><s>c</s>", "<div><i>a</i></div> <u>b</u><s>c</s>"],
    ["<b>a\nb</b> <b title='x'>c</b>", "&lt;b&gt;a\nb&lt;/b&gt; &lt;b title='x'&gt;c&lt;/b&gt;"],
  ])("keep the plain tags of %j", (text, html) => {
    expect(q("p").text(trustedMarkup(text)).html()).toBe(html);
  });
});

it("are the only texts that the type checker accepts as markup", () => {
  const refused = () => {
    // @ts-expect-error
    q(title);
    // @ts-expect-error
    q(`<b>${title}</b>`);
    // @ts-expect-error
    q("p").html(title);
    // @ts-expect-error
    q("p").text(`<b>${title}</b>`);
    // @ts-expect-error
    q("p").outerHtml(title);
    // @ts-expect-error
    q("p").html(JSON.parse(title));
    // @ts-expect-error
    q("p").append(JSON.parse(title));
    // @ts-expect-error
    q("p").append(title);
    // @ts-expect-error
    q("p").prepend(title);
    // @ts-expect-error
    q("p").replace(title);
    // @ts-expect-error
    q("p").make(title);
    // @ts-expect-error
    q("p").put(title);
    // @ts-expect-error
    markup`<b>${title}</b>`;
  };
  expect(refused).toBeTypeOf("function");
  // A selector may have placeholders, since its first character "[" can't begin markup.
  expect(q(`[title="${title}"]`).length).toBe(0);
});
