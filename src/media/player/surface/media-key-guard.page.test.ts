import { beforeEach, expect, it, vi } from "vitest";
import { handleMediaSurfaceKey, type MediaKeySurface, setActiveMediaSurface } from "./media-key-guard.ts";

const surface = { available: () => true, toggle: vi.fn(), seekable: () => true, detached: () => true, seek: vi.fn() };

let release: () => void;

/** Whether the player handles a key pressed on this markup, and what it does */
function press(key: string, markup = "<p>", how: KeyboardEventInit = {}): unknown[] {
  document.body.innerHTML = markup;
  const event = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true, ...how });
  let taken = false;
  document.body.addEventListener("keydown", (pressed) => (taken = handleMediaSurfaceKey(pressed)), { once: true });
  const places = document.body.querySelectorAll("*");
  places[places.length - 1]!.dispatchEvent(event);
  return [taken, event.defaultPrevented, surface.toggle.mock.calls.length, ...surface.seek.mock.calls.flat()];
}

beforeEach(() => {
  vi.clearAllMocks();
  release?.();
  release = setActiveMediaSurface(surface);
});

it("plays and pauses with Space, once per press", () => {
  expect(press(" ")).toEqual([true, true, 1]);
  expect(press(" ", "<p>", { repeat: true })).toEqual([true, true, 1]);
  // The row of a link
  expect(press(" ", "<a class='menuItem' href='#'>")).toEqual([true, true, 2]);
});

it.each([
  ["<input>"],
  ["<div contenteditable='true'><b>"],
  ["<button><svg>"],
  ["<a class='menuItem' role='button' href='#'>"],
  ["<div role='menu'><div role='menuitemradio'>"],
  ["<div class='media-surface'><p>"],
  ["<div class='media-controls'><p>"],
])("leaves Space to %s", (markup) => {
  expect(press(" ", markup)).toEqual([false, false, 0]);
});

it("seeks with the arrow keys only in its own window", () => {
  expect(press("ArrowRight")).toEqual([true, true, 0, 5]);
  expect(press("ArrowLeft", "<input>")).toEqual([false, false, 0, 5]);
  for (const how of [{ ctrlKey: true }, { altKey: true }, { shiftKey: true }, { metaKey: true }]) {
    expect(press("ArrowLeft", "<p>", how)).toEqual([false, false, 0, 5]);
  }
  const inManager: MediaKeySurface = { ...surface, detached: () => false };
  setActiveMediaSurface(inManager);
  expect(press("ArrowRight")[0]).toBe(false);
  // Another player has the keys now, so releasing them has no effect.
  release();
  expect(press(" ")).toEqual([true, true, 1, 5]);
});

it("leaves every key to the lists while nothing is playing", () => {
  release();
  setActiveMediaSurface({ ...surface, available: () => false })();
  expect([press(" ")[0], press("ArrowRight")[0]]).toEqual([false, false]);
});
