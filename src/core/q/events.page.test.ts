/*
 * Checks how handlers are bound, removed and triggered, on two buttons in a paragraph that are
 * built anew before each test. Bindings are kept per node, so new elements start without any. The
 * window stays the same, so a test that binds to it must also unbind.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { q } from "./index.ts";

beforeEach(() => {
  document.body.innerHTML = "<p><button></button><button></button></p>";
});

describe("handlers", () => {
  it("are called with their element as `this`, those of ancestors first", () => {
    const order: unknown[] = [];
    const button = q("button")[0]!;
    // Although added first, this listener runs last: `bind` listens in the capture phase, and at
    // the target itself capturing listeners go first.
    button.addEventListener("click", () => order.push("own"));
    q("p").on("click", () => order.push("parent"));
    q(button).bind("click", function (event) {
      order.push(this, event.target);
      return false;
    });
    const event = new MouseEvent("click", { cancelable: true, bubbles: true });
    q(button).trigger("click", event);
    expect(order).toEqual(["parent", button, button, "own"]);
    expect(event.defaultPrevented).toBe(false);
  });

  it("are removed by namespace, or all of a type", () => {
    const calls: string[] = [];
    const node = q("p").on("click keyup", () => calls.push("first"));
    node.on("click", () => calls.push("second"));
    node.on("click.a click.b.c", () => calls.push("spaces"));
    // `click.a` and `click.b` share one listener, which therefore runs once per event and stays
    // while either name needs it. `.b` has an empty type and matches no binding.
    node.unbind("click.a .b").trigger("click");
    expect(calls.splice(0)).toEqual(["first", "second", "spaces"]);
    node.unbind("click").trigger("click").trigger("keyup");
    // Under plain `click`, the second handler replaced the first in the node's memory, so `unbind`
    // removes the second and the first still runs.
    expect(calls).toEqual(["first", "first"]);
    q("button").unbind("click");
  });

  it("that are repeatedly bound and unbound under one name run only once", () => {
    const run = vi.fn();
    // Each `on` wraps `run` in a new listener, so without `unbind` ten of them would run.
    for (let round = 0; round < 10; round++) q(window).unbind("click.notice").on("click.notice", run);
    q("p").trigger("click");
    expect(run).toHaveBeenCalledOnce();
    q(window).unbind("click.notice");
  });
});

describe("shortcuts", () => {
  it("bind a handler, or trigger the event on every entry", () => {
    const run = vi.fn();
    q("button").change(run).keyup(run).keyup();
    expect(run).toHaveBeenCalledTimes(2);
    q("button").trigger("change");
    expect(run.mock.contexts).toEqual([...q("button").get(), ...q("button").get()]);
    // `trigger` doesn't split names: this event has the type "change.space", for which nothing
    // listens.
    q("p").trigger("change.space");
    expect(run).toHaveBeenCalledTimes(4);
  });

  it("call the element's own method on the first entry if there is one", () => {
    const run = vi.fn();
    q("button").click(run).focus().click();
    expect(document.activeElement).toBe(q("button")[0]);
    expect(run).toHaveBeenCalledOnce();
    expect(q(".none").focus().length).toBe(0);
  });
});
