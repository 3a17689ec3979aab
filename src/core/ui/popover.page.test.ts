import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { page } from "vitest/browser";
import "../styles/base.css";
import { AnchoredPopover, createPopoverFrame, type PopoverOptions } from "./popover.ts";
import { showAsNotice, showOnTop } from "./top-layer.ts";

let popover: AnchoredPopover;

/**
 * Opens a frame with content of the given height at an anchor of 100 × 20 px. Returns its position, undefined if it
 * isn't visible.
 */
function open(left: number, top: number, height: number, options?: PopoverOptions, holder = ""): unknown {
  document.body.innerHTML = `<p class="captureHolder">${holder}<b id="anchor" style="transition: none; position: fixed; width: 100px; height: 20px; left: ${left}px; top: ${top}px"></b></p>`;
  const { frame, scroll } = createPopoverFrame("list", "Folders");
  scroll.innerHTML = `<div style="height: ${height}px"></div>`;
  document.body.append(frame);
  popover = new AnchoredPopover(options);
  popover.open(frame, document.getElementById("anchor")!);
  return place();
}

function place(): unknown {
  const frame = popover.frame!;
  if (!frame.checkVisibility({ visibilityProperty: true })) return undefined;
  const { height, left, top, width } = frame.getBoundingClientRect();
  return [left, top, width, height, frame.classList.contains("above")];
}

beforeEach(() => page.viewport(1000, 800));
afterEach(() => popover?.close());

it.each<[rule: string, expected: unknown, ...given: Parameters<typeof open>]>([
  ["below its anchor", [50, 124, 430, 300, false], 50, 100, 300],
  ["above its anchor if there is only room there", [50, 376, 430, 300, true], 50, 680, 300],
  ["below its anchor if a few rows fit there, and scrolls", [50, 618, 430, 170, false], 50, 594, 300],
  ["within the window's margin", [558, 124, 430, 300, false], 950, 100, 300],
  [
    "at the end of its anchor if there is no room at the start",
    [420, 124, 430, 300, false],
    750,
    100,
    300,
    { flipHorizontal: true },
  ],
  [
    "centered on its anchor",
    [400, 130, 200, 50, false],
    450,
    100,
    50,
    { centerHorizontal: true, width: 200, anchorGap: 10 },
  ],
  [
    "above the label of its field",
    [50, 346, 430, 300, true],
    50,
    680,
    300,
    {},
    `<i class="label" style="position: fixed; top: 650px">Tags</i>`,
  ],
  [
    "below the buttons of its field",
    [50, 154, 430, 300, false],
    50,
    100,
    300,
    {},
    `<i data-stays-in-sight style="position: fixed; top: 120px; height: 30px">Move</i>`,
  ],
  ["outside of the window together with its anchor", undefined, 50, 800, 300],
])("is placed %s", (_rule, expected, ...given) => {
  expect(open(...given)).toEqual(expected);
});

it("leaves room for the keyboard on narrow screens", async () => {
  await page.viewport(480, 800);
  expect(open(20, 100, 900)).toEqual([20, 124, 430, 240, false]);
  expect(open(20, 12, 900, { compactHeightLimit: false })).toEqual([20, 36, 430, 752, false]);
  await page.viewport(300, 800);
  expect(open(100, 100, 50)).toEqual([12, 124, 276, 50, false]);
});

it("follows its anchor in the next frame, unless its own content scrolls or its owner prevents it", async () => {
  const beforePosition = vi.fn();
  open(50, 100, 300, { beforePosition });
  const { anchor, frame } = popover;
  const moveTo = async (top: number, event?: Event) => {
    anchor!.style.top = `${top}px`;
    popover.queuePosition(event);
    popover.queuePosition(event);
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    return place();
  };
  expect(await moveTo(200)).toEqual([50, 224, 430, 300, false]);
  expect(beforePosition).toHaveBeenCalledTimes(2);
  expect(await moveTo(-20)).toBeUndefined();
  expect(await moveTo(100)).toEqual([50, 124, 430, 300, false]);

  const scrolled = new Event("scroll");
  frame!.firstElementChild!.dispatchEvent(scrolled);
  expect(await moveTo(200, scrolled)).toEqual([50, 124, 430, 300, false]);
  beforePosition.mockReturnValue(false);
  expect(await moveTo(200)).toEqual([50, 124, 430, 300, false]);
  popover.close();
  expect([frame!.matches(":popover-open"), frame!.isConnected, popover.frame]).toEqual([false, true, null]);
});

it("scrolls to an option, with a small margin around it", () => {
  open(50, 594, 0);
  const scroll = popover.frame!.firstElementChild!;
  scroll.innerHTML = "<p style='height: 40px'></p>".repeat(10);
  popover.position();
  const reveal = (index: number) => {
    popover.revealOption(scroll.children[index] as HTMLElement);
    return scroll.scrollTop;
  };
  expect([reveal(1), reveal(5), reveal(3), reveal(1)]).toEqual([0, 74, 74, 36]);
});

it("is below a notice, even if it opens later", () => {
  open(50, 100, 300);
  const notice = document.createElement("p");
  notice.style.cssText = "position: fixed; inset: 0; width: auto; height: auto";
  document.body.append(notice);
  const top = () => document.elementFromPoint(100, 200);
  showAsNotice(notice);
  expect(top()).toBe(notice);
  showOnTop(document.body.appendChild(notice.cloneNode() as HTMLElement));
  expect(top()).toBe(notice);
  notice.remove();
  expect(top()).not.toBe(notice);
});
