/*
 * Runs the copy confirmation in a real page with a fixed button, a mocked clipboard and fake
 * timers. A click passes its event to the copy function, and the tests then look up the tooltip by
 * the start of its id. They cover its position, its lifetime and the callbacks that replace it or
 * the error log.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { copyTextWithTooltip, showCopiedTooltip } from "./copy-text.ts";

let button: HTMLElement;
const write = vi.spyOn(navigator.clipboard, "writeText");
const tooltip = () => document.querySelector<HTMLElement>("[id^=copy-tooltip-]");

beforeEach(() => {
  vi.useFakeTimers();
  write.mockReset().mockResolvedValue();
  button = document.body.appendChild(document.createElement("button"));
  button.style.cssText = "position: fixed; left: 100px; top: 200px; width: 40px; height: 20px";
});
// The tooltip is removed by a fake timer, so that must run out before real timers return;
// otherwise the tooltip would stay for the next test.
afterEach(() => {
  vi.advanceTimersByTime(2000);
  vi.useRealTimers();
  button.remove();
});

/** Clicks the button. Resolves with whether the text was copied. */
function click(position: MouseEventInit, options?: Parameters<typeof copyTextWithTooltip>[2]): Promise<boolean> {
  // The copy starts inside the handler, while `currentTarget` is still set. Assigning `onclick`
  // replaces the handler of an earlier click.
  return new Promise((resolve) => {
    button.onclick = (event) => resolve(copyTextWithTooltip("text", event, options));
    button.dispatchEvent(new MouseEvent("click", position));
  });
}

// Without a position, both coordinates are 0 and the button's corner counts. With "element", the
// pointer's 9 is ignored: 100 + 40 / 2 = 120.
it.each([
  ["at the pointer", { clientX: 120, clientY: 210 }, {}, { left: "120px", top: "210px" }],
  ["at the element if a key was pressed", {}, {}, { left: "100px", top: "200px" }],
  ["above the middle of the element", { clientX: 9 }, { placement: "element" }, { left: "120px", top: "200px" }],
] as const)("confirms a copy for two seconds %s", async (_case, position, options, place) => {
  expect(await click(position, { ...options, zIndex: 7 })).toBe(true);
  expect(write).toHaveBeenCalledWith("text");
  expect(tooltip()?.textContent).toBe("Copied");
  expect(tooltip()?.style).toMatchObject({ ...place, zIndex: "7" });
  vi.advanceTimersByTime(1999);
  expect(tooltip()).not.toBeNull();
  vi.advanceTimersByTime(1);
  expect(tooltip()).toBeNull();
});

// The tooltip would extend past the left side, so a margin shifts it until its edge is at 6.
it("stays inside the window", () => {
  showCopiedTooltip({ clientX: 1, clientY: 1 });
  const { left, top } = tooltip()!.getBoundingClientRect();
  expect([left, top >= 0]).toEqual([6, true]);
});

it("lets its caller handle the result, including a failure", async () => {
  const onCopied = vi.fn();
  expect(await click({}, { onCopied })).toBe(true);
  expect([onCopied.mock.calls.length, tooltip()]).toEqual([1, null]);

  const failure = new DOMException("", "NotAllowedError");
  write.mockRejectedValue(failure);
  const onError = vi.fn();
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  // The first failure goes to `onError` and the second to the console, so each is called once.
  expect([await click({}, { onError }), await click({})]).toEqual([false, false]);
  expect(onError).toHaveBeenCalledExactlyOnceWith(failure);
  expect(log).toHaveBeenCalledOnce();
  expect(tooltip()).toBeNull();
  log.mockRestore();
});
