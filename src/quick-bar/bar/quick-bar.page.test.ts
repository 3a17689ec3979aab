import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { page } from "vitest/browser";
import { QUICK_BAR_ID, type StackRecord } from "../../../shared/bookmarks/stack-record.ts";
import { find } from "../../lists/open-lists-fixture.ts";
import { answers, sent } from "../../server/requests/account-fixture.ts";
import { services } from "../../server/requests/request-fixture.ts";
import { answerNext, event, idsIn, item, state } from "../../server/sync/sync-fixture.ts";
import { closeBar, openBar, point, shortcut, shortcuts } from "./bar-fixture.ts";
import type { QuickBar } from "./quick-bar.ts";

let bar: QuickBar;

const row = (id: number) => find(`#menuStack .stack_id_${id}`);
const nextPicture = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
const saves = () => sent.map(({ fields }) => fields).filter(({ proc }) => proc !== "sync");

function mouse(type: string, x: number, y: number, init: MouseEventInit = {}, target: EventTarget = window): void {
  const place = { clientX: x, clientY: y, bubbles: true, cancelable: true, buttons: type === "mouseup" ? 0 : 1 };
  target.dispatchEvent(new MouseEvent(type, { ...place, ...init }));
}

/** Drags an element to a position and drops it. */
async function drag(element: HTMLElement, x: number, y: number, init: MouseEventInit = {}, beforeDrop = () => {}) {
  const { left, top } = element.getBoundingClientRect();
  mouse("mousedown", left + 20, top + 20, {}, element);
  await new Promise((resolve) => setTimeout(resolve, 60));
  mouse("mousemove", left + 30, top + 30, init);
  await nextPicture();
  await nextPicture();
  mouse("mousemove", x, y, init);
  await nextPicture();
  mouse("mousemove", x, y, init);
  await nextPicture();
  beforeDrop();
  mouse("mouseup", x, y, init);
  await nextPicture();
  await vi.waitFor(() => expect(bar.saves.pendingSaves).toBe(0));
}

/** The vertical center of a position on the bar */
const heightOf = (place: number) => bar.items.container.getBoundingClientRect().top + 6 + 50 * place + 20;

beforeEach(async () => {
  await page.viewport(1200, 800);
  ({ bar } = await openBar());
});

afterEach(() => {
  vi.useRealTimers();
  closeBar();
});

it("opens when the pointer stays at the edge, and closes a moment after it has left", () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const exists = () => find("#leftBar")?.classList.contains("open") ?? false;
  const steps: [x: number, wait: number, isOpen: boolean][] = [
    [56, 500, false],
    [55, 99, false],
    // The pointer only moves across the edge.
    [300, 500, false],
    [55, 100, true],
    [300, 249, true],
    [10, 500, true],
    [300, 250, false],
    [10, 100, true],
  ];
  for (const [x, wait, isOpen] of steps) {
    point("pointermove", x);
    vi.advanceTimersByTime(wait);
    expect([x, wait, exists(), state.disableSearch]).toEqual([x, wait, isOpen, isOpen]);
  }
  point("pointermove", 300);
  vi.advanceTimersByTime(750);
  expect(find("#leftBar")).toBeNull();
});

it("stays closed during a native drag of the browser", () => {
  point("pointercancel", 0, 0);
  point("pointerleave", 0, 0, {}, document.documentElement);
  expect(bar.template.isConnected).toBe(false);
  point("pointermove", 0);
  expect(bar.template.isConnected).toBe(true);
});

it("creates shortcuts from dropped items: copies of links, and links to folders", async () => {
  expect(shortcuts(bar)).toEqual([91, 92, 93]);
  await bar.open({ immediate: true });
  const answer = (seq: number, stack: StackRecord, also: object) => {
    const updateSync = [event(seq, { ...stack, event_action: "add", key: "order_id", value: stack.order_id, stack })];
    answers.push(() => Response.json({ success: "true", sync_id: 100 + seq, updateSync, ...also }));
  };
  const copy = { ...item(94, QUICK_BAR_ID, 2), value: "https://example.org/12" };
  answer(11, copy, { stacks: [copy] });
  await drag(row(12), 30, heightOf(1), {}, () => expect(shortcuts(bar)).toEqual([91, 0, 92, 93]));
  expect(saves()[0]).toMatchObject({ proc: "duplicate", stack_ids: "12", parent_id: "-1", order_id: "2" });
  expect([shortcuts(bar), idsIn(1)]).toEqual([
    [91, 94, 92, 93],
    [11, 12, 13, 14],
  ]);

  sent.length = 0;
  const link = { ...item(95, QUICK_BAR_ID, 5), value: bar.items.list[3]!.stack!.value };
  answer(12, link, link);
  await drag(row(2), 30, 700);
  expect(saves()[0]).toMatchObject({ proc: "new", parent_id: "-1", order_id: "5" });
  expect(decodeURIComponent(decodeURIComponent(saves()[0]!["value"]!))).toBe(link.value);
  expect(shortcuts(bar)).toEqual([91, 94, 92, 93, 95]);
});

it("restores the old order if the server refuses a new one, and shows the error once", async () => {
  await bar.open({ immediate: true });
  answerNext({ success: "false", error: "No." });
  answerNext({ updateSync: [] });
  await drag(shortcut(91), 30, heightOf(2));
  expect(saves()[0]).toMatchObject({ proc: "move", stack_id: "91", parent_id: "-1", order_id: "3" });
  expect([shortcuts(bar), idsIn(QUICK_BAR_ID)]).toEqual([
    [91, 92, 93],
    [91, 92, 93],
  ]);
  expect(services.hard_message).toHaveBeenCalledOnce();
  expect(find("#hard_message")).toBeNull();

  // Back to its old position, even if the pointer leaves the window
  sent.length = 0;
  await drag(shortcut(91), -20, heightOf(0));
  expect([shortcuts(bar), saves()]).toEqual([[91, 92, 93], []]);
});

it("moves shortcuts into the lists, and removes them when they are dropped outside", async () => {
  await bar.open({ immediate: true });
  const { left, top } = row(13).getBoundingClientRect();
  const dropped: [id: number, init: MouseEventInit, sign: string, saved: object][] = [
    [91, { altKey: true }, "copy", { proc: "duplicate", stack_ids: "91", parent_id: "1", order_id: "3" }],
    [93, { altKey: true }, "link", { proc: "duplicate", stack_ids: "93", parent_id: "1", order_id: "3" }],
    [93, { altKey: true, shiftKey: true }, "copy", { proc: "duplicate", stack_ids: "2", parent_id: "1" }],
    [93, {}, "move", { proc: "move", stack_id: "2", parent_id: "1", order_id: "3" }],
  ];
  for (const [id, init, sign, saved] of dropped) {
    sent.length = answers.length = 0;
    answerNext({ success: "false", error: "No." });
    answerNext({ updateSync: [] });
    const isShown = () => expect(find("#hover_marker_display > .drag-action-icons").dataset["action"]).toBe(sign);
    await drag(shortcut(id), left + 50, top + 5, init, isShown);
    document.querySelector("#hard_message_backdrop")?.remove();
    expect(saves()[0]).toMatchObject(saved);
    expect(shortcuts(bar)).toEqual([91, 92, 93]);
  }

  // A folder can't be moved into itself. The key for creating a link takes effect immediately.
  const own = row(2).getBoundingClientRect();
  const held = () => {
    const { classList, lastElementChild } = find("#hover_marker_display");
    const sign = classList.contains("invalid") ? "no" : (lastElementChild as HTMLElement).dataset["action"];
    return [sign, find("#hover_marker").matches(".invalid")];
  };
  sent.length = 0;
  await drag(shortcut(93), own.left + 50, own.top + 23, {}, () => {
    expect(held()).toEqual(["no", true]);
    window.dispatchEvent(new KeyboardEvent("keydown", { key: "Alt", altKey: true }));
    expect(held()).toEqual(["link", false]);
    window.dispatchEvent(new KeyboardEvent("keyup", { key: "Alt" }));
    expect(held()).toEqual(["no", true]);
  });
  expect([saves(), shortcuts(bar)]).toEqual([[], [91, 92, 93]]);

  sent.length = answers.length = 0;
  const removal = event(11, { event_action: "remove", stack_id: 92, parent_id: QUICK_BAR_ID });
  answerNext({ sync_id: 111, updateSync: [removal] });
  await drag(shortcut(92), 1100, 780);
  expect(saves()[0]).toMatchObject({ proc: "remove", stack_id: "92" });
  expect(shortcuts(bar)).toEqual([91, 93]);
});

it("shows where a shortcut comes from, and opens its web page with a double click or a key", async () => {
  await bar.open({ immediate: true });
  const opened = vi.spyOn(window, "open").mockReturnValue(null);
  const openStack = vi.fn();
  state.proc.search = { openStack };
  const clicks: [id: number, init: MouseEventInit, shown: number[], pages: number][] = [
    [91, { detail: 1 }, [11], 0],
    [91, { detail: 2 }, [], 1],
    [91, { detail: 1, ctrlKey: true }, [], 1],
    [92, { detail: 1 }, [], 1],
    // The first click has already opened the web page.
    [92, { detail: 2 }, [], 0],
    [93, { detail: 1 }, [2], 0],
    [93, { detail: 2 }, [], 0],
  ];
  for (const [id, init, shown, pages] of clicks) {
    openStack.mockClear();
    opened.mockClear();
    shortcut(id).dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, ...init }));
    const ids = openStack.mock.calls.map(([record]) => record.stack_id);
    expect([id, init, ids, opened.mock.calls.length]).toEqual([id, init, shown, pages]);
  }
  vi.restoreAllMocks();
});
