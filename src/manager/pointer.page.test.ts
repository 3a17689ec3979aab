import { afterEach, beforeEach, expect, it, vi } from "vitest";
import "../core/styles/base.css";
import { installBasicTooltip } from "../core/ui/index.ts";
import { installDoubleClickDetector } from "./double-click-detector.ts";
import { revealHeader } from "./header-reveal.ts";
import { createKeyboardNavigationTracker } from "./keyboard-navigation-tracker.ts";
import { ignoreStraySecondClicks } from "./second-presses.ts";

let ended: AbortController;
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;

beforeEach(() => {
  vi.useFakeTimers();
  ended = new AbortController();
  document.body.innerHTML = `
    <div id="menuStack"><a class="menuItem" id="one" tabindex="0"></a><a class="menuItem" id="two" tabindex="0"></a></div>
    <button id="anchor" class="basic-tooltip" data-title="Pin"></button><button id="quick" class="basic-tooltip" aria-label="Add" data-tooltip-delay="0"></button>`;
});

afterEach(() => {
  ended.abort();
  vi.useRealTimers();
});

it("detects two mouse clicks on the same row as a double click", () => {
  let time = 5000;
  const opened: string[] = [];
  document.addEventListener("dblclick", ({ target }) => opened.push((target as Element).id), { signal: ended.signal });
  installDoubleClickDetector(window, { touchDevice: false, signal: ended.signal, now: () => time });
  const click = (id: string, wait: number, { detail = 1, pointerType = "mouse" } = {}) => {
    time += wait;
    const options = { bubbles: true, detail, pointerType };
    for (const name of ["pointerdown", "click"]) find(`#${id}`).dispatchEvent(new PointerEvent(name, options));
  };
  click("one", 0);
  click("one", 1099);
  expect(opened).toEqual(["one"]);
  // The third click starts a new pair, and the fourth comes too late.
  click("one", 10);
  click("one", 1100);
  expect(opened).toHaveLength(1);
  click("two", 10);
  click("one", 10);
  click("one", 10, { detail: 0 });
  click("one", 10);
  click("one", 10, { pointerType: "touch" });
  expect(opened).toHaveLength(1);
  click("two", 10);
  find("#two").dispatchEvent(new KeyboardEvent("keydown", { bubbles: true }));
  click("two", 10);
  expect(opened).toHaveLength(1);
  click("two", 10);
  expect(opened).toEqual(["one", "two"]);
});

it("assigns a second click at the same position to the row of the first one, even if that row has moved away", () => {
  const heard: string[] = [];
  const { signal } = ended;
  for (const type of ["mousedown", "click", "dblclick"]) {
    document.addEventListener(type, ({ target }) => heard.push(`${type} ${(target as Element).id}`), { signal });
  }
  installDoubleClickDetector(window, { touchDevice: false, signal });
  const press = (id: string, detail: number) => {
    const options = { bubbles: true, cancelable: true, detail, pointerType: "mouse" };
    find(`#${id}`).dispatchEvent(new PointerEvent("pointerdown", { ...options, detail: 0 }));
    find(`#${id}`).dispatchEvent(new MouseEvent("mousedown", options));
    // Pressing moves the focus from one row to the other.
    find(`#${id}`).dispatchEvent(new FocusEvent("blur"));
    find(`#${id}`).dispatchEvent(new PointerEvent("click", options));
    return heard.splice(0);
  };
  const single = (id: string) => [`mousedown ${id}`, `click ${id}`];
  expect(press("one", 1)).toEqual(single("one"));
  expect(press("two", 2)).toEqual(["dblclick one"]);
  // The pointer was moved, or the second click is on something above the lists.
  press("one", 1);
  expect(press("two", 1)).toEqual(single("two"));
  expect(press("quick", 2)).toEqual(single("quick"));
  // On the row itself, all events are passed on.
  press("one", 1);
  expect(press("one", 2)).toEqual([...single("one"), "dblclick one"]);
});

it("ignores the second press if the first one has opened or closed a dialog, or moved a field, or a list to a finger", () => {
  document.body.innerHTML = `<div id="bookmarkManagerScrollClip"><a id="row"></a><p class="menuList"><a id="next"></a></p><div class="floating"><a id="menu"></a><input id="field"></div></div>
    <div aria-modal="true"><button id="cancel"></button></div><dialog><button id="delete"></button></dialog>`;
  const heard: string[] = [];
  document.addEventListener("click", ({ target }) => heard.push((target as Element).id), { signal: ended.signal });
  ignoreStraySecondClicks(ended.signal);
  const press = (id: string, detail: number, pointerType = "mouse") => {
    find(`#${id}`).dispatchEvent(new PointerEvent("pointerdown", { bubbles: true, pointerType }));
    for (const type of ["mousedown", "click"])
      find(`#${id}`).dispatchEvent(new MouseEvent(type, { bubbles: true, detail }));
    return heard.splice(0);
  };
  const pair = (first: string, second: string) => [...press(first, 1), ...press(second, 2)];
  expect([pair("cancel", "menu"), pair("menu", "row")]).toEqual([["cancel"], ["menu"]]);
  expect([pair("row", "cancel"), pair("menu", "delete")]).toEqual([["row"], ["menu"]]);
  expect([pair("field", "menu"), pair("field", "field")]).toEqual([["field"], ["field", "field"]]);
  expect([...pair("row", "row"), ...pair("cancel", "cancel")]).toEqual(["row", "row", "cancel", "cancel"]);
  expect([pair("row", "next"), press("row", 1, "touch"), press("next", 2, "touch")]).toEqual([
    ["row", "next"],
    ["row"],
    [],
  ]);
});

it("shows a label when the pointer rests or the element receives keyboard focus, and hides it immediately", async () => {
  const tracker = createKeyboardNavigationTracker();
  installBasicTooltip(tracker, ended.signal);
  const shown = () => document.querySelector(".pageTooltip.visible")?.textContent;
  const pointer = (name: string, x: number, selector = "#anchor") =>
    find(selector).dispatchEvent(new MouseEvent(name, { bubbles: true, clientX: x, clientY: 10 }));

  pointer("mouseover", 10);
  vi.advanceTimersByTime(1000);
  pointer("mousemove", 12);
  vi.advanceTimersByTime(499);
  expect(shown()).toBeUndefined();
  vi.advanceTimersByTime(1);
  expect(shown()).toBe("Pin");
  find("#anchor").dataset["title"] = "Unpin";
  await Promise.resolve();
  expect(shown()).toBe("Unpin");
  pointer("click", 12);
  expect(shown()).toBeUndefined();

  // The button's menu is open.
  find("#anchor").ariaExpanded = "true";
  pointer("mouseover", 10);
  vi.advanceTimersByTime(1500);
  expect(shown()).toBeUndefined();
  find("#anchor").ariaExpanded = "false";

  pointer("mouseover", 10);
  vi.advanceTimersByTime(1000);
  pointer("mousemove", 13);
  vi.advanceTimersByTime(1499);
  expect(shown()).toBeUndefined();
  pointer("mouseover", 10, "#quick");
  vi.advanceTimersByTime(0);
  expect(shown()).toBe("Add");

  pointer("pointerdown", 10, "#quick");
  find("#anchor").focus();
  vi.advanceTimersByTime(2000);
  expect(shown()).toBeUndefined();
  find("#anchor").dispatchEvent(new KeyboardEvent("keydown", { key: "Tab", code: "Tab", bubbles: true }));
  find("#quick").focus();
  vi.advanceTimersByTime(0);
  expect(shown()).toBe("Add");

  // Some buttons have the title of a bookmark as their label.
  find("#quick").dataset["title"] = "A long title ".repeat(50);
  await Promise.resolve();
  expect(document.querySelector(".pageTooltip")!.getBoundingClientRect().right).toBeLessThanOrEqual(innerWidth);

  ended.abort();
  expect(document.querySelector(".pageTooltip")).toBeNull();
});

it("hides a header that isn't pinned when the pointer moves away, but not while the user types in it", () => {
  document.body.insertAdjacentHTML("afterbegin", "<header id='header'><input id='searchAll' /></header>");
  const header = find("#header");
  revealHeader(header, ended.signal);
  const isShownAt = (clientY: number) => {
    window.dispatchEvent(new MouseEvent("mousemove", { clientY }));
    return header.matches(".over");
  };
  expect([isShownAt(59), isShownAt(500)]).toEqual([true, false]);
  find("#searchAll").focus();
  expect(isShownAt(510)).toBe(true);
  find("#searchAll").blur();
  expect(header.matches(".over")).toBe(false);
});
