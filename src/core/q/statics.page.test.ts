/*
 * Exercises the static members of `q` against the live document, from records and paths to texts,
 * random numbers, hooks, layers, clipboard and images. Several values are gathered into one array
 * per expectation, so the order of calls inside an array matters wherever a member keeps state, as
 * the hook list and the layer counter do. Spies replace `Math.random` and `document.execCommand`
 * for a while and are restored, so that later tests get the real functions.
 */
import { expect, it, vi } from "vitest";
import { q } from "./index.ts";

it("merges plain records and copies all other values as they are", () => {
  const date = new Date();
  const list = [1];
  const target = { kept: 1, inner: { a: 1, b: 2 } };
  const result = q.extend(
    target,
    { inner: { b: 3 }, list, date, node: document.body },
    { none: null, absent: undefined },
  );
  expect(result).toBe(target);
  expect(result).toEqual({
    kept: 1,
    inner: { a: 1, b: 3 },
    list,
    date,
    node: document.body,
    none: null,
    absent: undefined,
  });
  expect([result.list, result.date]).toEqual([list, date]);
  // `toEqual` would also accept a copy of the array; `toBe` proves that the array itself was
  // carried over.
  expect(result.list).toBe(list);
  const copy = q.cloneObject(target);
  // Nested plain records are cloned too, so this write must not reach `target`. The array in
  // `list` would still be shared.
  copy.inner.a = 9;
  expect(target.inner.a).toBe(1);
});

it("doesn't let untrusted records change the prototype of all objects", () => {
  // `JSON.parse` creates an own property named `__proto__`, which `Object.entries` then lists. In
  // an object literal the same key would set the prototype instead.
  const answer = JSON.parse(
    '{"__proto__": {"bad": 1}, "constructor": {"prototype": {"bad": 1}}, "toString": {"bad": 1}}',
  );
  q.extend({}, answer);
  // `toString` isn't a blocked key: `set` ignores the inherited function and creates an own
  // record, so `bad` never lands on the shared function.
  for (const path of ["__proto__.bad", "constructor.prototype.bad", "toString.bad"]) q.set({}, path, 1);
  expect(["bad" in {}, "bad" in Object.prototype.toString]).toEqual([false, false]);
});

it("reads and writes values at a path", () => {
  const record = { a: { b: 0, c: null }, d: undefined };
  const read = (path: string) => q.get(record, path, 5);
  // A falsy value ends the walk and is returned itself: `a.b.c` stops at 0. Only undefined gives
  // the fallback, as for `a.x` and `d.e.f`.
  expect(["a.b", "a.x", "a.b.c", "a.c", "d.e.f", "x"].map(read)).toEqual([0, 5, 0, null, 5, 5]);
  expect(q.get(undefined, "a", 5)).toBe(5);
  const made = {};
  q.set(made, "a.b.c", 1);
  // An array path isn't split at dots, so `x.y` becomes a single key beside the existing `b`.
  q.set(made, ["a", "x.y"], 2);
  expect(made).toEqual({ a: { b: { c: 1 }, "x.y": 2 } });
  expect([q.first({ a: 1, b: 2 }), q.last({ a: 1, b: 2 }), q.last([1, 3]), q.first({})]).toEqual([1, 2, 3, undefined]);
});

it("iterates over lists in both directions, and over records by key", () => {
  const seen: unknown[] = [];
  // `push` returns the new length: 2 after the first entry, 4 after the second. `4 < 4` is false,
  // which stops the loop before "c".
  q.iterate(["a", "b", "c"], (index, entry) => seen.push(index, entry) < 4);
  q.reverseIterate("xy", (_index, entry) => seen.push(entry));
  q.each({ key: "value" }, (key, value) => seen.push(key, value));
  expect(seen).toEqual([0, "a", 1, "b", "y", "x", "key", "value"]);
});

it("determines the types of values", () => {
  const values = [null, "", 1, () => {}, {}, [], new Text("x"), document.body, window, document, new Date(), /x/];
  // One less than the number of values, because the empty string and the text node both count as
  // "string".
  expect(new Set(values.map(q.type)).size).toBe(values.length - 1);
  expect([q.type({}), q.type(new Text("x")), q.type(new ReferenceError())]).toEqual(["object", "string", "error"]);
  expect([q.isNode(new Text()), q.isNode({ nodeType: 1 }), q.isNode(null)]).toEqual([true, false, false]);
});

it("escapes, encodes and parses texts", async () => {
  const signs = ".*+?^$()|[]{}\\";
  expect(new RegExp(`^${q.escapeRegex(signs)}$`).test(signs)).toBe(true);
  expect(q.queryString({ a: 1, b: "x y" })).toBe("a=1&b=x%20y");
  expect(q.dasherize("backgroundColor")).toBe("background-color");
  expect([q.hexToRgb("#0f8"), q.hexToRgb("00FF88"), q.hexToRgb("12345")]).toEqual([
    { r: 0, g: 255, b: 136 },
    { r: 0, g: 255, b: 136 },
    null,
  ]);
  // The second address has no base64 mark: its text starts after the first comma, and `%20` stays
  // as it is.
  const blobs = [q.dataUrlToBlob("data:image/x;base64,/wBh"), q.dataUrlToBlob("data:text/plain;charset=x,a%20b,c")];
  expect(blobs.map(({ type }) => type)).toEqual(["image/x", "text/plain;charset=x"]);
  expect(new Uint8Array(await blobs[0]!.arrayBuffer())).toEqual(new Uint8Array([255, 0, 97]));
  expect(await blobs[1]!.text()).toBe("a%20b,c");
});

it("returns random numbers from the whole range", () => {
  // `Math.random` never returns 1, so 0.999999 stands for the upper end. Bounds may come in
  // reverse, and a single one counts from 0.
  const drawn = (min: number, max?: number) =>
    [0, 0.5, 0.999999].map((fraction) => {
      const random = vi.spyOn(Math, "random").mockReturnValue(fraction);
      const number = q.rand(min, max);
      random.mockRestore();
      return number;
    });
  expect([drawn(3, 1), drawn(5), drawn(0.5, 2), drawn(0, 0.5)]).toEqual([
    [1, 2, 3],
    [0, 3, 5],
    [0.5, 1.3, 2],
    [0, 0, 1],
  ]);
  expect([q.time(), q.id % 1]).toEqual([Math.floor(q.mstime() / 1000), 0]);
});

it("calls all hooks of a list, and skips repeated values", () => {
  const hooks = q.makeHookList<[string, number], string>({ distinct: true });
  expect(hooks((key, value) => key + value)).toEqual([]);
  hooks((key) => key);
  expect(hooks(undefined, "a", 1)).toEqual(["a1", "a"]);
  // One changed argument is enough to run the hooks again: "b" with the same 1 isn't a repetition.
  expect([hooks(undefined, "a", 1), hooks(undefined, "b", 1), hooks(undefined, "a", 2)]).toEqual([
    [],
    ["b1", "b"],
    ["a2", "a"],
  ]);
});

it("counts the layers above the page", () => {
  expect([q.zIndex.add(), q.zIndex.add(), q.zIndex.remove(), q.zIndex.remove()]).toEqual([1100, 1200, 1100, 1000]);
});

it("copies a text without changing focus and selection", () => {
  document.body.innerHTML = "<p>selected</p><input value='typed'>";
  const field = q("input").focus()[0]!;
  field.setSelectionRange(1, 3);
  // The expectation inside runs at the moment of copying, when a temporary field with the text
  // must have the focus.
  const copied = vi.spyOn(document, "execCommand").mockImplementation(() => {
    expect((document.activeElement as HTMLTextAreaElement).value).toBe("text");
    return true;
  });
  q.copyToClipboard("text");
  expect([document.activeElement, field.selectionStart, field.selectionEnd]).toEqual([field, 1, 3]);
  // Without a focused field, the second copy has to bring back the document's own selection.
  field.blur();
  document.getSelection()?.selectAllChildren(q("p")[0]!);
  q.copyToClipboard("text");
  expect([String(document.getSelection()), q("textarea").length]).toEqual(["selected", 0]);
  // Proves that the expectation inside the replaced function really ran, once per copy.
  expect(copied).toHaveBeenCalledTimes(2);
  copied.mockRestore();
});

it("loads images", async () => {
  const pixel = "data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=";
  const loaded = await new Promise((done) => q.loadImage(pixel, done));
  // The callback may receive either the address or the load event; both count as success.
  expect(loaded === pixel || (loaded as Event).type === "load").toBe(true);
  expect(await new Promise((done) => q.loadImage("data:,", undefined, done))).toBeInstanceOf(Event);
});
