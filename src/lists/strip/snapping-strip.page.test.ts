import "../../core/styles/base.css";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { definePanelStrip, type PanelStrip, setColumnSnapEnabled } from "./index.ts";

const { body } = document;
let strip: PanelStrip;
let tearDown: () => void;
let panels: HTMLElement[];

/** A phone with six lists that are 460 px wide and taller than the screen. The last one is centered. */
beforeEach(async () => {
  await page.viewport(500, 800);
  localStorage.clear();
  const element = document.createElement("dovenix-panel-strip");
  element.id = "menuStack";
  element.style.cssText = "position: fixed; inset: 0; transition: none";
  body.append(element);
  tearDown = definePanelStrip();
  strip = element;
  panels = Array.from({ length: 6 }, (_, index) => {
    const panel = document.createElement("section");
    panel.style.cssText = "width: 460px; height: 3000px; transition: none";
    panel.innerHTML = `<a href="#${index}" style="display: block">Row</a><p><input></p>`;
    return panel;
  });
  await strip.insertPanels(panels, "instant", false);
  await setColumnSnapEnabled(true);
});
afterEach(() => {
  tearDown();
  body.replaceChildren();
  body.removeAttribute("class");
});

/** Returns the index of the centered list, or a fraction between two lists. */
const inMiddle = () => {
  const { left, width } = panels[0]!.getBoundingClientRect();
  // The first 16 px of each list are its gutter, so the rest of it is centered.
  return Number(((242 - left - width / 2) / 460).toFixed(3));
};
const scrollerOf = (index: number) => strip.verticalScrollElementFor(panels[index]!.querySelector("a")!)!;

function touch(type: string, target: Element, ...points: (readonly [x: number, y: number])[]): TouchEvent {
  const touches = points.map(([clientX, clientY], identifier) => new Touch({ identifier, target, clientX, clientY }));
  const event = new TouchEvent(type, { touches, bubbles: true, cancelable: true, composed: true });
  target.dispatchEvent(event);
  return event;
}

function wheel(deltaX: number, deltaY: number, more: WheelEventInit = {}): boolean {
  const event = new WheelEvent("wheel", { deltaX, deltaY, bubbles: true, cancelable: true, composed: true, ...more });
  panels[0]!.dispatchEvent(event);
  return event.defaultPrevented;
}

describe("a finger", () => {
  it("pans the row, and flings it to the next list", async () => {
    expect(inMiddle()).toBe(5);
    const row = panels[5]!.querySelector("a")!;
    const clicked = vi.fn((event: Event) => event.preventDefault());
    row.addEventListener("click", clicked);
    touch("touchstart", row, [100, 100]);
    // Taps can slip that far
    expect(touch("touchmove", row, [108, 104]).defaultPrevented).toBe(false);
    // 10 px every 16 ms, even if the machine is busy
    let now = performance.now();
    const clock = vi.spyOn(performance, "now").mockImplementation(() => now);
    for (let x = 110; x <= 150; x += 10) {
      now += 16;
      expect(touch("touchmove", row, [x, 104]).defaultPrevented).toBe(true);
    }
    expect(inMiddle()).toBeCloseTo(5 - 50 / 460, 2);
    expect(touch("touchend", row).defaultPrevented).toBe(true);
    clock.mockRestore();
    row.dispatchEvent(new MouseEvent("click", { detail: 1, bubbles: true, cancelable: true, composed: true }));
    expect(clicked).not.toHaveBeenCalled();
    await strip.whenSettled();
    expect(inMiddle()).toBe(4);
    row.click();
    expect(clicked).toHaveBeenCalledOnce();
  });

  it.each([
    ["scrolls a list as the browser does", [[100, 130]]],
    ["that is taken by a dragged row pans nothing", [[130, 100]]],
  ] as const)("%s", async (name, moves) => {
    const row = panels[5]!.querySelector("a")!;
    const isDrag = name.includes("dragged");
    const options = { capture: true, once: true, passive: false };
    if (isDrag) window.addEventListener("touchmove", (event) => event.preventDefault(), options);
    touch("touchstart", row, [100, 100]);
    for (const move of moves) expect(touch("touchmove", row, [...move]).defaultPrevented).toBe(isDrag);
    touch("touchend", row);
    await strip.whenSettled();
    expect(inMiddle()).toBe(5);
  });

  it.each([
    ["snaps", "taps", () => Object.assign(strip.scrollPort, { scrollLeft: 100 }), 0],
    ["scrolls to an opened list", "taps", () => strip.reveal(panels[2]!), 2],
    ["scrolls to an opened list", "scrolls down", () => strip.reveal(panels[2]!), 2],
  ] as const)("stops a row that %s, which continues when the finger %s", async (_name, act, start, target) => {
    const request = strip.requestToken();
    void start();
    await new Promise(requestAnimationFrame);
    touch("touchstart", panels[0]!, [100, 100]);
    expect(strip.isRequestCurrent(request)).toBe(false);
    const held = inMiddle();
    await new Promise(requestAnimationFrame);
    expect(inMiddle()).toBe(held);
    touch(act === "taps" ? "touchend" : "touchmove", panels[0]!, ...(act === "taps" ? [] : [[100, 50] as const]));
    await strip.whenSettled();
    expect(inMiddle()).toBe(target);
  });
});

it("follows a wheel that scrolls sideways, and comes to rest on a list", async () => {
  expect([wheel(-300, 20), wheel(0, -100, { shiftKey: true })]).toEqual([true, true]);
  expect(inMiddle()).toBeCloseTo(5 - 400 / 460, 2);
  expect(wheel(0, 200)).toBe(false);
  await strip.whenSettled();
  expect(inMiddle()).toBe(4);
  wheel(-6, 0, { deltaMode: WheelEvent.DOM_DELTA_LINE });
  await expect.poll(inMiddle).toBe(4);
});

it("moves from list to list with the keyboard, but not while the user is typing", async () => {
  strip.viewport.focus();
  const after = async (keys: string) => {
    await userEvent.keyboard(keys);
    await strip.whenSettled();
    return [inMiddle(), scrollerOf(Math.round(inMiddle())).scrollTop];
  };
  expect(await after("{ArrowLeft}")).toEqual([4, 0]);
  expect(await after("{Home}")).toEqual([0, 0]);
  expect(await after("{ArrowRight}")).toEqual([1, 0]);
  expect(await after("{PageDown}")).toEqual([1, 720]);
  expect(await after("{ArrowDown}{Shift>} {/Shift}")).toEqual([1, 40]);
  expect(await after("{End}")).toEqual([5, 0]);
  panels[5]!.querySelector("input")!.focus();
  expect(await after("{Home}{ArrowLeft}")).toEqual([5, 0]);
});

it("centers a list that gets the focus or is revealed", async () => {
  panels[1]!.querySelector("input")!.focus();
  await strip.whenSettled();
  expect([inMiddle(), strip.viewport.scrollLeft]).toEqual([1, 0]);
  await strip.reveal(panels[2]!);
  expect(inMiddle()).toBe(2);
});

it("stays at its list when the focus only returns to another one", async () => {
  const field = panels[1]!.querySelector("input")!;
  field.focus();
  strip.scrollPort.scrollLeft = 4 * 460;
  await strip.whenSettled();
  // When the window gets the focus again
  for (const type of ["focusout", "focusin"]) {
    field.dispatchEvent(new FocusEvent(type, { bubbles: true, composed: true }));
  }
  // When a focused row was moved
  panels[1]!.append(field);
  field.focus();
  await strip.whenSettled();
  expect(inMiddle()).toBe(4);
  panels[0]!.querySelector("input")!.focus();
  field.focus();
  await strip.whenSettled();
  expect(inMiddle()).toBe(1);
});

it("keeps the scroll position of each list, and uses that of the centered list for the whole row", async () => {
  const scrolled = vi.fn();
  window.addEventListener("dovenix-viewport-scroll", scrolled);
  scrollerOf(5).scrollTop = 700;
  scrollerOf(4).scrollTop = 300;
  await expect.poll(() => scrolled.mock.calls.length).toBeGreaterThan(1);
  window.removeEventListener("dovenix-viewport-scroll", scrolled);
  expect([strip.scrollPort.scrollTop, strip.scrollPort.verticalFor(panels[4]!)]).toEqual([700, scrollerOf(4)]);

  await setColumnSnapEnabled(false);
  expect([inMiddle(), strip.viewport.scrollTop, scrollerOf(4)]).toEqual([expect.closeTo(5, 1), 700, strip.viewport]);
  expect([strip.scrollPort.verticalFor(panels[4]!), strip.scrollPort.beginPan()]).toEqual([null, false]);
  strip.viewport.scrollTop = 800;
  await setColumnSnapEnabled(true);
  expect([0, 4, 5].map((index) => scrollerOf(index).scrollTop)).toEqual([0, 300, 800]);
});

it("keeps the scroll positions of sticky lists when a phone is turned and turned back", async () => {
  body.classList.add("sticky");
  scrollerOf(4).scrollTop = 300;
  scrollerOf(5).scrollTop = 700;
  await setColumnSnapEnabled(false);
  expect([0, 4, 5].map((index) => strip.places.topOf(panels[index]!))).toEqual([0, 300, 700]);
  await setColumnSnapEnabled(true);
  expect([0, 4, 5].map((index) => scrollerOf(index).scrollTop)).toEqual([0, 300, 700]);
});

it.each(["moving", "still"])("shows the same list after the width of the lists has changed (%s)", async (motion) => {
  strip.toggleAttribute("reduced-motion", motion === "still");
  strip.scrollPort.scrollLeft = 2 * 460;
  await strip.whenSettled();
  for (const [width, snaps] of [
    [280, false],
    [460, true],
  ] as const) {
    for (const panel of panels) panel.style.width = `${width}px`;
    await setColumnSnapEnabled(snaps);
    await vi.waitFor(() => {
      const { left } = panels[2]!.getBoundingClientRect();
      expect([width, left + width / 2]).toEqual([width, expect.closeTo(242, 0)]);
    });
  }
});

it("shows the list with the focused text field after a phone was turned", async () => {
  await setColumnSnapEnabled(false);
  for (const panel of panels) panel.style.width = "60px";
  await expect.poll(() => strip.state!.maximum).toBe(0);
  panels[1]!.querySelector("input")!.focus();
  for (const panel of panels) panel.style.width = "460px";
  await setColumnSnapEnabled(true);
  await expect.poll(inMiddle).toBe(1);
});
