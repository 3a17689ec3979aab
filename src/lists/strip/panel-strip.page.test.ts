import "../../core/styles/base.css";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { definePanelStrip, type PanelStrip } from "./index.ts";

const { body } = document;
let strip: PanelStrip;
let tearDown: () => void;

beforeEach(async () => {
  await page.viewport(1280, 800);
  localStorage.clear();
  const element = document.createElement("dovenix-panel-strip");
  element.id = "menuStack";
  element.style.cssText = "position: absolute; inset: 0 auto auto 0; width: 980px; height: 600px; transition: none";
  element.setAttribute("pinch-zoom", "");
  body.append(element);
  tearDown = definePanelStrip();
  strip = element;
});
afterEach(() => {
  tearDown();
  body.replaceChildren();
  body.removeAttribute("class");
});

function makePanel(name = "", width = 280, height = 500): HTMLElement {
  const panel = document.createElement("section");
  panel.textContent = name;
  panel.style.cssText = `width: ${width}px; height: ${height}px; transition: none`;
  return panel;
}

async function fill(count: number, height?: number): Promise<HTMLElement[]> {
  const panels = Array.from({ length: count }, (_, index) => makePanel(`panel ${index}`, 280, height));
  await strip.insertPanels(panels, "instant", false);
  return panels;
}

async function frames(count = 2): Promise<void> {
  for (let index = 0; index < count; index++) await new Promise(requestAnimationFrame);
}

const left = (element: Element) => Math.round(element.getBoundingClientRect().left * 10) / 10;
const names = () => strip.panels.map(({ textContent }) => textContent).join();

describe("panels", () => {
  it("are centered, or scrolled to the end if there isn't enough room", async () => {
    // Measured from the edge of the sheet: the first 20 px of each panel are its gutter.
    const panels = await fill(2);
    expect(panels.map(left)).toEqual([200, 480]);
    panels.push(...(await fill(2)));
    expect(panels.map(left)).toEqual([-160, 120, 400, 680]);
    strip.removePanel(panels[1]!);
    expect(panels[1]!.isConnected).toBe(false);
    await expect.poll(() => left(panels[0]!)).toBe(60);
  });

  it("are all refused if one of them is invalid", async () => {
    const [panel] = await fill(1);
    const fresh = makePanel();
    expect(() => strip.insertPanels([fresh, fresh], "ordinary")).toThrow(TypeError);
    expect(() => strip.insertPanels([fresh, panel!], "ordinary")).toThrow(TypeError);
    expect(() => strip.appendPanel(fresh, { mode: "reserved" as "instant" })).toThrow(TypeError);
    expect(strip.panels).toEqual([panel]);
    const detached = document.createElement("dovenix-panel-strip");
    expect(() => detached.appendPanel(fresh)).toThrow("Connect the panel strip before inserting panels");
    strip.removePanel(body);
    expect(body.isConnected).toBe(true);
  });

  it("can be added and removed by other code", async () => {
    const panel = makePanel("new");
    panel.slot = "mine";
    strip.append(panel);
    await frames();
    expect([strip.panels, left(panel)]).toEqual([[panel], 340]);
    body.append(panel);
    await frames();
    expect([strip.panels, panel.slot, strip.state?.panels]).toEqual([[], "mine", []]);
  });

  it("fade and slide in, without leaving any styles behind", async () => {
    const panel = makePanel();
    panel.innerHTML = "<h2 data-panel-bar></h2><p data-panel-body style='opacity: 0.9'></p>";
    const [bar, content] = [...panel.children] as HTMLElement[];
    const settled = strip.appendPanel(panel, { mode: "sequence" });
    await expect.poll(() => content!.style.transform, { interval: 5 }).toMatch(/translateY\(-\d/);
    expect([content!.style.transition, bar!.style.opacity]).toEqual(["none", "0"]);
    expect(await settled).toEqual({ cancelled: false });
    expect([content!.getAttribute("style"), bar!.getAttribute("style") || ""]).toEqual(["opacity: 0.9;", ""]);
  });

  it("use the room that was reserved for them", async () => {
    await fill(1);
    const [first, second] = [strip.reservePanel(280), strip.reservePanel(280)];
    expect(await first.ready).toEqual({ cancelled: false });
    const late = makePanel("late");
    await strip.appendPanel(late, { mode: "instant" });
    const early = makePanel("early");
    expect(first.append(early, { mode: "instant", effects: false })).toBe(true);
    expect([first.append(makePanel()), names()]).toEqual([false, "panel 0,early,late"]);
    first.cancel();
    second.cancel();
    expect([second.append(makePanel()), strip.state?.panels.length]).toEqual([false, 3]);
    const third = strip.reservePanel(100);
    strip.clear();
    expect([await third.ready, strip.children.length]).toEqual([{ cancelled: true }, 0]);
    expect(() => strip.reservePanel(-1)).toThrow(RangeError);
  });

  it("keep their order when the strip moves in the document, and resolve pending promises when it is removed", async () => {
    await fill(2);
    const waiting = strip.appendPanel(makePanel("new"), { mode: "ordinary" });
    strip.remove();
    expect([await waiting, await strip.whenSettled()]).toEqual([{ cancelled: true }, { cancelled: true }]);
    body.append(strip);
    expect([names(), await strip.whenSettled()]).toEqual(["panel 0,panel 1,new", { cancelled: false }]);
  });
});

describe("the row", () => {
  it.each(["ordinary", "sequence"] as const)(
    "glides to its new place even if the new panel gets the focus (%s)",
    async (mode) => {
      const [first] = await fill(4);
      const panel = makePanel("new");
      panel.tabIndex = 0;
      const before = left(first!);
      void strip.appendPanel(panel, { mode, effects: false });
      void strip.presentPanel(panel, { mode, effects: false });
      panel.focus();
      const places: number[] = [];
      // After the frame's own callbacks, as on the screen
      for (let index = 0; index < 8; index++) {
        await frames(1);
        await new Promise((resolve) => setTimeout(resolve));
        places.push(left(first!));
      }
      expect(Math.abs(places[0]! - before)).toBeLessThan(120);
      expect(places).toEqual([...places].sort((one, other) => other - one));
      await strip.whenSettled();
      expect(left(panel)).toBe(680);
    },
  );

  it("doesn't move when one panel replaces another", async () => {
    const [first, , , last] = await fill(4);
    strip.removePanel(last!);
    void strip.appendPanel(makePanel(), { mode: "ordinary", effects: false });
    for (let index = 0; index < 5; index++) {
      await frames(1);
      await new Promise((resolve) => setTimeout(resolve));
      // Without the animation, it would jump by 160 pixels. If frames are late, it may move by a few pixels.
      expect(Math.abs(left(first!) + 160)).toBeLessThan(40);
    }
  });

  it("follows changes of the window's size without a jump", async () => {
    const panels = await fill(4);
    for (const width of [340, 900, 1150, 1240, 700]) {
      strip.style.width = `${width}px`;
      panels[0]!.style.width = `${width < 400 ? 200 : 280}px`;
      await frames();
      const expected = width < 1140 ? width - 300 : (width - 1140) / 2 + 840;
      expect([width, left(panels[3]!)]).toEqual([width, expected]);
    }
    await strip.reveal(panels[1]!, { align: "start" });
    const place = left(panels[1]!);
    strip.style.width = "720px";
    await frames();
    expect(left(panels[1]!)).toBe(place);
  });

  it("never overrides the scroll position while the user scrolls", async () => {
    const panels = await fill(8);
    const { viewport } = strip;
    const request = strip.requestToken();
    void strip.reveal(panels[0]!);
    await frames(3);
    viewport.dispatchEvent(new WheelEvent("wheel", { deltaX: 10 }));
    expect([strip.isRequestCurrent(request), strip.isRequestCurrent(strip.requestToken())]).toEqual([false, true]);
    // Slow scrolling, one pixel per frame, while the entry animation of a panel requests frames
    void strip.presentPanel(panels[7]!);
    await frames(3);
    viewport.scrollLeft = 700;
    await frames();
    const seen: number[] = [];
    for (let index = 1; index < 6; index++) {
      viewport.scrollLeft = 700 + index;
      await frames(1);
      seen.push(viewport.scrollLeft);
    }
    expect([seen, strip.state!.active]).toEqual([[701, 702, 703, 704, 705], true]);
    expect(strip.isRequestCurrent({ strip: document.createElement("dovenix-panel-strip"), revision: 0 })).toBe(false);
  });

  it("draws nothing while nothing moves", async () => {
    await fill(6);
    await frames(4);
    const drawn = vi.fn();
    strip.addEventListener("panel-strip-change", drawn);
    const requested = vi.spyOn(window, "requestAnimationFrame");
    await new Promise((resolve) => setTimeout(resolve, 200));
    expect([drawn.mock.calls.length, requested.mock.calls.length]).toEqual([0, 0]);
    requested.mockRestore();
  });
});

describe("zoom", () => {
  function touch(type: string, ...points: [x: number, y: number][]): TouchEvent {
    const touches = points.map(
      ([clientX, clientY], identifier) => new Touch({ identifier, target: strip.viewport, clientX, clientY }),
    );
    const event = new TouchEvent(type, { touches, bubbles: true, cancelable: true, composed: true });
    strip.viewport.dispatchEvent(event);
    return event;
  }

  it("shows the row at half its size, and returns to full size at a clicked point", async () => {
    const panels = await fill(8, 2000);
    strip.viewport.scrollTop = 600;
    expect(touch("touchstart", [300, 300], [500, 300]).defaultPrevented).toBe(true);
    touch("touchmove", [355, 300], [445, 300]);
    touch("touchend");
    await strip.whenSettled();
    expect(panels[0]!.getBoundingClientRect().width).toBeCloseTo(140, 0);
    // The space above and below the content keeps its size: 8 + 2000 / 2 + 24.
    expect(strip.viewport.scrollHeight).toBe(1032);
    const clicked = vi.fn();
    panels[4]!.addEventListener("click", clicked);
    const box = panels[4]!.getBoundingClientRect();
    panels[4]!.dispatchEvent(new MouseEvent("click", { detail: 1, bubbles: true, composed: true }));
    expect(clicked).not.toHaveBeenCalled();
    touch("touchstart", [300, 300]);
    touch("touchend");
    panels[4]!.dispatchEvent(
      new MouseEvent("click", { detail: 1, bubbles: true, composed: true, clientX: box.left + 70, clientY: 300 }),
    );
    await strip.whenSettled();
    expect([clicked.mock.calls.length, strip.state!.scale]).toEqual([0, 1]);
    expect(panels[4]!.getBoundingClientRect().left + 140).toBeCloseTo(480, 0);
  });
});

describe("scroll bars", () => {
  const bar = (axis: string) => strip.shadowRoot!.querySelector<HTMLElement>(`.bar-${axis}`)!;
  const pointer = (type: string, target: Element, init: PointerEventInit) =>
    target.dispatchEvent(
      new PointerEvent(type, { bubbles: true, composed: true, cancelable: true, pointerId: 1, ...init }),
    );

  it("show what can be scrolled, and scroll it", async () => {
    await fill(3);
    expect([bar("x").hidden, bar("y").hidden]).toEqual([true, true]);
    await fill(5, 2000);
    const track = bar("x");
    track.setPointerCapture = () => {};
    expect(track.hidden).toBe(false);
    const { left: start, width } = track.getBoundingClientRect();
    const thumb = track.firstElementChild!;
    pointer("pointerdown", track, { button: 2, clientX: start + 200 });
    expect(left(thumb)).toBeGreaterThan(start + 200);
    // Next to the thumb: the thumb's center moves to the pointer.
    pointer("pointerdown", track, { button: 0, clientX: start + width / 2 });
    const box = thumb.getBoundingClientRect();
    expect(box.left + box.width / 2).toBeCloseTo(start + width / 2, -0.5);
    pointer("pointermove", track, { clientX: -500 });
    expect(strip.scrollPort.scrollLeft).toBe(0);
    pointer("pointerup", track, {});
    pointer("pointermove", track, { clientX: 500 });
    expect(strip.scrollPort.scrollLeft).toBe(0);
    bar("y").dispatchEvent(new WheelEvent("wheel", { deltaX: 60, deltaY: 240, bubbles: true }));
    expect([strip.scrollPort.scrollLeft, strip.scrollPort.scrollTop]).toEqual([60, 240]);
  });
});

it("scrolls whole panels into view while the Tab key moves the focus", async () => {
  const panels = await fill(6);
  for (const panel of panels) panel.append(document.createElement("button"));
  await strip.reveal(panels[0]!, { align: "start" });
  panels[0]!.querySelector("button")!.focus();
  for (let index = 0; index < 4; index++) await userEvent.keyboard("{Tab}");
  await strip.whenSettled();
  const { left: start, right } = panels[4]!.getBoundingClientRect();
  expect([document.activeElement, start >= -20, right <= 980]).toEqual([panels[4]!.lastChild, true, true]);
  expect([document.scrollingElement!.scrollLeft, strip.scrollLeft]).toEqual([0, 0]);
  // This also works while the row is scrolling to another panel, which would move this one out of view.
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
  void strip.reveal(panels[0]!, { align: "start" });
  panels[4]!.querySelector("button")!.focus();
  await strip.whenSettled();
  expect(panels[4]!.getBoundingClientRect().right).toBeLessThanOrEqual(980);
});

it("removes the focus after a press on plain text, and keeps the selected text", async () => {
  const [panel] = await fill(1);
  panel!.innerHTML = "<span>Address</span>";
  await userEvent.dblClick(panel!.firstElementChild!);
  expect([document.activeElement, getSelection()!.toString()]).toEqual([body, "Address"]);
});
