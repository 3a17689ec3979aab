/*
 * Checks how pauses, loops and timer groups of `q` affect the calls that follow them, mostly by
 * the classes that nodes have at exact moments. Each test starts with two fresh `i` elements and a
 * fake clock that moves only when the test advances it. Calls wait per node rather than per chain,
 * so selecting a paused node again doesn't get around its pause.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { q } from "./index.ts";

/**
 * Selects the nodes anew, and reads them even while they are paused, so it shows the state of the
 * moment without making the waiting calls.
 */
const classes = () =>
  q("i")
    .get()
    .map(({ className }) => className);

beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = "<i></i><i></i>";
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

describe("pause", () => {
  it("delays later calls for its nodes, except calls that read", () => {
    const node = q("i").become(0);
    node.delay(100).addClass("a").delay(50).attr("title", "x").removeClass("a");
    q(node[0]!).addClass("b");
    expect(node.attr("title")).toBeNull();
    vi.advanceTimersByTime(99);
    expect(classes()).toEqual(["", ""]);
    vi.advanceTimersByTime(1);
    expect(classes()).toEqual(["a", ""]);
    vi.advanceTimersByTime(50);
    expect(classes()).toEqual(["b", ""]);
    expect(node.attr("title")).toBe("x");
  });

  it("runs its callback at its end, and the next one after the next pause", () => {
    const calls: [number, unknown][] = [];
    const start = Date.now();
    const node = q("i").become(0);
    function note(this: unknown) {
      calls.push([Date.now() - start, this]);
    }
    node.delay(100, note).delay(note, 100);
    vi.advanceTimersByTime(500);
    expect(calls).toEqual([
      [100, node],
      [200, node],
    ]);
    // An empty chain has no node to pause, but its timer still runs, and the callback gets no
    // `this`.
    q().delay(5, note);
    vi.advanceTimersByTime(5);
    expect(calls.at(-1)).toEqual([505, undefined]);
  });

  it("of several nodes makes each later call once for all of them", () => {
    const run = vi.fn();
    // If the later calls were made once for each node, the class would be toggled twice and vanish
    // again.
    q("i").delay(100, run).append("<b>").toggleClass("on").delay(500).toggleClass("on").sync(run);
    vi.advanceTimersByTime(100);
    expect(classes()).toEqual(["on", "on"]);
    expect(q("b").length).toBe(1);
    expect(run).toHaveBeenCalledTimes(2);
    vi.advanceTimersByTime(499);
    expect(classes()).toEqual(["on", "on"]);
    vi.advanceTimersByTime(1);
    expect(classes()).toEqual(["", ""]);
    expect(run).toHaveBeenCalledTimes(3);
  });

  it("of one node lets the chain continue with the others, and each node gets the call in its turn", () => {
    q("i").become(0).delay(100);
    const both = q("i").addClass("a");
    // The first node is paused, so the chain goes on with the second alone, while the first gets
    // the class at 100.
    expect([both.length, ...classes()]).toEqual([1, "", "a"]);
    q("i").become(1).delay(300);
    q("i").if(false).addClass("no").else().addClass("b");
    vi.advanceTimersByTime(100);
    expect(classes()).toEqual(["a b", "a"]);
    vi.advanceTimersByTime(200);
    expect(classes()).toEqual(["a b", "a b"]);
  });

  it("runs calls of its callback before the ones that wait", () => {
    const node = q("i").become(0);
    node
      .delay(100, function () {
        this.addClass("on").delay(100).removeClass("on");
      })
      .addClass("after");
    vi.advanceTimersByTime(100);
    expect(classes()[0]).toBe("on");
    vi.advanceTimersByTime(100);
    expect(classes()[0]).toBe("after");
  });

  it("ends even if its callback fails, and a failing call doesn't affect others", () => {
    const reported = vi.fn();
    vi.stubGlobal("reportError", reported);
    const fail = () => {
      throw new Error("on purpose");
    };
    const node = q("i").become(0);
    node.delay(100, fail).sync(fail).addClass("a");
    expect(() => vi.advanceTimersByTime(100)).toThrow("on purpose");
    expect(classes()[0]).toBe("");
    // The pause is over, so this call first makes the waiting ones. The error of `sync` goes to
    // `reportError`, and `a` is still added before `b`.
    q("i").become(0).addClass("b");
    expect(classes()[0]).toBe("a b");
    expect(reported).toHaveBeenCalledOnce();
  });

  it("can be skipped, ended early and emptied", () => {
    const run = vi.fn();
    const node = q("i").become(0).delay(100, run).addClass("a");
    q(node[0]!).withoutQueue().addClass("now").withQueue().addClass("b");
    expect(classes()[0]).toBe("now");
    node.queueNext();
    expect(classes()[0]).toBe("now a b");
    node.delay(100, run).addClass("never").dequeue();
    vi.advanceTimersByTime(200);
    expect(classes()[0]).toBe("now a b");
    // One call for each pause: neither `queueNext` nor `dequeue` drops a pause's own callback.
    expect(run).toHaveBeenCalledTimes(2);
    node.delay(100).addClass("never").queue(true).addClass("free");
    vi.advanceTimersByTime(200);
    expect(classes()[0]).toBe("now a b free");
  });

  it("ends when another timer of its group replaces it", () => {
    q("i").delay(100, "group").addClass("a");
    // Clearing the group calls the `end` of the pause as `giveUp`, so the class is added without
    // any time passing. A new timer in the group takes the same path.
    q.clear("group");
    expect(classes()).toEqual(["a", "a"]);
  });

  it("accepts milliseconds, a function and a name, and throws for anything else", () => {
    expect(() => q("i").delay({} as never)).toThrow(/object/);
    // The arguments are checked before a pause begins, so the failed call leaves the nodes free.
    q("i").addClass("a");
    expect(classes()).toEqual(["a", "a"]);
  });
});

describe("loop", () => {
  it("repeats its calls the given number of times, then never waits again", () => {
    const node = q("i").become(0);
    const changes: string[] = [];
    // `push` returns the new length, at least 1, so `sync` doesn't take the result for a refusal.
    const note = () => changes.push(classes()[0]!);
    node.loop(3).addClass("on").sync(note).delay(50).removeClass("on").sync(note).delay(50);
    vi.advanceTimersByTime(1000);
    expect(changes).toEqual(["on", "", "on", "", "on", ""]);
    node.delay(50).addClass("free");
    expect(classes()[0]).toBe("free");
  });

  it("continues beside other pauses and with all its nodes, until it is emptied", () => {
    const run = vi.fn();
    const both = q("i").loop().delay(50, run).toggleClass("on");
    vi.advanceTimersByTime(20);
    q("i").become(1).delay(100).addClass("other");
    vi.advanceTimersByTime(130);
    expect(classes()).toEqual(["on", "on other"]);
    // The other pause ended at 120, and the loop has gone on from there for both nodes: 170, 220
    // and so on up to 1120 make 20 rounds by 1150.
    vi.advanceTimersByTime(1000);
    // For both nodes, one delayed round and 20 more
    expect(run).toHaveBeenCalledTimes(2 * 21);
    both.dequeue();
    vi.advanceTimersByTime(1000);
    // The pause that was running still calls back once for each node, but no further round begins.
    expect(run).toHaveBeenCalledTimes(2 * 22);
  });

  it("ends even without a pause", () => {
    const run = vi.fn();
    q("i").delay(10).loop().sync(run);
    vi.advanceTimersByTime(10);
    expect(run).toHaveBeenCalledOnce();
  });
});

it("runs a function that decides whether the chain continues, and defers one", () => {
  q("i")
    .sync(() => 0)
    .addClass("no");
  q("i")
    .sync((on: number) => on, 1)
    .addClass("yes");
  expect(classes()).toEqual(["yes", "yes"]);
  const run = vi.fn();
  q("i").become(0).defer(run);
  expect(run).not.toHaveBeenCalled();
  vi.advanceTimersByTime(0);
  expect(run).toHaveBeenCalledOnce();
});

it("keeps only the latest timer of a group", () => {
  const run = vi.fn();
  q.delay(100, () => run(1), "group");
  q.delay("group", () => run(2), 100);
  vi.advanceTimersByTime(100);
  expect(run).toHaveBeenCalledExactlyOnceWith(2);
  q.delay(100, run, "group");
  q.clear("group");
  q.clear(q.delay(100, run));
  vi.advanceTimersByTime(100);
  expect(run).toHaveBeenCalledOnce();
});

it("debounces and throttles", () => {
  const late = vi.fn();
  const early = vi.fn();
  const debounced = q.debounce(50, late);
  const leading = q.debounce(50, early, true);
  const throttled = q.throttle(late, 50);
  for (const call of [1, 2, 3]) {
    debounced(call);
    leading(call);
    vi.advanceTimersByTime(10);
  }
  // The last call came at 20 and the clock is at 30, so the debounced one is due at 70: not yet at
  // 69.
  vi.advanceTimersByTime(39);
  expect(late).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(late).toHaveBeenCalledExactlyOnceWith(3);
  expect(early).toHaveBeenCalledExactlyOnceWith(1);
  for (const call of [4, 5]) throttled(call);
  vi.advanceTimersByTime(50);
  // `late` serves both functions, so 3 comes from the debounced one. Of the two throttled calls,
  // the second is dropped and not made up for when the 50 are over.
  expect(late.mock.calls).toEqual([[3], [4]]);
});
