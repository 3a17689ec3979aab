/*
 * Runs the chain members that find, change, place and serialize elements against a small page. The
 * page is rebuilt before each test, but the statements within a test share it, so a later
 * expectation often depends on earlier moves. Results are mostly compared as ids: `ids` reads the
 * entries of a chain, `list` the current children of the list.
 */
import { beforeEach, describe, expect, it } from "vitest";
import { markup, type QChain, q } from "./index.ts";

const ids = (chain: QChain<Element>) => chain.get().map(({ id }) => id);
const list = () =>
  q("#list")
    .children()
    .get()
    .map(({ id }) => id)
    .join("");

// "b" and "u" share the class "x" under different parents, and "s" lies inside "b", so the
// searches can tell ancestors, siblings and other branches apart.
beforeEach(() => {
  document.body.innerHTML =
    '<header id="top"></header><ul id="list"><li id="a"></li><li id="b" class="x"><s id="s"></s></li><li id="c"></li></ul>' +
    '<section id="after"><u id="u" class="x"></u></section>';
});

describe("relatives", () => {
  it("are children, siblings and parents", () => {
    const rows = q("li");
    expect(ids(q("#list").children())).toEqual(["a", "b", "c"]);
    // The result is grouped by parent: "s" comes last, although it precedes "c" in the document.
    expect(ids(q("#list, #b").children("li, s"))).toEqual(["a", "b", "c", "s"]);
    expect([ids(q("#top, #list").first()), ids(q("#list").first(".x"))]).toEqual([["a"], ["b"]]);
    expect([ids(q("#list, #top").last()), ids(q("#list").last("p"))]).toEqual([["c"], []]);
    // A shared parent is listed once for each entry, without removing duplicates.
    expect(ids(rows.parent())).toEqual(["list", "list", "list"]);
    expect([ids(rows.next()), ids(rows.prev())]).toEqual([
      ["b", "c"],
      ["a", "b"],
    ]);
    // A selector skips siblings that don't match: from "a", the search passes "b" and finds "c".
    expect([ids(q("#a").next("#c")), ids(q("#c").prev("#a")), ids(q("#a").next("p"))]).toEqual([["c"], ["a"], []]);
    expect([ids(q("#a").nextAll()), ids(q("#a").nextAll(".x"))]).toEqual([["b", "c"], ["b"]]);
    expect(ids(q("#s").pluck("parentElement"))).toEqual(["b"]);
    expect([q("#b").index(), q("#b").index(".x"), q("#a").index(".x")]).toEqual([1, 0, -1]);
  });

  it("include the nearest match around, after and before an element", () => {
    expect([ids(q("#s").closest("s")), ids(q("#s").closest("ul")), ids(q("#s").closest("p"))]).toEqual([
      ["s"],
      ["list"],
      [],
    ]);
    // The search upwards includes the body but ends before the root element.
    expect([q("#s").closest("body").length, q("#s").closest("html").length]).toEqual([1, 0]);
    // `searchDown` covers descendants and what follows in the document. From "s" it finds "u" in
    // the next section, not "b", which contains "s".
    expect([ids(q("#list").searchDown(".x")), ids(q("#s").searchDown(".x")), ids(q("#u").searchDown("li"))]).toEqual([
      ["b"],
      ["u"],
      [],
    ]);
    // `searchUp` finds the nearest match that comes before the element. The list contains "s", so
    // it doesn't count as preceding it.
    expect([ids(q("#u").searchUp("s, li")), ids(q("#s").searchUp("ul")), ids(q("#s").searchUp("header"))]).toEqual([
      ["c"],
      [],
      ["top"],
    ]);
  });

  it("include the positioned ancestors", () => {
    q("#list").css("position", "fixed");
    q("#b").css("position", "relative");
    expect([ids(q("#s").offsetParent()), ids(q("#s").fixedParent())]).toEqual([["b"], ["list"]]);
    // Without a positioned ancestor, `offsetParent` falls back to the root element, whereas
    // `fixedParent` gives an empty chain.
    expect([q("#u").offsetParent()[0], q("#u").fixedParent().length]).toEqual([document.documentElement, 0]);
    expect(q("html").offsetParent().length).toBe(0);
  });
});

describe("classes", () => {
  it("are checked as alternatives, for every entry", () => {
    const has = (className: string) => q(markup`<i>`).attr("class", className).hasClass("a b|c");
    expect([has("c"), has("b a"), has("a")]).toEqual([true, true, false]);
    expect([q("li").hasClass("x"), q("#b, #u").hasClass("x"), q(".none").hasClass("x")]).toEqual([false, true, false]);
  });

  it("are toggled together", () => {
    // "a" is set but "b" isn't, so the toggle adds both instead of flipping each one. The next
    // toggle finds both and removes them.
    const row = q("#a").addClass("a").toggleClass("a b");
    expect(row.hasClass("a b")).toBe(true);
    expect(row.toggleClass("a b")[0]?.className).toBe("");
    // The double space must not yield an empty name, which `classList` would reject. An undefined
    // second argument counts as omitted, so "c" is added.
    expect(row.toggleClass("a  b", true).toggleClass("a", false).toggleClass("c", undefined)[0]?.className).toBe("b c");
    expect(row.addClass("b c", true)[0]?.className).toBe("");
  });
});

it("reads from the first entry and writes to all, except the value", () => {
  const fields = q("<input value=1><input type=checkbox>").appendTo("#top");
  expect(fields.attr("title", true).removeAttr("value").attr("title")).toBe("true");
  expect([fields.attr("value"), q(".none").attr("title"), q(".none").val()]).toEqual([null, undefined, undefined]);
  fields.val(5);
  // `val` wrote to the text field alone. The checkbox has lost its value attribute and reports the
  // browser's default, "on".
  expect(fields.get().map((field) => (field as HTMLInputElement).value)).toEqual(["5", "on"]);
  // The array is evaluated from left to right, so the second call checks the boxes that the third
  // one reads.
  expect([fields.checked(), fields.checked(true), fields.checked(), q(".none").checked()]).toEqual([
    false,
    undefined,
    true,
    null,
  ]);
});

it("reads and writes markup and tags", () => {
  expect(q("li").html()).toBe('<s id="s"></s>');
  expect(q("#s").outerHtml()).toBe('<s id="s"></s>');
  expect(
    q("#s")
      .html(() => markup`<b>1</b>`)
      .text(),
  ).toBe("1");
  expect(q("#a, #c").text("x").text()).toBe("xx");
  q("#c").outerHtml("<li id=d>");
  expect(list()).toBe("abd");
  // The new element keeps the id "b", so the list still reads "abd" afterwards.
  const link = q("#b").tagName("a");
  expect([link.tagName(), link.outerHtml(), q(".none").tagName()]).toEqual([
    "A",
    '<a id="b" class="x"><s id="s"><b>1</b></s></a>',
    undefined,
  ]);
  expect(list()).toBe("abd");
});

describe("placing nodes", () => {
  it("appends content, and prepends it before the first child", () => {
    // Each prepended entry goes before the current first child, so "n1" and "n2" end up reversed.
    q("#list").append('<li id="d"></li>').prepend('<li id="n1"></li><li id="n2"></li>');
    expect(list()).toBe("n2n1abcd");
    // Existing nodes are moved, not copied: "a" and "n1" go to the end, then "c" and "d" in turn
    // to the front.
    q("#list")
      .append([q("#a")[0]!, q("#n1")[0]!])
      .append("x < y")
      .prepend(q("#c, #d"));
    expect(list()).toBe("dcn2ban1");
    expect(q("#list").text()).toBe("x < y");
    q('<li id="n">').appendTo("#top, #list");
    expect(list()).toBe("dcn2ban1n");
    q("#top").prependTo(q("#list"));
    expect(list()).toBe("topdcn2ban1n");
  });

  it("inserts all entries beside a node, in order", () => {
    q("<li id=n1></li><li id=n2></li>").appendAfter("#a");
    q("<li id=n3></li><li id=n4></li>").appendAfter("#c");
    q("<li id=n5></li><li id=n6></li>").appendBefore("#a");
    expect(list()).toBe("n5n6an1n2bcn3n4");
    q("#a, #n1").appendAfter("#n5");
    expect(list()).toBe("n5an1n6n2bcn3n4");
  });

  it("inserts an entry at an index among the others", () => {
    const row = q("#a");
    const placeAt = (index: number) => {
      row.insertAt(q("#list"), index);
      return list();
    };
    // The index counts the other children, here "b" and "c". So 9 is past the end and appends,
    // while -1 means before "c".
    expect([1, 0, 9, -1].map(placeAt)).toEqual(["bac", "abc", "bca", "bac"]);
    row.insertAt(q("#list"), ".x", 0);
    expect(list()).toBe("abc");
    row.insertAt(q("#top"), 3);
    expect(row.parent()[0]?.id).toBe("top");
  });

  it("replaces, clones, removes and empties", () => {
    const row = q("#b").replace('<li id="new">');
    expect([list(), row && ids(row)]).toEqual(["anewc", ["new"]]);
    // An empty chain and an element without a parent both give null.
    expect([q(".none").replace("<i>"), q(document.createElement("i")).replace("<i>")]).toEqual([null, null]);
    const copy = q("#after").clone();
    expect([copy.children().length, q("#after").clone(false).children().length]).toEqual([1, 0]);
    expect(copy.remove().appendTo("#top").remove().empty().html()).toBe("");
    expect(q("section").length).toBe(1);
  });
});

it("serializes forms and records", () => {
  q("#top").html(`<form><input name="a" value="x y"><input value="no name"><input type="submit" name="no" value="1">
    <input type="checkbox" name="c" value="1" checked><input type="checkbox" name="c" value="2">
    <textarea name="t">&amp;</textarea><select name="s"><option>1<option selected>2</select>
    <select name="m" multiple><option>1<option selected>2<option selected>3</select></form>`);
  // The unnamed field, the submit button and the unchecked box are left out. The selected options
  // of "m" appear from last to first.
  expect(q("form").serialize()).toBe("a=x%20y&c=1&t=%26&s=2&m=3&m=2");
  const record = q({ "a b": "c d" });
  // Names and values of a record stay unencoded unless the third argument is true.
  expect([record.serialize(), record.serialize(":", ";", true), q().serialize()]).toEqual([
    "a b=c d",
    "a%20b:c%20d",
    "",
  ]);
});
