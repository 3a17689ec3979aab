/*
 * Drives the picker through real key presses and synthetic pointer events, and checks what it
 * reports. Each test starts with a fresh red picker in a section. The section's listeners and a
 * haptic listener on the window write to one log, so the tests can check the order of events
 * across both. Reading the log through `told` also empties it, which means that each expectation
 * covers only what happened since the previous reading.
 */
import { afterEach, beforeEach, expect, it } from "vitest";
import { userEvent } from "vitest/browser";
import "../../styles/base.css";
import { type ColorPickerElement, defineColorPicker, pointerRatio } from "./color-picker.ts";

defineColorPicker();

let picker: ColorPickerElement;
let log: string[] = [];
const haptic = () => log.push("haptic");
const told = () => log.splice(0);
const part = (selector: string) => picker.shadowRoot!.querySelector<HTMLElement>(selector)!;

/** Sends a pointer event to an area, at a position given as fractions of its width and height. */
function point(type: string, area: string, x: number, y = 0.5, more: PointerEventInit = {}): void {
  // Fractions outside 0 to 1 give points beyond the area, which is how the clamping is tested.
  // Moves and releases go to the body, because during a drag the picker listens on the window.
  const { height, left, top, width } = part(`[data-picker=${area}]`).getBoundingClientRect();
  const at = { clientX: left + x * width, clientY: top + y * height, isPrimary: true, pointerId: 1, bubbles: true };
  const target = type === "pointerdown" ? part(`[data-picker=${area}] > span`) : document.body;
  target.dispatchEvent(new PointerEvent(type, { ...at, ...more }));
}

beforeEach(() => {
  // The fixed width gives the areas a real size, without which the pointer fractions would have no
  // meaning.
  document.body.innerHTML = `<section style="width: 360px"><dovenix-color-picker show-transparency value="#FF0000"></dovenix-color-picker></section>`;
  picker = document.querySelector("dovenix-color-picker")!;
  for (const name of ["color-preview", "color-change"] as const) {
    document.body.firstElementChild!.addEventListener(name, (event) => {
      const { transparency, value } = (event as CustomEvent).detail;
      log.push(`${name.slice(6)} ${value} ${transparency}`);
    });
  }
  window.addEventListener("dovenix-interface-haptic", haptic);
  log = [];
});
afterEach(() => {
  window.removeEventListener("dovenix-interface-haptic", haptic);
  document.body.replaceChildren();
});

it("opens and closes with the keyboard, and keeps the focus", async () => {
  const keys: string[] = [];
  document.body.firstElementChild!.addEventListener("keydown", (event) => keys.push((event as KeyboardEvent).key));
  part(".trigger").focus();
  await userEvent.keyboard("{Enter}");
  expect([picker.shadowRoot!.activeElement, part(".popover").hidden]).toEqual([part(".trigger"), false]);
  // The first Tab reaches the first swatch and the second one the white swatch. It still has the
  // focus after the choice, because rendering doesn't replace the swatches.
  await userEvent.keyboard("{Tab}{Tab}{Enter}");
  expect([told(), (picker.shadowRoot!.activeElement as HTMLElement).ariaLabel]).toEqual(
    [["change #ffffff 0"], "#ffffff"], //
  );
  await userEvent.keyboard("{Escape}");
  expect([picker.shadowRoot!.activeElement, part(".popover").hidden]).toEqual([part(".trigger"), true]);
  expect(keys).not.toContain("Escape");
  // Once the picker is closed, the key is passed on.
  await userEvent.keyboard("{Escape}");
  expect(keys).toContain("Escape");
});

it("can choose every color with the arrow keys", async () => {
  const keys: string[] = [];
  document.body.firstElementChild!.addEventListener("keydown", (event) => keys.push((event as KeyboardEvent).key));
  part(".trigger").click();
  part("[data-picker=hue]").focus();
  // Five steps up and one to the left make 0.08 of the hue range, or 28.8°. Further down,
  // saturation is already 1 and stays there, while five steps down lower the brightness to 0.9.
  // Transparency can't go below 0, so only the three steps to the right count, 2% each.
  await userEvent.keyboard("{ArrowUp>5/}{ArrowLeft}");
  part("[data-picker=sv]").focus();
  await userEvent.keyboard("{ArrowRight}{ArrowDown>5/}");
  part("[data-picker=transparency]").focus();
  await userEvent.keyboard("{ArrowLeft}{ArrowRight>3/}");
  expect([told().at(-1), part("[data-picker=transparency]").ariaValueText, keys]).toEqual([
    "change #e56e00 6",
    "6%",
    [],
  ]);
});

it("reports each step and the end of a drag, and ignores other pointers", () => {
  part(".trigger").click();
  point("pointerdown", "sv", 0.5, 0);
  expect([told(), picker.hasAttribute("data-dragging")]).toEqual([["haptic", "preview #ff8080 0"], true]);
  // This press has the same pointer ID as the running drag, but a second drag can't start before
  // the first one ends.
  point("pointerdown", "hue", 0.5);
  point("pointermove", "sv", 0, 0, { pointerId: 2 });
  expect(told()).toEqual([]);
  point("pointermove", "sv", 1, 0.2);
  // The release lies beyond the top right corner. It is clamped to full saturation and brightness,
  // hence pure red.
  point("pointerup", "sv", 2, -1);
  expect([told(), picker.hasAttribute("data-dragging")]).toEqual(
    [["preview #cc0000 0", "haptic", "change #ff0000 0"], false], //
  );
  point("pointermove", "sv", 0, 0);
  point("pointerdown", "sv", 0, 0, { button: 2 });
  expect(told()).toEqual([]);
});

it("keeps the picked color if a drag is interrupted, and reports nothing after it is removed", () => {
  part(".trigger").click();
  // 25.4% is rounded to 25.
  point("pointerdown", "transparency", 0.254);
  window.dispatchEvent(new Event("blur"));
  expect([told(), part(".meta").textContent]).toEqual(
    [["haptic", "preview #ff0000 25", "change #ff0000 25"], "25%"], //
  );
  point("pointerdown", "transparency", 0.5);
  // The position of a canceled pointer is ignored: the result stays at 50, not 90.
  point("pointercancel", "transparency", 0.9);
  expect(told().at(-1)).toBe("change #ff0000 50");
  point("pointerdown", "transparency", 0.7);
  told();
  picker.remove();
  // A color event from the removed picker couldn't reach the section any more, but a haptic event
  // would still arrive at the window and show up in the log.
  point("pointerup", "sv", 0);
  expect(told()).toEqual([]);
});

it("keeps the hue of gray and black, even if the same color is set again", () => {
  part(".trigger").click();
  point("pointerdown", "sv", 0, 1);
  point("pointerup", "sv", 0, 1);
  // Two thirds of the hue range is 240°. The color remains black, so the blue shows only after the
  // later press in the top right corner.
  point("pointerdown", "hue", 2 / 3);
  point("pointerup", "hue", 2 / 3);
  expect(told().at(-1)).toBe("change #000000 0");
  picker.value = "#000000";
  point("pointerdown", "sv", 1, 0);
  expect(told().at(-1)).toBe("preview #0000ff 0");
});

it("accepts only valid colors and percentages, and doesn't override a newer choice", () => {
  picker.value = "#ABCDEF";
  picker.value = "red";
  expect([picker.value, picker.getAttribute("value"), part(".value").textContent]).toEqual(
    ["#abcdef", "#abcdef", "#abcdef"], //
  );
  picker.setAttribute("swatches", "#fff, #12ab34,green");
  // A change of "swatches" alone doesn't render the picker. Setting the transparency does, and the
  // new swatches appear with it.
  picker.transparency = 33.4;
  const swatches = [...picker.shadowRoot!.querySelectorAll<HTMLElement>(".swatches button")];
  expect(swatches.map((swatch) => swatch.dataset["color"])).toEqual(["#12ab34"]);
  swatches[0]!.click();
  // The "value" attribute still holds #abcdef here. Changing the other attribute must not bring
  // that color back.
  picker.transparency = "no number";
  expect([picker.value, picker.transparency]).toEqual(["#12ab34", 0]);
  expect(pointerRatio({ clientX: 5, clientY: 5 }, { left: 0, top: 0, width: 0, height: 10 }, "x")).toBe(0);
});
