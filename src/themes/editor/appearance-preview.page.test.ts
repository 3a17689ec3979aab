import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { page } from "vitest/browser";
import "../../core/styles/base.css";
import { defineColorPicker } from "../../core/ui/color-picker/index.ts";
import type { AppearancePreviewBinding } from "./appearance-preview.ts";
import { bindAppearancePreview } from "./index.ts";

const { body } = document;
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const isSeen = (selector: string) => {
  for (const fade of document.getAnimations()) fade.finish();
  return find(selector).checkVisibility({ opacityProperty: true });
};
const notice = () => document.querySelector(".settings-preview-notice")?.textContent;

/** The calls that the lists received, and their position */
let told: unknown[];
let lists: { scrollLeft: number; scrollTop: number };
let snaps: boolean;
let preview: AppearancePreviewBinding;

function bind(enabled = true): void {
  preview = bindAppearancePreview(find("#root"), {
    enabled,
    returnLabel: "Return",
    returnHint: "Tap to return",
    backgroundChangedLabel: "New background",
    appearanceChangedLabel: "New look",
    restoreFocus: (element) => element.focus({ preventScroll: true }),
  });
}

/** Sends an event of a mouse or pen to the element at a point. Returns whether the browser would still handle it. */
function send(type: string, x: number, y: number, target = document.elementFromPoint(x, y)!): boolean {
  const options = { clientX: x, clientY: y, bubbles: true, cancelable: true, composed: true, detail: 1 };
  const pointer = { ...options, pointerId: 1, isPrimary: true, pointerType: "mouse" };
  const event = type.startsWith("pointer") ? new PointerEvent(type, pointer) : new MouseEvent(type, options);
  return target.dispatchEvent(event);
}

function touch(type: string, ...points: [x: number, y: number][]): void {
  const target = find(".settings-preview-return");
  const touches = points.map(([clientX, clientY], identifier) => new Touch({ identifier, target, clientX, clientY }));
  const changedTouches = touches.slice(-1);
  const isOver = type === "touchend";
  target.dispatchEvent(
    new TouchEvent(type, { touches: isOver ? [] : touches, changedTouches, bubbles: true, cancelable: true }),
  );
}

function press(type: string, key: string, more: KeyboardEventInit = {}): boolean {
  const options = { key, bubbles: true, cancelable: true, ...more };
  return document.activeElement!.dispatchEvent(new KeyboardEvent(type, options));
}

const middle = (element: Element): [x: number, y: number] => {
  const { height, left, top, width } = element.getBoundingClientRect();
  return [left + width / 2, top + height / 2];
};

beforeEach(async () => {
  await page.viewport(480, 700);
  vi.useFakeTimers({
    toFake: ["setTimeout", "clearTimeout", "performance", "requestAnimationFrame", "cancelAnimationFrame"],
  });
  defineColorPicker();
  body.className = "settings settingsOpen";
  body.innerHTML = `<div id="menuStack"></div>
    <div id="root" class="floating" style="position: fixed; inset: 0">
      <button id="settingsBack">Back</button><button id="appearancePreview">See</button>
      <div id="settingsThemePage" class="active">
        <p id="other">Other</p>
        <p id="group" data-appearance-preview-group><span id="name">Blur</span>
          <button id="slider" data-appearance-preview style="display: block; width: 200px">Slider</button></p>
        <dovenix-color-picker data-appearance-preview></dovenix-color-picker>
      </div>
      <p id="kept" data-appearance-preview-keep>Kept</p>
    </div>`;
  told = [];
  snaps = false;
  lists = { scrollLeft: 500, scrollTop: 500 };
  const port = Object.assign(lists, {
    clientWidth: 480,
    clientHeight: 600,
    interrupt() {},
    beginPan: () => snaps,
    endPan: (velocity = 0) => told.push(velocity),
  });
  Object.assign(find("#menuStack"), { scrollPort: port });
  bind();
});
afterEach(() => {
  preview.destroy();
  vi.useRealTimers();
  body.replaceChildren();
  body.removeAttribute("class");
});

it("shows only the control while it is dragged, and briefly displays the new value", () => {
  const [x, y] = middle(find("#slider"));
  const seen = () => ["#slider", "#name", "#kept", "#other", "#settingsBack"].filter(isSeen);
  const all = seen();
  send("mousedown", x, y);
  send("mousemove", x + 5, y);
  expect([seen(), notice()]).toEqual([all, undefined]);
  send("mousemove", x + 6, y);
  vi.advanceTimersByTime(5000);
  expect([seen(), notice()]).toEqual([["#slider", "#name", "#kept"], "✓New look"]);
  expect(getComputedStyle(find("#root")).backgroundColor).toBe("rgba(0, 0, 0, 0)");
  send("mouseup", x + 6, y);
  expect([seen(), notice(), document.querySelector("[class*=settings-preview]:not([role])")]).toEqual([
    all,
    "✓New look",
    null,
  ]);
  vi.advanceTimersByTime(1500);
  expect(notice()).toBe(undefined);

  // If the system cancels a press, or the user leaves the window, everything is shown immediately.
  for (const end of [() => preview.exit(), () => window.dispatchEvent(new Event("blur"))]) {
    send("mousedown", x, y);
    send("mousemove", x + 9, y);
    expect(seen()).not.toEqual(all);
    end();
    expect([seen(), notice()]).toEqual([all, undefined]);
    send("mousemove", x + 30, y);
    expect(seen()).toEqual(all);
  }
});

it("shows a tapped color for a moment, and longer if the user continues", () => {
  const picker = find("dovenix-color-picker");
  picker.shadowRoot!.querySelector<HTMLElement>(".trigger")!.click();
  const area = picker.shadowRoot!.querySelector("[data-picker=hue]")!;
  const [x, y] = middle(area);
  const tap = () => {
    send("pointerdown", x, y, area);
    send("pointerup", x, y, area);
  };
  const shown = () => [picker.getAttribute("settings-preview-control"), isSeen("#other")];
  tap();
  expect(shown()).toEqual(["hue", false]);
  vi.advanceTimersByTime(1400);
  send("pointerdown", x, y, area);
  vi.advanceTimersByTime(1400);
  expect(shown()).toEqual(["hue", false]);
  send("pointerup", x, y, area);
  vi.advanceTimersByTime(1499);
  expect(shown()).toEqual(["hue", false]);
  vi.advanceTimersByTime(1);
  expect([...shown(), notice()]).toEqual([null, true, undefined]);
  tap();
  send("pointerdown", ...middle(find("#other")), find("#other"));
  expect(shown()).toEqual([null, true]);
});

it("shows only the lists until a tap, which doesn't activate anything else", () => {
  const clicked = vi.fn();
  find("#root").addEventListener("click", clicked);
  find("#appearancePreview").click();
  clicked.mockClear();
  const root = find("#root");
  expect([root.inert, isSeen("#root"), document.activeElement!.ariaLabel]).toEqual([true, false, "Return"]);

  send("pointerdown", 200, 300);
  send("pointermove", 195, 300);
  expect(lists.scrollLeft).toBe(500);
  send("pointermove", 150, 310);
  vi.advanceTimersByTime(16);
  send("pointermove", 100, 320);
  send("pointerup", 100, 320);
  send("click", 100, 320);
  vi.advanceTimersByTime(500);
  // Releasing the mouse stops the lists immediately.
  expect([lists.scrollLeft, lists.scrollTop, told, root.inert]).toEqual([595, 500, [0], true]);

  send("pointerdown", 50, 20);
  send("pointerup", 50, 20);
  expect([root.inert, isSeen("#root"), document.activeElement!.id]).toEqual([false, true, "appearancePreview"]);
  send("click", 50, 20, find("#settingsBack"));
  expect(clicked).not.toHaveBeenCalled();
  send("pointerdown", 50, 20, find("#settingsBack"));
  send("click", 50, 20, find("#settingsBack"));
  expect(clicked).toHaveBeenCalledOnce();
});

it("lets a flick move the lists, unless motion is reduced or a second finger touches them", () => {
  find("#appearancePreview").click();
  const flick = () => {
    lists.scrollTop = 500;
    touch("touchstart", [100, 400]);
    for (let y = 380; y >= 300; y -= 20) {
      vi.advanceTimersByTime(16);
      touch("touchmove", [100, y]);
    }
    touch("touchend", [100, 300]);
    const atRelease = lists.scrollTop;
    vi.advanceTimersByTime(2000);
    return [atRelease, lists.scrollTop > 650];
  };
  expect(flick()).toEqual([600, true]);
  body.classList.add("reducedMotion");
  expect(flick()).toEqual([600, false]);
  body.classList.remove("reducedMotion");

  touch("touchstart", [100, 400]);
  touch("touchstart", [100, 400], [200, 400]);
  touch("touchend", [100, 400]);
  expect(find("#root").inert).toBe(true);
  touch("touchstart", [100, 400]);
  touch("touchend", [100, 400]);
  expect(find("#root").inert).toBe(false);
});

it("reacts to wheel and keys, and consumes the last key", () => {
  find("#appearancePreview").click();
  const turn = (options: WheelEventInit) => {
    Object.assign(lists, { scrollLeft: 500, scrollTop: 500 });
    told = [];
    window.dispatchEvent(new WheelEvent("wheel", { cancelable: true, ...options }));
    vi.advanceTimersByTime(140);
    return [lists.scrollLeft, lists.scrollTop, told.length];
  };
  expect(turn({ deltaY: 30 })).toEqual([500, 530, 0]);
  expect(turn({ deltaY: 30, shiftKey: true })).toEqual([530, 500, 1]);
  expect(turn({ deltaX: 2, deltaMode: WheelEvent.DOM_DELTA_LINE })).toEqual([532, 500, 1]);
  expect(turn({ deltaY: -1, deltaMode: WheelEvent.DOM_DELTA_PAGE })).toEqual([500, -100, 0]);

  Object.assign(lists, { scrollLeft: 500, scrollTop: 500 });
  told = [];
  for (const key of ["ArrowLeft", "ArrowDown"]) press("keydown", key);
  expect([lists.scrollLeft, lists.scrollTop, told]).toEqual([420, 580, [-80]]);

  const heard = vi.fn();
  for (const type of ["keydown", "keyup"]) find("#root").addEventListener(type, heard);
  // The key that pressed the button is still held down.
  press("keydown", "Enter", { repeat: true });
  expect(find("#root").inert).toBe(true);
  press("keydown", "Escape");
  expect(document.activeElement!.id).toBe("appearancePreview");
  press("keydown", "Escape", { repeat: true });
  press("keyup", "Escape");
  expect(heard).not.toHaveBeenCalled();
  press("keydown", "Escape");
  expect(heard).toHaveBeenCalledOnce();
});

it("shows a new background alone, and leaves the settings as they were", () => {
  find("#slider").focus();
  find("#root").inert = true;
  preview.backgroundChanged();
  expect([isSeen("#root"), isSeen(".settings-preview-return > span"), notice()]).toEqual([
    false,
    false,
    "✓New background",
  ]);
  vi.advanceTimersByTime(1500);
  expect([isSeen("#root"), find("#root").inert, notice()]).toEqual([true, true, undefined]);
});

it("is only available if it is turned on and the settings cover the lists", async () => {
  const isOffered = () => {
    preview.backgroundChanged();
    const isShown = document.querySelector(".settings-preview-return") !== null;
    preview.exit();
    return [isSeen("#appearancePreview"), isShown];
  };
  expect(isOffered()).toEqual([true, true]);
  find("#settingsThemePage").classList.remove("active");
  expect(isOffered()).toEqual([true, false]);
  find("#settingsThemePage").classList.add("active");

  find("#appearancePreview").click();
  await page.viewport(900, 700);
  await vi.waitFor(() => expect(find("#appearancePreview").className).toBe("hidden"));
  expect([find("#root").inert, document.activeElement!.id, ...isOffered()]).toEqual([
    false,
    "settingsBack",
    false,
    false,
  ]);

  await page.viewport(480, 700);
  preview.destroy();
  bind(false);
  expect(isOffered()).toEqual([false, false]);
  const [x, y] = middle(find("#slider"));
  send("mousedown", x, y);
  send("mousemove", x + 9, y);
  expect(isSeen("#other")).toBe(true);
});
