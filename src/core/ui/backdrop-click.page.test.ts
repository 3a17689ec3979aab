/*
 * Sends hand-made press and click events to a small backdrop and judges the handler by the running
 * number of calls to its callback.
 */
import { expect, it, vi } from "vitest";
import { onBackdropClick } from "./backdrop-click.ts";

it("closes a dialog with a click beside it, but not with a selection that ends there or with a second click", () => {
  document.body.innerHTML = `<div id="backdrop"><p>Text</p></div>`;
  const backdrop = document.querySelector<HTMLElement>("#backdrop")!;
  const leave = vi.fn();
  onBackdropClick(backdrop, leave);
  const click = (begin: Element, end: Element, detail = 1) => {
    begin.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
    end.dispatchEvent(new MouseEvent("click", { bubbles: true, detail }));
    return leave.mock.calls.length;
  };
  const text = backdrop.querySelector("p")!;
  // The counts are cumulative, so three zeros mean that none of these clicks got through.
  expect([click(text, text), click(text, backdrop), click(backdrop, backdrop, 2)]).toEqual([0, 0, 0]);
  expect(click(backdrop, backdrop)).toBe(1);
});
