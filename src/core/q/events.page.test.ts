import { beforeEach, describe, expect, it, vi } from "vitest";
import { q } from "./index.ts";

beforeEach(() => {
  document.body.innerHTML = "<p><button></button><button></button></p>";
});

describe("handlers", () => {
  it("run with their element as `this`, those of ancestors first", () => {
    const order: unknown[] = [];
    const button = q("button")[0]!;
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

  it("are taken off by namespace, or all that a type remembers", () => {
    const calls: string[] = [];
    const node = q("p").on("click keyup", () => calls.push("first"));
    node.on("click", () => calls.push("second"));
    node.on("click.a click.b.c", () => calls.push("spaces"));
    node.unbind("click.a .b").trigger("click");
    expect(calls.splice(0)).toEqual(["first", "second", "spaces"]);
    node.unbind("click").trigger("click").trigger("keyup");
    expect(calls).toEqual(["first", "first"]);
    q("button").unbind("click");
  });

  it("bound again and again under one name run once after each unbinding", () => {
    const run = vi.fn();
    for (let round = 0; round < 10; round++) q(window).unbind("click.notice").on("click.notice", run);
    q("p").trigger("click");
    expect(run).toHaveBeenCalledOnce();
    q(window).unbind("click.notice");
  });
});

describe("shortcuts", () => {
  it("bind a handler, or fire the event on every entry", () => {
    const run = vi.fn();
    q("button").change(run).keyup(run).keyup();
    expect(run).toHaveBeenCalledTimes(2);
    q("button").trigger("change");
    expect(run.mock.contexts).toEqual([...q("button").get(), ...q("button").get()]);
    q("p").trigger("change.space");
    expect(run).toHaveBeenCalledTimes(4);
  });

  it("use the first element's own operation where it has one", () => {
    const run = vi.fn();
    q("button").click(run).focus().click();
    expect(document.activeElement).toBe(q("button")[0]);
    expect(run).toHaveBeenCalledOnce();
    expect(q(".none").focus().length).toBe(0);
  });
});
