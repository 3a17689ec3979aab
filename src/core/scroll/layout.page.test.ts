/*
 * Checks shadows, rectangles, layout reports and growth marks in a real DOM, because the expected
 * values come from computed styles, measured boxes and observers. The tests share `host`, which is
 * created anew before each of them and removed afterwards. Where observers are involved, a test
 * waits some frames so that their reports can arrive before it counts them. The growth test uses
 * fake timers instead and moves the clock itself.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import {
  attachScrollShadows,
  createScrollActivityMarker,
  makeDecoration,
  observeLayoutChanges,
  visibleViewportRect,
} from "./index.ts";
import { rectFromSize } from "./viewport-rect.ts";

let host: HTMLElement;

beforeEach(() => {
  host = document.createElement("div");
  // Later expectations are computed from these numbers. The fixed height also keeps growing
  // children from resizing the host, which would count as a layout change.
  host.style.cssText = "position: absolute; left: 10px; top: 20px; width: 200px; height: 300px";
  document.body.append(host);
});
afterEach(() => {
  // Restored here rather than in the tests, so that a failed expectation can't leave fake timers
  // or a stubbed viewport to the next test.
  vi.useRealTimers();
  vi.unstubAllGlobals();
  host.remove();
});

/** Long enough for changes of size and content to be reported */
async function frames(): Promise<void> {
  // `requestAnimationFrame` itself is the executor, so `resolve` becomes its callback and each
  // round lasts one frame.
  for (let count = 0; count < 3; count++) await new Promise(requestAnimationFrame);
}

describe("edge shadows", () => {
  function shown(edge: string) {
    const style = getComputedStyle(host.querySelector(`.scroll-shadow-${edge}`)!);
    // A shadow is moved along one axis only, so either `e` or `f` is 0 and the sum is the signed
    // shift for both axes.
    const { e, f } = new DOMMatrix(style.transform);
    return { opacity: Number(Number(style.opacity).toFixed(4)), shift: Number((e + f).toFixed(3)) };
  }

  // With 30 of 75 pixels scrolled, the strength is 1 - 0.6² = 0.64 and the shift 112.5 × 0.36 =
  // 40.5, negative at the start. In the last case 40 pixels can scroll, so at 20 both edges hide
  // 20 and get the same strength.
  it.each([
    ["at the start", 0, 1000, 300, { opacity: 0, shift: -112.5 }, { opacity: 1, shift: 0 }],
    ["at the end", 700, 1000, 300, { opacity: 1, shift: 0 }, { opacity: 0, shift: 112.5 }],
    ["beyond the end", 900, 1000, 300, { opacity: 1, shift: 0 }, { opacity: 0, shift: 112.5 }],
    ["30 pixels from the start", 30, 1000, 300, { opacity: 0.64, shift: -40.5 }, { opacity: 1, shift: 0 }],
    [
      "when there is little to scroll",
      20,
      340,
      300,
      { opacity: 0.4622, shift: -60.5 },
      { opacity: 0.4622, shift: 60.5 },
    ],
  ])("%s", (_name, position, scrollSize, clientSize, start, end) => {
    const shadows = attachScrollShadows(host);
    shadows.update("y", position, scrollSize, clientSize);
    expect(shown("top")).toEqual(start);
    expect(shown("bottom")).toEqual(end);
    shadows.update("x", position, scrollSize, clientSize);
    expect(shown("left")).toEqual(start);
    expect(shown("right")).toEqual(end);
  });

  it("are hidden if nothing can scroll, and only write styles that change", async () => {
    const shadows = attachScrollShadows(host);
    const frame = host.querySelector<HTMLElement>(".scroll-shadow-axis-y")!;
    // The browser may return a fraction like 1/3 in another form, so comparing with the element's
    // own style could cause needless writes.
    const place = { left: 1 / 3, top: 0, width: 100.25, height: 50 };
    const writes: MutationRecord[] = [];
    const observer = new MutationObserver((records) => writes.push(...records));
    // Nothing to scroll, an area without size, and 40 pixels to scroll.
    const isHidden = [
      [0, 300, 300],
      [50, 1000, 0],
      [20, 340, 300],
    ].map(([position, scrollSize, clientSize]) => {
      shadows.update("y", position!, scrollSize!, clientSize!, place);
      return frame.hidden;
    });
    expect(isHidden).toEqual([true, true, false]);
    expect(frame.getBoundingClientRect()).toMatchObject({ top: 20, width: 100.25, height: 50 });
    // Observing starts after the first drawing, so only writes of the identical second update
    // would be recorded.
    observer.observe(host, { attributes: true, subtree: true });
    shadows.update("y", 20, 340, 300, place);
    await frames();
    expect(writes).toEqual([]);
    observer.disconnect();
    shadows.destroy();
    expect(host.childElementCount).toBe(0);
  });

  it("are measured correctly in a scaled layer", () => {
    host.style.transformOrigin = "0 0";
    host.style.transform = "scale(0.5)";
    const { measure } = attachScrollShadows(host);
    // On screen the layer spans 10 to 110 and 20 to 170. The rectangle is cut to 20–60 and 20–70,
    // then doubled into layer pixels: 40 becomes 80, and 50 becomes 100.
    const inside = measure({ left: 20, top: 0, right: 60, bottom: 70 });
    expect(inside).toEqual({ left: 20, top: 0, width: 80, height: 100 });
    expect(measure({ left: 500, top: 500, right: 600, bottom: 600 })).toMatchObject({ width: 0, height: 0 });
  });
});

it("determines the visible part of the page", () => {
  const { clientHeight, clientWidth } = document.documentElement;
  expect(visibleViewportRect()).toEqual(rectFromSize(clientWidth, clientHeight));
  vi.stubGlobal("visualViewport", { offsetLeft: 50, offsetTop: -5, width: 100, height: 1e6 });
  expect(visibleViewportRect()).toEqual({
    left: 50,
    top: 0,
    right: 150,
    bottom: clientHeight,
    width: 100,
    height: clientHeight,
  });
  vi.stubGlobal("visualViewport", null);
  expect(visibleViewportRect()).toEqual(rectFromSize(clientWidth, clientHeight));
});

describe("observeLayoutChanges", () => {
  it("reports sizes, texts, classes and loaded pictures, but not decoration or the ignored element", async () => {
    host.innerHTML = "<p>one <b>two</b></p><img alt=''><section><i></i></section>";
    const [paragraph, , ignored] = [...host.children] as HTMLElement[];
    const outside = document.body.appendChild(document.createElement("div"));
    const shadow = makeDecoration("shadow");
    const onChange = vi.fn();
    const stop = observeLayoutChanges(host, onChange, [outside, null], ignored);
    // The first wait lets reports of earlier changes arrive before the count is cleared.
    const callsAfter = async (change: () => void) => {
      await frames();
      onChange.mockClear();
      change();
      await frames();
      return onChange.mock.calls.length;
    };

    const seen: Record<string, () => void> = {
      text: () => paragraph!.querySelector("b")!.firstChild!.replaceWith("three"),
      characters: () => Object.assign(paragraph!.firstChild!, { data: "more" }),
      class: () => paragraph!.classList.add("new"),
      "size of a child": () => Object.assign(document.body.style, { font: "30px serif" }),
      "size of an extra element": () => Object.assign(outside.style, { height: "50px" }),
      // Load events don't bubble, so this is only noticed by a capturing listener on the host.
      picture: () => host.querySelector("img")!.dispatchEvent(new Event("load")),
      "new child": () => host.append(document.createElement("p")),
    };
    for (const [name, change] of Object.entries(seen)) expect(await callsAfter(change), name).toBeGreaterThan(0);
    // The order matters: the decoration has to be in the host before its style changes and it is
    // removed.
    const unseen: Record<string, () => void> = {
      "decoration comes": () => host.append(shadow),
      "decoration changes": () => Object.assign(shadow.style, { height: "50px" }),
      "decoration goes": () => shadow.remove(),
      "ignored element": () => ignored!.replaceChildren("text", document.createElement("p")),
      "ignored size": () => Object.assign(ignored!.style, { height: "50px" }),
    };
    for (const [name, change] of Object.entries(unseen)) expect(await callsAfter(change), name).toBe(0);

    stop();
    for (const [name, change] of Object.entries(seen)) expect(await callsAfter(change), name).toBe(0);
    document.body.removeAttribute("style");
    outside.remove();
  });
});

it("marks growth until a second after it has ended", () => {
  vi.useFakeTimers();
  const marker = createScrollActivityMarker(host, "grows");
  const flagAfter = (value: number, mark = true) => {
    marker.update(host, "y", value, mark);
    return host.classList.contains("grows");
  };
  // The first value has nothing to compare with, and 90 is no growth. The unmarked 110 is still
  // remembered, so 120 counts as growth.
  expect([flagAfter(100), flagAfter(90), flagAfter(110, false), flagAfter(120)]).toEqual([false, false, false, true]);
  marker.update(host, "x", 500, true);
  marker.update(null, "x", 500, true);
  vi.advanceTimersByTime(600);
  // Growth at 600 ms restarts the second, which now ends at 1600 ms. The shrinking at 1200 ms
  // doesn't extend it, so the class goes 400 ms later.
  flagAfter(130);
  vi.advanceTimersByTime(600);
  flagAfter(50);
  expect(host.className).toBe("grows");
  vi.advanceTimersByTime(400);
  expect(host.className).toBe("");
  // Grows from the remembered 50, so the class is set again and `destroy` has to remove it without
  // waiting for the timer.
  flagAfter(60);
  marker.destroy();
  expect(host.className).toBe("");
});
