/*
 * Checks styles, visibility, sizes, positions and scrolling against the layout that the browser
 * computes. Tests start with one empty box on a page without margins, scrolled to the top, so
 * expected coordinates follow from the sizes that a test sets. Measurements refer to the window,
 * or to an element that a window property names as the scroll viewport. Style elements in the
 * head, handlers on the window and the address outlast a test, which has to undo them itself.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { q } from "./index.ts";

const box = () => q("#box");

beforeEach(() => {
  document.body.innerHTML = '<div id="box"></div>';
  document.body.style.margin = "0";
  window.scrollTo(0, 0);
});
// A viewport left behind would be an element that is no longer in the page, and later tests would
// measure that instead of the window.
afterEach(() => {
  vi.useRealTimers();
  delete window.__dovenixScrollViewport;
  delete window.__dovenixScrollViewportBleed;
});

describe("styles", () => {
  // Numbers, and strings that are just a number, get "px" unless the property takes plain numbers,
  // as `z-index` does. `lineHeight` gets it too. In a transform this is decided per function:
  // `translateX` has a unit, `scale` has none.
  it.each([
    ["width", 10, "width: 10px;"],
    ["width", "10", "width: 10px;"],
    ["width", "10em", "width: 10em;"],
    ["lineHeight", 1.5, "line-height: 1.5px;"],
    ["z-index", 5, "z-index: 5;"],
    ["fontWeight", 700, "font-weight: 700;"],
    ["order", 2, "order: 2;"],
    ["color", "red !important", "color: red !important;"],
    ["transform", { translateX: 10, scale: 2, rotate: "1deg" }, "transform: translateX(10px) scale(2) rotate(1deg);"],
    ["--rowHeight", "a", "--rowHeight: a;"],
  ])("writes %s %j", (name, value, text) => {
    expect(box().css(name, value).attr("style")).toBe(text);
  });

  it("returns computed values", () => {
    box().css({ backgroundColor: "red", "--A": "b" });
    expect([box().css("backgroundColor"), box().css(() => "--A"), box().css().backgroundColor]).toEqual([
      "rgb(255, 0, 0)",
      "b",
      "rgb(255, 0, 0)",
    ]);
    // Reading from an empty chain returns the chain itself, not undefined. The window has no
    // styles, so it gives false and one logged error, which the spy keeps out of the output.
    const none = q(".none");
    expect(none.css("width")).toBe(none);
    const warned = vi.spyOn(console, "error").mockReturnValue();
    expect(q(window).css("width")).toBe(false);
    expect(warned).toHaveBeenCalledOnce();
    warned.mockRestore();
  });

  it("can be added as rules and style elements", () => {
    q.addCSS("#box", { "font-size": "7px" }).addCSS("#box { color: rgb(1, 2, 3) }");
    expect([box().css("fontSize"), box().css("color")]).toEqual(["7px", "rgb(1, 2, 3)"]);
    expect(q("body").style("#box { width: 3px }").parentElement).toBe(document.body);
    expect([box().width(), box().noSelect().css("user-select")]).toEqual([3, "none"]);
    // The next `beforeEach` replaces only the content of the body, so a style element in the head
    // would go on styling the box.
    document.head.querySelector("style:last-of-type")?.remove();
  });

  it("keep an address within its quotes", () => {
    // On an element that isn't an image, `src` sets the background. The quote in the address must
    // be escaped, or it would end the first `url()` and start a second one.
    box().src('a"), url("b');
    expect(box()[0]?.style.backgroundImage).toBe('url("a\\"), url(\\"b")');
    expect(q("<img>").src("data:,")[0]?.src).toBe("data:,");
  });
});

it("shows and hides elements, and applies only the last request", () => {
  vi.useFakeTimers();
  const state = () => [box().css("display"), box().hasClass("show")];
  box().hide(0).show("flex");
  // This is long enough for a timer left over from `hide(0)` to fire, which would hide the box
  // again.
  vi.advanceTimersByTime(2000);
  expect(state()).toEqual(["flex", true]);
  // Without a time, `hide` removes the class at once but keeps `display` for up to a second.
  box().hide();
  expect(state()).toEqual(["flex", false]);
  vi.advanceTimersByTime(1000);
  expect(state()).toEqual(["none", false]);
  box().show().hide(0);
  vi.advanceTimersByTime(2000);
  expect(state()).toEqual(["none", false]);
});

describe("sizes", () => {
  it("of elements", () => {
    box().css({ width: 100, height: 50, padding: 5, border: "2.5px solid", margin: "1px 2px 3px 4px" });
    // With one device pixel per CSS pixel, browsers round a border of 2.5px down to 2. So the
    // width is 100 + 2 * 5 + 2 * 2 = 114, and 110 without the border.
    expect([box().width(), box().width(undefined, true), box().innerWidth()]).toEqual([114, 114, 110]);
    expect([box().verticalBorder(), box().horizontalPadding(), box().horizontalMargin()]).toEqual([4, 10, 6]);
    box().css({ boxSizing: "border-box" });
    // With `border-box`, the set sizes already include padding and border. A height of 20 is
    // possible because these take up only 14.
    expect([box().width(), box().height(undefined, true), box().height(20).height()]).toEqual([100, 50, 20]);
    expect([q(".none").width(), q(".none").top(), q(".none").offset()]).toEqual([0, undefined, undefined]);
  });

  it("of the window and the page, or of the scroll viewport that replaces it", () => {
    box().css({ width: 5000, height: 6000 });
    // `height` of the window includes a horizontal scrollbar, while `innerWidth` leaves out a
    // vertical one.
    expect([q(window).height(), q(window).innerWidth()]).toEqual([innerHeight, document.documentElement.clientWidth]);
    expect([q(document).height(), q.scrollWidth()]).toEqual([6000, 5000]);
    box().css({ width: 300, height: 300, overflow: "auto" }).html('<p style="width: 90000px; height: 80000px">');
    window.__dovenixScrollViewport = box()[0]!;
    window.__dovenixScrollViewportBleed = 30;
    // The bleed is subtracted from the content: 90000 - 30 = 89970. For the height there is only a
    // lower bound, as the default margins of the paragraph can add to it.
    expect([q(document).width(), q.scrollHeight() > 79_969, q.scrollViewport()]).toEqual([89_970, true, box()[0]]);
  });
});

describe("positions", () => {
  const tall = '<div style="height: 5000px; width: 5000px"></div>';

  it("are relative to the page, and to the visible area", () => {
    q("body").append('<div style="height: 5000px"></div>');
    box()
      .css({ position: "relative", top: 300, left: 10, height: 100 })
      .html('<p style="position: absolute; top: 7px">');
    window.scrollTo(0, 340);
    // `position` doesn't change with scrolling, but `scrollTop` of an element is its distance from
    // the visible top: 300 - 340 = -40. Of the box, which spans 300 to 400, 60 pixels remain in
    // view.
    expect([box().position(), box().bottom(), box().scrollTop()]).toEqual([{ top: 300, left: 10 }, 400, -40]);
    expect([q("p").offset()?.left, box().inViewY()]).toEqual([0, 60]);
    window.scrollTo(0, 2000);
    expect([box().inViewY(), q.scrollTop()]).toEqual([0, 2000]);
  });

  it("follow the scroll viewport and its scroll containers", () => {
    const sheet = '<div id="view" style="width: 200px; height: 200px; overflow: auto"></div>' as const;
    q("body").html(sheet);
    q("#view").append(tall).append('<div id="column" style="height: 100px; overflow: auto"></div>');
    q("#column").append('<i style="display: block; height: 30px"></i>').append(tall);
    const [view, column] = [q("#view")[0]!, q("#column")[0]!];
    // Stands in for a viewport with a scroll container inside: nodes in the column scroll with the
    // column, and null leaves all others to the viewport.
    const near = vi.fn((node: Node) => (column.contains(node) ? column : null));
    window.__dovenixScrollViewport = Object.assign(view, { verticalScrollElementFor: near });
    view.scrollTop = 200;
    expect([q("#view > div").position()?.top, q.scrollTop()]).toEqual([0, 200]);
    column.scrollTop = 20;
    // Inside the column, positions count from the start of its content, so the 200 pixels by which
    // the view is scrolled play no part: 0 - 20 = -20.
    expect([q("i").top(), q("i").scrollTop()]).toEqual([0, -20]);
    const chain = q("i");
    expect(chain.scrollTop(50)).toBe(chain);
    expect([column.scrollTop, view.scrollTop]).toEqual([50, 200]);
    expect(q.scrollTop(300)).toBeUndefined();
    // `setPageScroll` moves the page sideways, so the vertical 300 must remain.
    q.setPageScroll(40);
    expect([view.scrollTop, view.scrollLeft, q.scrollLeft()]).toEqual([300, 40, 40]);
  });

  it("are scrolled to immediately or with an easing, each direction separately", () => {
    vi.useFakeTimers();
    q("body").append(tall);
    window.scrollTo(30, 0);
    const done = vi.fn();
    const end = q.scrollHeight() - innerHeight;
    q.scrollTop(99_999, 320, "easeInQuad", done);
    vi.advanceTimersByTime(160);
    // Half of the time has passed, and `easeInQuad` squares that share: 0.5 * 0.5 is a quarter of
    // the way. The way ends at the last possible position, not at 99999.
    expect([scrollY, scrollX]).toEqual([Math.round(end / 4), 30]);
    expect(done).not.toHaveBeenCalled();
    vi.advanceTimersByTime(160);
    expect([scrollY, scrollX]).toEqual([end, 30]);
    expect(done).toHaveBeenCalledOnce();
    expect(q.scrollTop(box())).toBeUndefined();
    expect(scrollY).toBe(0);
    q("body > div").become(1).scrollTo(20, "linear", done);
    vi.advanceTimersByTime(100);
    expect(scrollY).toBe(box().bottom());
    expect(done).toHaveBeenCalledTimes(2);
  });
});

it("every easing begins at its start value and ends at its end value", () => {
  expect(Object.keys(q.easings)).toHaveLength(31);
  // The arguments are elapsed time, start value, change and duration. The third is not the end
  // value, so the end is 5 + 10 = 15.
  for (const ease of Object.values(q.easings)) expect([ease(0, 5, 10, 300), ease(300, 5, 10, 300)]).toEqual([5, 15]);
  // Values in between tell the curves apart. At a quarter of the time, `easeInOutBack` is below
  // its start, since it first swings back.
  const halves = [q.easings.easeInQuad, q.easings.easeOutCubic, q.easings.easeInOutBack, q.easings.easeOutBounce];
  expect(halves.map((ease) => ease(0.25, 0, 1, 1).toFixed(4))).toEqual(["0.0625", "0.5781", "-0.0997", "0.4727"]);
  const elastic = [q.easings.easeInElastic(0.7, 0, 1, 1), q.easings.easeInOutElastic(0.3, 0, 1, 1)];
  expect(elastic.map((value) => value.toFixed(4))).toEqual(["0.1250", "0.0239"]);
});

it("scrolls to the element named in the address, below the header", () => {
  const { href } = location;
  q("body").html(
    '<a href="#x y"></a><div style="height: 500px"></div><p id="x y"></p><div style="height: 5000px"></div>',
  );
  // `replaceState` changes the address without scrolling and without a `hashchange` event, so only
  // `hashOffset` can move the page. The id contains a space, so it is found only after "%20" has
  // been decoded.
  history.replaceState(null, "", "#x%20y");
  q("a").attr("href", "#x%20y");
  const top = q("p").top()!;
  q.hashOffset(60);
  expect(scrollY).toBe(top - 60);
  window.scrollTo(0, 0);
  // It must be cancelable, or `preventDefault` would have no effect. The handler was added by
  // `hashOffset`, because the link's `href` equals the hash in the address.
  const click = new MouseEvent("click", { cancelable: true });
  q("a").trigger("click", click);
  expect(click.defaultPrevented).toBe(true);
  q(window).trigger("hashchange");
  expect(scrollY).toBe(top - 60);
  q(window).unbind("hashchange.hash_offset load.hash_offset");
  history.replaceState(null, "", href);
});
