/*
 * Runs chains against a small page and checks how `q` reads its argument, how searches and entry
 * access behave, and when a member call is skipped. Each test starts from the same freshly parsed
 * markup, so class names and node data set in one test don't reach the next. Results are mostly
 * compared through element ids, which shows order and duplicates as well as membership. The last
 * test registers a member that stays defined afterwards.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { plugin, type QChain, q } from "./index.ts";

/**
 * `plugin` accepts only names that are keys of `QChain`, so the test member has to be declared
 * before it can be defined.
 */
declare module "./index.ts" {
  interface QChain<Entry> {
    testMark(mark?: string): this;
  }
}

const ids = (chain: QChain) => chain.get().map(({ id }) => id);

beforeEach(() => {
  document.body.innerHTML = `<ul id="list"><li id="a" class="row"><b id="b"></b></li><li id="c" class="row"></li></ul>
    <p id="d" title="&lt;b&gt;"></p>`;
});

describe("results of q", () => {
  it("finds, parses, wraps and passes on its argument", () => {
    const node = document.body;
    expect(ids(q(".row"))).toEqual(["a", "c"]);
    // Leading whitespace still counts as markup. The space between the tags yields no entry,
    // because `parse` steps from element to element.
    expect(
      q("\n <i></i> <b>x</b>")
        .get()
        .map(({ outerHTML }) => outerHTML),
    ).toEqual(["<i></i>", "<b>x</b>"]);
    expect(q(node)[0]).toBe(node);
    expect(q([node, window]).get()).toEqual([node, window]);
    // A NodeList is neither an array nor a chain, so it becomes one entry instead of being spread.
    expect(q(document.querySelectorAll("li")).length).toBe(1);
    expect([q().length, q(null).length, q([]).length]).toEqual([0, 0, 0]);
    const chain = q("li");
    expect(q(chain)).toBe(chain);
  });

  it("treats a selector as one, whatever text it contains", () => {
    expect(ids(q('[title="<b>"]'))).toEqual(["d"]);
    // With two characters and no ">", this isn't markup. It goes to `querySelectorAll`, which
    // throws.
    expect(() => q("<b" as "b")).toThrow(/selector/);
  });

  it("parses markup again each time, into an element that holds it until it is placed", () => {
    // The second call reuses the cached piece. Each call gets its own clone, so changing one
    // result must not show in the other.
    const [one, other] = [q("<i></i><b></b>"), q("<i></i><b></b>")];
    one.plainText("changed");
    expect(other.text()).toBe("");
    expect(other.first().length).toBe(0);
    expect(other.parent()[0]).toBe(other[1]?.parentNode);
    expect(q("<i></i><b></b>").html()).toBe("");
  });

  it("runs a function when the document is ready", () => {
    const run = vi.fn();
    expect(q(run)).toBe(true);
    expect(run).toHaveBeenCalledOnce();
    // From here the document seems to be loading, so functions are stored instead of run.
    const loading = vi.spyOn(document, "readyState", "get").mockReturnValue("loading");
    const calls: string[] = [];
    expect(q().ready()).toBe(false);
    expect(q(() => calls.push("first"))).toBeUndefined();
    q(() => calls.push("second"));
    expect(calls).toEqual([]);
    document.dispatchEvent(new Event("DOMContentLoaded"));
    // The first event runs the stored functions and removes both listeners, so this one must not
    // run them again.
    window.dispatchEvent(new Event("load"));
    expect(calls).toEqual(["first", "second"]);
    loading.mockRestore();
  });
});

describe("searching", () => {
  it("searches every entry, and the document for an empty `q()`", () => {
    expect(ids(q().find("b"))).toEqual(["b"]);
    expect(ids(q("ul").find("li, b"))).toEqual(["a", "b", "c"]);
    // Entries are searched separately and duplicates stay: `b` is found once below the list and
    // once below `a`.
    expect(ids(q("ul, li").find("b"))).toEqual(["b", "b"]);
    expect(ids(q("ul").find("> *"))).toEqual(["a", "c"]);
    expect(ids(q("ul").find(">.row"))).toEqual(["a", "c"]);
  });

  it("finds nothing in an empty result", () => {
    const nothing = q(".nothing");
    // An empty chain that comes from a search returns itself. Otherwise it would search the whole
    // document like `q()`.
    expect(nothing.find("b")).toBe(nothing);
    expect(nothing.layers).toBe(1);
  });
});

describe("entries", () => {
  it("are accessed from both ends, extracted and limited", () => {
    const rows = q("li");
    expect(rows.get(-1)?.id).toBe("c");
    expect(rows.get(5)).toBeUndefined();
    expect(ids(rows.become(-1))).toEqual(["c"]);
    expect(ids(rows.become(5))).toEqual([]);
    expect(ids(rows.become())).toEqual(["a", "c"]);
    expect(rows.extract(0)?.id).toBe("a");
    expect([rows.length, rows[0]?.id, rows[1]]).toEqual([1, "c", undefined]);
    expect(ids(q("li, b").limit(1))).toEqual(["a"]);
    expect(q("li").limit().length).toBe(0);
  });

  it("are visited in order until the callback returns false", () => {
    const seen: unknown[] = [];
    const result: unknown = q("li").each(function (index, entry) {
      seen.push([index, entry === this]);
      return false;
    });
    // `reach` visits from the last entry to the first, hence "c" before "a" in `seen`.
    q("li").reach((_index, { id }) => seen.push(id));
    expect(seen).toEqual([[0, true], "c", "a"]);
    expect(result).toBeUndefined();
  });

  it("are filtered by selector and class", () => {
    expect(ids(q("li, b").filter("li"))).toEqual(["a", "c"]);
    expect(ids(q("li, b").not("li"))).toEqual(["b"]);
    expect(ids(q("li, b").withClass("row"))).toEqual(["a", "c"]);
    expect(ids(q("li, b").withoutClass("row"))).toEqual(["b"]);
    expect([q("li").is(".row"), q("li, b").is(".row"), q().is("x")]).toEqual([true, false, true]);
  });
});

describe("conditions", () => {
  it("determine whether later calls of the chain have an effect", () => {
    const row = q("#a").if(false).addClass("no").else().addClass("yes");
    expect(row.get(0)?.className).toBe("row yes");
    // The inner `if` is skipped because the condition is already false, so `else` belongs to the
    // outer one and turns the calls on.
    q("#c").if(false).if(true).addClass("no").else().addClass("yes");
    expect(q("#c").hasClass("yes")).toBe(true);
    expect(q("#c").hasClass("no")).toBe(false);
    const late = q("#b").if(function () {
      return this.length === 1;
    });
    expect(late.addClass("one").else(0).addClass("two")[0]?.className).toBe("one");
  });

  it("end with `or` if nothing was found", () => {
    const run = vi.fn();
    // The first `or` fires on the empty chain, and every later call returns early, including the
    // second `or` and `put`.
    const nothing = q(".nothing").or(run).or(run);
    nothing.put(document.body).addClass("no");
    expect(run).toHaveBeenCalledExactlyOnceWith();
    expect(run.mock.contexts[0]).toBe(nothing);
    expect(document.body.className).toBe("");
    q("li").or(run);
    expect(run).toHaveBeenCalledOnce();
  });

  it("of one chain don't affect others", () => {
    // Conditions are kept on the chain, and each `q("#a")` makes a new one.
    q("#a").if(false);
    q("#a").addClass("free");
    expect(q("#a").hasClass("free")).toBe(true);
  });
});

describe("data of nodes", () => {
  it("is a single value for one node and an array for several", () => {
    expect(q("#a").data("load-index")).toBeNull();
    expect(q("li").data("load-index")).toEqual([null, null]);
    expect(q().data("load-index")).toEqual([]);
    // Zero must come back as 0, not as the null of a missing value.
    q("#a").data("load-index", 0);
    expect(q("li").data("load-index")).toEqual([0, null]);
  });

  it("includes a number that identifies the node", () => {
    const first = q("#a").uniqueId()!;
    // Numbers are given out on first request, so `a` has to be asked before `c`.
    expect(q("#c").uniqueId()).toBe(first + 1);
    expect(q("#a").uniqueId()).toBe(first);
    expect([q.uniqueId(first), q().uniqueId(first), q.uniqueId(0)]).toEqual([q("#a")[0], q("#a")[0], undefined]);
    const warned = vi.spyOn(console, "error").mockReturnValue();
    expect(q().uniqueId()).toBeUndefined();
    expect(warned).toHaveBeenCalledOnce();
    warned.mockRestore();
  });
});

it("adds members that others define to every chain", () => {
  // Made before the member exists, to show that existing chains receive it too.
  const made = q("#a");
  plugin("testMark", function (mark = "marked") {
    return this.addClass(mark);
  });
  expect(made.testMark().testMark("twice")[0]?.className).toBe("row marked twice");
  q("#c").if(false).testMark();
  expect(q("#c").hasClass("marked")).toBe(false);
});
