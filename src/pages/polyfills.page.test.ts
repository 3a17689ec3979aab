/*
 * Sends made-up presses through the listeners that importing the polyfills installs on the window,
 * and reads the click count that arrives at the body.
 */
import { expect, it } from "vitest";
import "./polyfills.ts";

it("counts taps in the same place like clicks, although phones report each as a first one", () => {
  const press = (clientX: number, pointerType = "touch") => {
    let count = 0;
    const options = { bubbles: true, clientX, detail: 1 };
    document.body.addEventListener("click", ({ detail }) => (count = detail), { once: true });
    document.body.dispatchEvent(new PointerEvent("pointerdown", { ...options, pointerType }));
    for (const type of ["mousedown", "click"]) document.body.dispatchEvent(new MouseEvent(type, options));
    return count;
  };
  // 5 pixels apart still counts on, 190 pixels starts again. The mouse resets the count, so the
  // last tap is a first one.
  expect([press(10), press(15), press(10), press(200), press(200, "mouse"), press(200)]).toEqual([1, 2, 3, 1, 1, 1]);
});

it("counts a click as the first one if the one before has only activated the window", () => {
  const press = (timeStamp: number, detail: number) => {
    let count = 0;
    document.body.addEventListener("click", (event) => (count = event.detail), { once: true });
    for (const type of ["mousedown", "click"]) {
      const event = new MouseEvent(type, { bubbles: true, detail });
      // An own property hides the read-only getter of the prototype.
      document.body.dispatchEvent(Object.defineProperty(event, "timeStamp", { value: timeStamp }));
    }
    return count;
  };
  // Only gaps above 5000 ms reset the count: 60,300 follows after 300 and keeps its 3.
  expect([press(60_000, 2), press(60_300, 3), press(70_000, 1), press(70_300, 2)]).toEqual([1, 3, 1, 2]);
});
