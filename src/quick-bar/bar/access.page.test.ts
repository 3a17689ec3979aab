import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { page } from "vitest/browser";
import { find } from "../../lists/open-lists-fixture.ts";
import { sent } from "../../server/requests/account-fixture.ts";
import { AppState } from "../../server/state/app-state.ts";
import { state } from "../../server/sync/sync-fixture.ts";
import { closeBar, openBar, point, press, shortcut, shortcuts } from "./bar-fixture.ts";
import type { QuickBar } from "./quick-bar.ts";

let bar: QuickBar;

const focused = () => document.activeElement?.getAttribute("stack_id");
const isOpen = () => find("#leftBar")?.classList.contains("open") ?? false;
const hold = (time: number) => vi.advanceTimersByTime(time);

/** Simulates a finger. */
function touch(type: string, x: number, y = 300, target: EventTarget = document.body): void {
  const finger = new Touch({ identifier: 1, target, clientX: x, clientY: y });
  const touches = type === "touchend" ? [] : [finger];
  target.dispatchEvent(new TouchEvent(type, { bubbles: true, cancelable: true, touches, changedTouches: [finger] }));
}

function swipe(from: number, to: number, drop = 0): void {
  touch("touchstart", from);
  for (let step = 1; step <= 4; step++) touch("touchmove", from + ((to - from) * step) / 4, 300 + (drop * step) / 4);
  touch("touchend", to, 300 + drop);
}

beforeEach(async () => {
  await page.viewport(1200, 800);
  ({ bar } = await openBar());
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
});

afterEach(() => {
  vi.useRealTimers();
  AppState.touch = false;
  closeBar();
});

it("can be opened and closed with the keyboard, even while the pointer is on a pinned header", async () => {
  state.topMenuOpen = true;
  document.body.classList.add("header-pinned");
  vi.spyOn(document, "hasFocus").mockReturnValue(true);
  const row = find("#menuStack .stack_id_12");
  row.focus();
  const toggle = (init = {}) => press("œ", { code: "KeyQ", altKey: true, ...init });
  const listen = (event: KeyboardEvent) => void bar.keyboard.handleQuickBarKey(event);
  window.addEventListener("keydown", listen);
  toggle();
  toggle({ repeat: true });
  await vi.advanceTimersByTimeAsync(100);
  const seen = [focused()];
  for (const key of ["ArrowDown", "Tab", "ArrowDown", "ArrowUp"]) {
    press(key);
    seen.push(focused());
  }
  expect(seen).toEqual(["91", "92", "93", "91", "93"]);
  // Moving the pointer away doesn't close it.
  point("pointermove", 400);
  hold(1499);
  expect([isOpen(), bar.preview.isOpen]).toEqual([true, false]);
  hold(1);
  expect(bar.preview.item?.id).toBe(93);
  press("Escape");
  expect([bar.preview.isOpen, focused()]).toEqual([false, "93"]);
  press("Escape");
  hold(250);
  expect([isOpen(), focused(), state.disableSearch]).toEqual([false, "12", false]);
  document.body.classList.remove("header-pinned");
  window.removeEventListener("keydown", listen);
  vi.restoreAllMocks();
});

it("shows remove buttons after a long press on a shortcut", async () => {
  await bar.open({ immediate: true });
  const click = (target: Element, detail = 1) =>
    target.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, detail }));
  const holds: [way: number, time: number, pointerType: string, isOn: boolean][] = [
    [0, 799, "mouse", false],
    [7, 800, "mouse", false],
    [0, 800, "touch", false],
    [6, 800, "mouse", true],
  ];
  for (const [way, time, pointerType, isOn] of holds) {
    point("pointerdown", 20, 100, { pointerType }, shortcut(91));
    point("pointermove", 20 + way, 100, { pointerType }, shortcut(91));
    hold(time);
    point("pointerup", 20, 100, { pointerType }, shortcut(91));
    expect([way, time, pointerType, bar.removal.isOn]).toEqual([way, time, pointerType, isOn]);
    bar.preview.close();
  }
  // This click only ends the press and opens nothing.
  expect(click(shortcut(91))).toBe(false);
  const buttons = bar.removal.buttons;
  expect(buttons.map(({ ariaLabel }) => ariaLabel)).toEqual([
    "Remove shortcut: Item 91",
    "Remove shortcut: Item 92",
    "Remove shortcut: Costs $1",
  ]);
  buttons[1]!.focus();
  click(buttons[1]!);
  // The next button has moved below the pointer.
  click(buttons[2]!, 2);
  expect([shortcuts(bar), document.activeElement]).toEqual([[91, 93], buttons[2]]);
  vi.useRealTimers();
  await vi.waitFor(() => expect(sent[0]?.fields).toMatchObject({ proc: "remove", stack_id: "92" }));
  click(document.body);
  expect([bar.removal.isOn, bar.removal.buttons]).toEqual([false, []]);
});

it("follows swipes in and out, and closes with a tap elsewhere", () => {
  AppState.touch = true;
  const swipes: [from: number, to: number, drop: number, isOpen: boolean][] = [
    [25, 200, 0, false],
    [24, 61, 0, false],
    [24, 90, 200, false],
    [24, 62, 0, true],
    // While the bar is open, only its edge can be swiped.
    [43, 0, 0, true],
    [60, 22, 0, true],
    [60, 21, 0, false],
  ];
  for (const [from, to, drop, expected] of swipes) {
    swipe(from, to, drop);
    expect([from, to, drop, isOpen()]).toEqual([from, to, drop, expected]);
    hold(500);
  }

  const { edgeButton } = bar.edge;
  touch("touchstart", 7, 90, edgeButton);
  touch("touchend", 7, 90, edgeButton);
  hold(100);
  expect(isOpen()).toBe(true);

  const finger = { pointerType: "touch" };
  const taps: [way: number, time: number, isOpen: boolean][] = [
    [6, 100, true],
    [0, 501, true],
    [5, 500, false],
  ];
  for (const [way, time, expected] of taps) {
    point("pointerdown", 600, 700, finger);
    point("pointermove", 600 + way, 700, finger);
    hold(time);
    point("pointerup", 600 + way, 700, finger);
    hold(250);
    expect([way, time, isOpen()]).toEqual([way, time, expected]);
  }
});

it("stays available to screen readers that can't swipe, after it has been opened once", async () => {
  const { edgeButton } = bar.edge;
  for (const opens of [true, false, true]) {
    edgeButton.click();
    await vi.advanceTimersByTimeAsync(500);
    expect([isOpen(), edgeButton.ariaExpanded, edgeButton.checkVisibility()]).toEqual([opens, String(opens), true]);
  }
  expect(getComputedStyle(edgeButton).clipPath).toBe("inset(50%)");
});

it("only closes the popup when a finger touches beside it", async () => {
  AppState.touch = true;
  swipe(10, 100);
  const element = shortcut(92);
  const tap = (time: number) => {
    const finger = { pointerType: "touch" };
    point("pointerdown", 28, 150, finger, element);
    touch("touchstart", 28, 150, element);
    hold(time);
    point("pointerup", 28, 150, finger, element);
    touch("touchend", 28, 150, element);
    return element.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, detail: 1 }));
  };
  const clicked = vi.fn();
  element.addEventListener("click", clicked);
  for (const [time, shown] of [
    [100, undefined],
    [500, 92],
  ] as const) {
    bar.preview.open(bar.items.list[0]!, shortcut(91), { sticky: true });
    tap(time);
    expect([time, bar.preview.item?.id, clicked.mock.calls.length, isOpen()]).toEqual([time, shown, 0, true]);
  }
});
