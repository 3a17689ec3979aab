import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { folder, links, openLists, row } from "../../lists-fixture.ts";
import { panelStrip } from "../../panels/panels.ts";
import "../drag.css";
import { DragPreviewMotion } from "./drag-preview.ts";
import { DragSpring } from "./drag-spring.ts";
import { dropZoneForPoint } from "./drop-zone.ts";
import { FolderDropPreview } from "./folder-drop-preview.ts";
import { playFolderSwell } from "./folder-swell.ts";
import { rowMotion, startRowMotion } from "./row-motion.ts";

/** As in the style sheets */
const ROW_HEIGHT = 46.5;

const nextPicture = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
const topOf = (element: Element) => element.getBoundingClientRect().top;
const glideOf = (id: number) => row(id).getAnimations()[0];
const slot = () => document.querySelector<HTMLElement>("#menuStack .new")!;
const sheetEnd = () => document.querySelector("#menuStack > .menuList")!.getBoundingClientRect().bottom;
const marker = document.createElement("div");
marker.id = "hover_marker";

function reduceMotion(isReduced: boolean): void {
  document.body.classList.toggle("reducedMotion", isReduced);
  window.dispatchEvent(new Event("dovenix-motion-change"));
}

beforeEach(async () => {
  await openLists([
    folder(1, 0, 1),
    folder(2, 0, 2),
    ...links(0, 11, 6).map((each) => ({ ...each, order_id: each.order_id + 2 })),
  ]);
  startRowMotion();
  await nextPicture();
});

afterEach(() => {
  rowMotion()!.destroy();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("lets rows glide to their new places, and turns them back in the time that they were on their way", async () => {
  // Pauses each animation at its start.
  const { animate } = Element.prototype;
  vi.spyOn(Element.prototype, "animate").mockImplementation(function (this: Element, ...given) {
    const glide = animate.apply(this, given);
    glide.pause();
    return glide;
  });
  const [before, end] = [topOf(row(11)), sheetEnd()];
  row(11).before(row(14));
  await nextPicture();
  expect([topOf(row(11)), glideOf(15)]).toEqual([before, undefined]);
  glideOf(11)!.currentTime = 100;
  const way = topOf(row(11)) - before;
  row(13).after(row(14));
  await nextPicture();
  expect(topOf(row(11))).toBeCloseTo(before + way, 1);
  expect(Number(glideOf(11)!.effect!.getTiming().duration)).toBeCloseTo((500 * way) / ROW_HEIGHT, 0);
  for (const id of [11, 12, 13, 14]) glideOf(id)?.finish();
  expect(topOf(row(11))).toBe(before);

  // The elements behind the rows move as well, and so does the end of the panel.
  row(16).remove();
  await nextPicture();
  expect([topOf(slot()) + ROW_HEIGHT + 6, sheetEnd()]).toEqual([end, end]);
  // Not from above the window: the list would be too short for a user who has scrolled down in it.
  const more = Array.from({ length: 60 }, () => row(13).cloneNode(true) as HTMLElement);
  row(11).before(...more);
  slot().scrollIntoView({ block: "end" });
  await nextPicture();
  expect(slot().getAnimations()).toEqual([]);
  for (const each of more) each.remove();
  scrollTo(0, 0);

  reduceMotion(true);
  await nextPicture();
  row(11).before(row(14));
  await nextPicture();
  expect([11, 12, 13, 14].flatMap((id) => row(id).getAnimations())).toEqual([]);
  expect(sheetEnd()).toBe(end - ROW_HEIGHT);
});

it("keeps the visible rows in place when others change what is above them", async () => {
  const scroller = panelStrip().verticalScrollElementFor(row(11))!;
  scroller.style.height = "150px";
  scroller.scrollTop = 200;
  await new Promise((resolve) => setTimeout(resolve, 300));
  const before = topOf(row(14));
  row(1).remove();
  await nextPicture();
  // Browsers scroll by whole pixels.
  expect(Math.abs(topOf(row(14)) - before)).toBeLessThan(1);
  expect(glideOf(14)).toBeUndefined();
});

it("keeps the scroll position when a dragged row returns to the upper edge of the window", async () => {
  const scroller = panelStrip().verticalScrollElementFor(row(11))!;
  scroller.style.height = "150px";
  scroller.scrollTop += topOf(row(12)) - topOf(scroller) + 10;
  await new Promise((resolve) => setTimeout(resolve, 300));
  const before = topOf(row(14));
  rowMotion()!.handoff(row(12), marker);
  row(12).classList.add("hidden");
  row(12).before(marker);
  marker.classList.add("hidden");
  await new Promise((resolve) => setTimeout(resolve, 300));
  rowMotion()!.handoff(marker, row(12));
  marker.remove();
  for (const element of [marker, row(12)]) element.classList.remove("hidden");
  await new Promise((resolve) => setTimeout(resolve, 300));
  // A few pixels don't matter, but a whole row would be noticeable.
  expect(Math.abs(topOf(row(14)) - before)).toBeLessThan(10);
});

it("keeps the place of a dragged row open, and makes room where it would be dropped", async () => {
  const places = () => [1, 2, 12, 13, 14, 15, 16].map((id) => topOf(row(id)));
  const start = [topOf(row(11)), ...places(), sheetEnd()];
  rowMotion()!.handoff(row(11), marker);
  row(11).before(marker);
  row(11).classList.add("hidden");
  expect([topOf(marker), ...places(), sheetEnd()]).toEqual(start);

  const { drag } = rowMotion()!;
  drag!.change(() => row(14).after(marker));
  await vi.waitFor(() => expect(topOf(marker)).toBe(start[5]));
  expect(places().map((place, index) => place - start[index + 1]!)).toEqual([
    0,
    0,
    ...[1, 1, 1].map(() => -ROW_HEIGHT),
    0,
    0,
  ]);
  expect(sheetEnd()).toBe(start.at(-1));
  const { left, top } = marker.getBoundingClientRect();
  expect([top, top + ROW_HEIGHT - 1, top + ROW_HEIGHT].map((y) => drag!.containsPoint(left + 9, y))).toEqual([
    true,
    true,
    false,
  ]);

  // The row glides from the marker to its own place.
  rowMotion()!.handoff(marker, row(11));
  marker.replaceWith(row(11));
  row(11).classList.remove("hidden");
  expect(topOf(row(11))).toBe(start[5]);
  expect(document.querySelectorAll("#menuStack [style*='margin']")).toHaveLength(0);
});

it("keeps a folder below the open gap in place until the pointer has passed it", async () => {
  rowMotion()!.handoff(row(1), marker);
  row(1).before(marker);
  row(1).classList.add("hidden");
  const { drag } = rowMotion()!;
  const place = topOf(row(2));
  let preview!: FolderDropPreview;
  drag!.change(() => {
    preview = new FolderDropPreview(row(2), marker, () => {});
  });
  await vi.waitFor(() => expect(Number(getComputedStyle(marker).opacity)).toBeCloseTo(0.24, 2));
  expect([topOf(row(2)), drag!.dropRect().top]).toEqual([place, place]);
  drag!.change(() => {
    preview.clear();
    row(12).after(marker);
  });
  await vi.waitFor(() => expect(topOf(row(2))).toBe(place - ROW_HEIGHT));
  marker.remove();
  await vi.waitFor(() => expect(document.querySelectorAll("#menuStack [style*='margin']")).toHaveLength(0));
});

it("opens a folder once when the pointer stays on it", () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "performance"] });
  const opened = vi.fn();
  const light = () => row(1).querySelectorAll(".folder-drop-glow").length;
  const left = new FolderDropPreview(row(1), marker, opened);
  expect([row(1).className.includes("folderOver"), row(1).nextElementSibling, light()]).toEqual([true, marker, 1]);
  vi.advanceTimersByTime(1100);
  left.clear();
  vi.advanceTimersByTime(200);
  expect(opened).not.toHaveBeenCalled();

  const refused = new FolderDropPreview(row(1), marker, opened);
  marker.classList.add("invalid");
  vi.advanceTimersByTime(1200);
  expect([opened.mock.calls.length, row(1).className.includes("folderOver")]).toEqual([0, false]);
  refused.clear();
  marker.classList.remove("invalid");

  const preview = new FolderDropPreview(row(1), marker, opened);
  vi.advanceTimersByTime(5000);
  expect(opened).toHaveBeenCalledExactlyOnceWith(row(1));
  reduceMotion(true);
  preview.clear();
  expect([light(), row(1).className.includes("folder")]).toEqual([0, false]);
  expect(playFolderSwell(row(1))!()).toBeUndefined();
  reduceMotion(false);
  playFolderSwell(row(1))!()!;
  playFolderSwell(row(1))!()!.cancel();
  expect([light(), row(1).className.includes("swell")]).toEqual([0, false]);
});

it("counts the edges of a folder's row as places beside it, unless the folder is already chosen", () => {
  const zones = (compact: boolean) =>
    [104.9, 105, 134.9, 135].map((y) => dropZoneForPoint(y, { top: 100, height: 40 }, compact));
  expect(zones(false)).toEqual(["before", "inside", "inside", "after"]);
  expect(zones(true)).toEqual(["inside", "inside", "inside", "inside"]);
});

it("moves the marker at a limited speed, leaning in the direction of movement, exactly to its place", () => {
  const spring = new DragSpring(0, 0);
  let [speed, lean] = [0, 0];
  for (let frame = 0; frame < 60; frame++) {
    spring.step(0, 1000, 1 / 30);
    speed = Math.max(speed, spring.vy);
    lean = Math.max(lean, spring.x);
  }
  expect([speed, Math.round(lean), spring.y, spring.vy]).toEqual([900, 32, 1000, 0]);
});

it("shows the whole dragged row, even at the window's edges", () => {
  const held = document.createElement("div");
  held.className = "floating-drag-surface floating";
  held.style.cssText = "width: 160px; height: 42px";
  document.body.append(held);
  const motion = new DragPreviewMotion(held, row(1).getBoundingClientRect(), () => true);
  const placeAt = (x: number, y: number) => {
    motion.move(x, y);
    return held.getBoundingClientRect();
  };
  const free = placeAt(50, 60);
  expect([free.left > 50, free.top > 60, free.top < 80]).toEqual([true, true, true]);
  const corner = placeAt(innerWidth, innerHeight);
  expect([corner.right <= innerWidth, corner.bottom <= innerHeight]).toEqual([true, true]);
  motion.dispose();
  held.remove();
});
