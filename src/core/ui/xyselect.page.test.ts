import { afterEach, beforeEach, expect, it } from "vitest";
import { cdp, userEvent } from "vitest/browser";
import { q } from "../q/index.ts";
import "../styles/base.css";
import { installXyselect, type XyselectOptions } from "./xyselect.ts";

installXyselect();

let element: HTMLElement;
let log: unknown[] = [];
const handle = () => element.querySelector<HTMLElement>("._xyselect-handle")!;
const told = () => log.splice(0);

/** Creates a control that records its callbacks; "e" stands for its element. */
function make(look: string, options: XyselectOptions, content = ""): void {
  document.body.innerHTML = `<section class="xyselect-value-9 row"><div id="control" class="${look}" style="width: 116px">${content}</div></section>`;
  element = document.getElementById("control")!;
  const note =
    (name: string) =>
    (...given: unknown[]) =>
      log.push([name, ...given.map((one) => (one === element ? "e" : one))].join(" "));
  const callbacks = { init: note("init"), change: note("change"), commit: note("commit"), done: note("done") };
  q(element).xyselect({ ...callbacks, ...options } as XyselectOptions);
}

beforeEach(() => {
  log = [];
});
afterEach(() => document.body.replaceChildren());

it("reports every step of the pointer, and its end", async () => {
  make("xyselect-line", { cols: 5, value: "1" });
  expect([told(), element.parentElement!.className]).toEqual([["init e"], "row xyselect-value-1"]);
  await userEvent.click(element, { position: { x: 83, y: 14 } });
  expect(told()).toEqual(["change 3 e", "commit 3 e", "done 3 0 e"]);
  expect([document.activeElement, handle().ariaValueNow, element.getAttribute("value-commit")]).toEqual(
    [handle(), "3", "3"], //
  );
  // Holding the knob at its edge doesn't move it, and releasing it there changes nothing.
  await userEvent.click(handle(), { position: { x: 14, y: 8 } });
  expect(told()).toEqual(["commit 3 e"]);
});

/** Moves a finger from the first to the last point, all relative to the control. */
async function swipe(...points: [x: number, y: number][]): Promise<void> {
  const { left, top } = element.getBoundingClientRect();
  const frame = window.frameElement!.getBoundingClientRect();
  const scale = frame.width / innerWidth;
  const send = (type: string, ...touchPoints: object[]) =>
    cdp().send("Input.dispatchTouchEvent", { type, touchPoints } as never);
  for (const [index, [x, y]] of points.entries()) {
    const point = { x: frame.left + (left + x) * scale, y: frame.top + (top + y) * scale };
    await send(index ? "touchMove" : "touchStart", point);
  }
  await send("touchEnd");
}

it("follows a finger, even beyond its end", async () => {
  make("xyselect-line", { cols: 5 });
  told();
  await swipe([8, 14], [60, 14], [400, 14]);
  await expect.poll(() => log.at(-1)).toBe("done 4 0 e");
  expect(told()).toEqual(["change 2 e", "change 4 e", "commit 4 e", "done 4 0 e"]);
});

it.each([
  ["switch", 2],
  ["xyselect-line", 5],
])("keeps its value while the finger scrolls the page (%s)", async (look, cols) => {
  make(look, { cols, value: 1 });
  element.parentElement!.style.cssText = "height: 5000px; padding-top: 200px";
  told();
  await swipe([100, 14], [100, -10], [100, -60], [100, -120]);
  await expect.poll(() => scrollY).toBeGreaterThan(50);
  expect(log.filter((line) => /^(change|done)/.test(String(line)))).toEqual([]);
  expect([element.getAttribute("value-commit"), element.parentElement!.className]).toEqual([
    "1",
    "row xyselect-value-1",
  ]);
});

it("saves after every key press", async () => {
  make("xyselect-line", { cols: 5, text: (place) => `${place * 25} %` });
  told();
  handle().focus();
  await userEvent.keyboard("{ArrowRight}{ArrowDown}{ArrowDown}{End}a");
  expect(told().join()).toBe(
    "change 1 e,commit 1 e,done 1 0 e,change 0 e,commit 0 e,done 0 0 e,change 4 e,commit 4 e,done 4 0 e",
  );
  expect(handle().ariaValueText).toBe("100 %");
  // Code that redirects the keyboard removes the binding.
  q("body").unbind("keydown.xyselect");
  await userEvent.keyboard("{Home}");
  element.classList.add("disabled");
  handle().blur();
  handle().focus();
  await userEvent.keyboard("{Home}");
  expect(told()).toEqual([]);
});

it("toggles a switch by mouse, by keyboard and by screen reader", async () => {
  make("switch", { cols: 2, value: 1, autoSelect: true });
  told();
  expect([handle().role, handle().ariaChecked]).toEqual(["switch", "true"]);
  await userEvent.click(element, { position: { x: 30, y: 14 } });
  await userEvent.click(element, { position: { x: 30, y: 14 } });
  await userEvent.keyboard(" {Enter}{ArrowLeft}");
  // Presses by a screen reader don't fire "lostpointercapture".
  for (const type of ["pointerdown", "pointerup", "click"]) {
    const press = { bubbles: true, detail: Number(type === "click"), isPrimary: true, pointerId: 1 };
    handle().dispatchEvent(new PointerEvent(type, press));
  }
  expect(told().filter((line) => String(line).startsWith("done"))).toEqual(
    ["done 0 0 e", "done 1 0 e", "done 0 0 e", "done 1 0 e", "done 0 0 e", "done 1 0 e"], //
  );
});

it.each(["switch", "xyselect-line"])("keeps the value of a %s if the page ignores the press", async (look) => {
  make(look, { cols: 2, value: 0 });
  const ignoring = new AbortController();
  const ignore = (event: Event) => event.stopImmediatePropagation();
  for (const type of ["mousedown", "click"]) {
    window.addEventListener(type, ignore, { capture: true, signal: ignoring.signal });
  }
  await userEvent.click(element, { position: { x: 30, y: 14 } });
  ignoring.abort();
  expect([element.getAttribute("value-commit"), told().some((line) => String(line).startsWith("done"))]).toEqual([
    "0",
    false,
  ]);
});

it("selects a place of a grid, and shows its name", async () => {
  const places = ["a", "b", "c", "d"].map((name) => `<i class="xyselect-place">${name}</i>`).join("");
  make("xyselect-grid", { cols: 2, rows: 2, value: "1,1", autoSelect: true }, places);
  told();
  await userEvent.click(element.querySelectorAll("i")[0]!);
  expect(told()).toEqual(["change 0 0 e", "commit 0 0 e", "done 0 0 e"]);
  await userEvent.keyboard("{ArrowDown}");
  expect([handle().ariaValueText, element.querySelector(".selected")!.textContent]).toEqual(["c", "c"]);
  expect([element.parentElement!.className, element.getAttribute("value-commit")]).toEqual([
    "row xyselect-value-2",
    "0,1",
  ]);
});

it("can be set silently or as if by the user, and reverts if the change is refused", () => {
  const refuse = () => q(element).xyselect("value", "0", true);
  make("xyselect-line", { cols: 101, done: refuse });
  told();
  q(element).xyselect("value", 150, true);
  expect([told(), handle().ariaValueNow]).toEqual([[], "100"]);
  q(element).xyselect("value", 7);
  expect([told(), handle().ariaValueNow, element.getAttribute("value-commit")]).toEqual(
    [["change 7 e", "commit 7 e"], "0", "0"], //
  );
});

it("ignores clicks beside the handle if told to", async () => {
  make("xyselect-line", { cols: 5, autoSelect: false });
  told();
  await userEvent.click(element, { position: { x: 100, y: 14 } });
  expect(told()).toEqual([]);
});
