/*
 * Runs MenuPopover in a real browser page, with the desktop bridge replaced by a mock whose answer
 * the tests control. Each test opens a frame of known height in a window that is too low for it,
 * then performs the window's part by hand: set the custom property, answer the request, resize the
 * viewport. Visibility is read from the computed opacity and the requests from the mock's calls,
 * so setup and teardown must reset both the page and the mock.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { page } from "vitest/browser";
import "../../../core/styles/base.css";
import { createPopoverFrame, makeElement } from "../../../core/ui/index.ts";
import { MenuPopover } from "./menu-popover.ts";

const root = document.documentElement;
const anchor = makeElement("button", "", "Menu");
let popover: MenuPopover;
let lastId = 0;
/** Answers the request for a larger window when the test calls it. */
let answer: (granted: boolean) => void;
/**
 * Each call replaces `answer`, so a test can only settle the latest request.
 */
const setMediaMenuHeight = vi.fn((_height: number) => new Promise<boolean>((resolve) => (answer = resolve)));

function open(height: number): HTMLElement {
  const { frame, scroll } = createPopoverFrame(`menu-${++lastId}`, "Menu");
  scroll.innerHTML = `<button style="display: block; height: ${height}px">Choice</button>`;
  document.body.append(frame);
  popover.open(frame, anchor);
  return frame;
}

const isShown = (frame: HTMLElement) => getComputedStyle(frame).opacity !== "0";
const asked = () => setMediaMenuHeight.mock.calls.map(([height]) => height);
/**
 * The default of four frames outlasts the two that the popover waits for before it releases its
 * height.
 */
const pictures = async (count = 4) => {
  for (let each = 0; each < count; each++) await new Promise((resolve) => requestAnimationFrame(resolve));
};

beforeEach(async () => {
  await page.viewport(400, 161);
  // The window reports its new size in the next frame.
  await pictures();
  document.body.className = "media-desktop-compact reducedMotion";
  document.body.replaceChildren(anchor);
  anchor.style.cssText = "position: fixed; bottom: 10px; left: 200px; width: 36px; height: 36px";
  Object.assign(window, { dovenixDesktop: { setMediaMenuHeight } });
  popover = new MenuPopover();
});
// The popover closes while the bridge still exists, because closing may send a last request for 0.
// The mock is cleared at the end so that this call doesn't count in the next test.
afterEach(() => {
  popover.close();
  document.body.className = "";
  root.style.removeProperty("--media-menu-space");
  delete globalThis.dovenixDesktop;
  setMediaMenuHeight.mockClear();
});

it("shows a menu once the small window has grown for it, and shrinks the window afterwards", async () => {
  const frame = open(300);
  expect([isShown(frame), ...asked()]).toEqual([false, 300]);
  // The focus is already in the menu.
  frame.querySelector("button")!.focus();
  expect(frame.contains(document.activeElement)).toBe(true);

  // A changed property tells the popover that the window will grow, here from 161 to 161 + 233 =
  // 394 pixels. The frame must therefore stay hidden after the answer until the resize arrives.
  root.style.setProperty("--media-menu-space", "233px");
  answer(true);
  await pictures();
  expect(isShown(frame)).toBe(false);
  await page.viewport(400, 394);
  await expect.poll(() => isShown(frame)).toBe(true);

  // The next menu uses the same space.
  popover.dismiss();
  const next = open(300);
  await pictures();
  expect([frame.isConnected, isShown(next), ...asked()]).toEqual([false, true, 300]);

  const removed = vi.fn();
  popover.dismiss(removed);
  await expect.poll(asked).toEqual([300, 0]);
  expect([removed.mock.calls.length, next.isConnected]).toEqual([1, false]);
});

it("shows a menu anyway if the window refuses or isn't a small one", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  setMediaMenuHeight.mockRejectedValueOnce(new Error("No room"));
  const refused = open(300);
  await expect.poll(() => isShown(refused)).toBe(true);
  expect(warn).toHaveBeenCalledTimes(1);
  popover.close();
  warn.mockRestore();

  setMediaMenuHeight.mockClear();
  // Without this class no height is requested, and the frame is visible as soon as `open` returns,
  // so nothing is polled.
  document.body.classList.remove("media-desktop-compact");
  expect([isShown(open(300)), asked()]).toEqual([true, []]);
});
