import { expect, it, vi } from "vitest";
import { onBackdropClick } from "./backdrop-click.ts";

it("doesn't treat a selection that ends beside the dialog as a click there", () => {
  document.body.innerHTML = `<div id="backdrop"><p>Text</p></div>`;
  const backdrop = document.querySelector<HTMLElement>("#backdrop")!;
  const leave = vi.fn();
  onBackdropClick(backdrop, leave);
  const click = (begin: Element, end: Element) => {
    begin.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
    end.dispatchEvent(new MouseEvent("click", { bubbles: true }));
    return leave.mock.calls.length;
  };
  const text = backdrop.querySelector("p")!;
  expect([click(text, text), click(text, backdrop), click(backdrop, backdrop)]).toEqual([0, 0, 1]);
});
