import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { attachTouchDrag, type TouchDragOptions } from "./touch-drag.ts";

const PLAYED = ["mousedown", "mousemove", "mouseup", "bookmarkdragcancel"];

let element: HTMLElement;
let detach: () => void;
/** The events that the drag code receives, with their horizontal position */
let played: string[];
let acceptsDrag: boolean;
const clicked = vi.fn();

function hear(event: Event): void {
  const { bookmarkTouchDrag, clientX, type } = event as MouseEvent;
  if (bookmarkTouchDrag) played.push(`${type} ${clientX}`);
  if (type === "mousedown" && acceptsDrag) event.preventDefault();
}

/** Sends a touch event with one or more fingers. Returns whether the browser would still scroll or click. */
function touch(type: string, x = 0, { fingers = 1, target = element, cancelable = true } = {}): boolean {
  const points = Array.from(
    { length: fingers },
    (_none, identifier) => new Touch({ identifier, target, clientX: x, clientY: 0 }),
  );
  const touches = type === "touchend" ? [] : points;
  const event = new TouchEvent(type, { bubbles: true, cancelable, touches, changedTouches: points });
  return target.dispatchEvent(event);
}

function attach(options?: TouchDragOptions): void {
  detach = attachTouchDrag(element, options);
}

function click(detail = 1): boolean {
  clicked.mockClear();
  element.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, detail }));
  return clicked.mock.calls.length > 0;
}

beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = "<a><span>Row</span><button>Share</button></a>";
  element = document.querySelector("a")!;
  element.addEventListener("click", clicked);
  played = [];
  acceptsDrag = true;
  for (const type of PLAYED) window.addEventListener(type, hear);
});

afterEach(() => {
  detach();
  for (const type of PLAYED) window.removeEventListener(type, hear);
  vi.useRealTimers();
});

it("ignores taps, scrolling and touches on controls", () => {
  attach();
  touch("touchstart");
  vi.advanceTimersByTime(599);
  expect(touch("touchend")).toBe(true);
  expect(click()).toBe(true);

  touch("touchstart");
  expect(touch("touchmove", 5)).toBe(true);
  expect(touch("touchmove", 6)).toBe(true);
  vi.advanceTimersByTime(5000);

  touch("touchstart", 0, { target: element.querySelector("button")! });
  vi.advanceTimersByTime(5000);
  expect(played).toEqual([]);
});

it("sends mouse events once the finger has rested, and swallows the click after the drag", () => {
  attach();
  touch("touchstart", 10);
  vi.advanceTimersByTime(600);
  expect(touch("touchmove", 14)).toBe(false);
  expect(touch("touchend", 14)).toBe(false);
  expect(played).toEqual(["mousedown 10", "mousemove 10", "mousemove 14", "mouseup 14"]);
  expect(click(0)).toBe(true);
  expect(click()).toBe(false);
  expect(click()).toBe(true);
});

it("cancels the drag when a second finger touches the screen or the element leaves the page", () => {
  attach();
  const drag = () => {
    played = [];
    touch("touchstart");
    vi.advanceTimersByTime(600);
  };
  drag();
  touch("touchstart", 0, { fingers: 2 });
  expect(played.at(-1)).toBe("bookmarkdragcancel 0");
  drag();
  element.remove();
  window.dispatchEvent(new TouchEvent("touchmove", { cancelable: true }));
  expect(played.at(-1)).toBe("bookmarkdragcancel 0");
});

it("continues without its element if that is allowed", () => {
  attach({ allowDetachedDrag: true });
  touch("touchstart");
  vi.advanceTimersByTime(600);
  // A folder that opened during the drag causes such an event.
  window.dispatchEvent(new Event("resize"));
  element.remove();
  touch("touchmove", 8);
  touch("touchend", 8);
  expect(played.slice(2)).toEqual(["mousemove 8", "mouseup 8"]);
});

it("shows a preview first, and starts the drag only when the finger moves", () => {
  const onPreview = vi.fn();
  const onDragStart = vi.fn();
  attach({ onPreview, onDragStart });
  touch("touchstart");
  vi.advanceTimersByTime(600);
  expect(played).toEqual([]);
  touch("touchmove", 6);
  expect(onDragStart).toHaveBeenCalledOnce();
  expect(played).toEqual(["mousedown 0", "mousemove 6"]);
  touch("touchend", 6);
  vi.advanceTimersByTime(5000);
  expect(onPreview).not.toHaveBeenCalled();

  touch("touchstart");
  vi.advanceTimersByTime(3000);
  expect(onPreview).toHaveBeenCalledOnce();
  expect(touch("touchend")).toBe(false);
  expect(click()).toBe(false);
});

it("ends when no code accepts the drag", () => {
  acceptsDrag = false;
  attach();
  touch("touchstart");
  vi.advanceTimersByTime(600);
  expect(touch("touchmove", 30)).toBe(true);
  touch("touchend", 30);
  expect(played).toEqual(["mousedown 0"]);
  expect(click()).toBe(true);
});
