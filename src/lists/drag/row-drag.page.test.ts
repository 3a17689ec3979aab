import { afterEach, beforeEach, expect, it, onTestFinished, vi } from "vitest";
import { page } from "vitest/browser";
import { placeItemAndRow } from "../../manager/place-item-and-row.ts";
import { answers, leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { services } from "../../server/requests/request-fixture.ts";
import type { SyncEngine } from "../../server/state/sync-types.ts";
import { answerNext, edited, event, idsIn, moved, state } from "../../server/sync/sync-fixture.ts";
import { listHooks } from "../list-hooks.ts";
import { find, openLists, waitUntilStill } from "../open-lists-fixture.ts";
import { panelStrip } from "../panels/panels.ts";
import { filterRows } from "../rows/folder-rows.ts";
import { deselectItems, objMultiSelect } from "../selection/selection.ts";
import type { DragPartner } from "./drag-partner.ts";
import { DragOutSampler } from "./motion/drag-out-sampler.ts";
import { rowMotion, startRowMotion } from "./motion/row-motion.ts";

let sync: SyncEngine;

/** As in the style sheets */
const ROW_HEIGHT = 46.5;

const row = (id: number) => find(`#menuStack .stack_id_${id}`);
const rowsIn = (folder: number) =>
  [...document.querySelectorAll(`.parent_id_${folder} > .listPH > .menuItem:not(.hidden)`)].map((each) =>
    Number(each.getAttribute("stack_id")),
  );
const nextPicture = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
const isDragging = () => document.querySelector("#hover_marker, .transparent-overlay") !== null;

/** Sends a mouse event at a point: to the given element, or to the window. */
function mouse(type: string, x: number, y: number, init: MouseEventInit = {}, target: EventTarget = window): boolean {
  const buttons = type === "mouseup" ? 0 : 1;
  const place = { clientX: x, clientY: y, bubbles: true, cancelable: true, buttons };
  return target.dispatchEvent(new MouseEvent(type, { ...place, ...init }));
}

/** Presses the middle of a row. Returns whether the browser would handle the press itself. */
function press(id: number, init?: MouseEventInit): boolean {
  const { left, top } = row(id).getBoundingClientRect();
  return mouse("mousedown", left + 50, top + ROW_HEIGHT / 2, init, row(id));
}

/** Drags a row over another one, to a height given as a share of that row's height. */
async function drag(id: number, target: number, share: number): Promise<void> {
  await nextPicture();
  for (const glide of document.getAnimations()) glide.finish();
  press(id);
  await new Promise((resolve) => setTimeout(resolve, 60));
  const { left, top } = row(target).getBoundingClientRect();
  const go = () => mouse("mousemove", left + 50, top + share * ROW_HEIGHT);
  go();
  await nextPicture();
  await nextPicture();
  go();
  await nextPicture();
}

const release = () => mouse("mouseup", 0, 0);

async function dragAndDrop(id: number, target: number, share: number): Promise<void> {
  await drag(id, target, share);
  release();
}

beforeEach(async () => {
  await page.viewport(1200, 800);
  sync = await openLists([0, 1]);
  state.alterStackOrder = placeItemAndRow;
  listHooks.dragPartner = undefined;
  state.proc.search = {};
  startRowMotion();
  await waitUntilStill();
});

afterEach(() => {
  release();
  rowMotion()!.destroy();
  leaveAccount();
});

it("puts rows where they are dropped, and saves the moves one after the other", async () => {
  let answer = (_: Response) => {};
  answers.push(() => new Promise((resolve) => (answer = resolve)));
  await dragAndDrop(14, 11, 0.2);
  expect([rowsIn(1), isDragging()]).toEqual([[14, 11, 12, 13], false]);
  await dragAndDrop(13, 14, 0.9);
  await dragAndDrop(12, 13, 0.9);
  expect([rowsIn(1), sent.length]).toEqual([[14, 13, 12, 11], 1]);
  // Lists that are asked for more rows meanwhile don't build any row twice.
  await vi.waitFor(() => expect(idsIn(1)).toEqual([14, 11, 12, 13]));
  answer(Response.json({ success: "true", updateSync: [] }));
  await vi.waitFor(() => expect(sent).toHaveLength(3));
  expect(sent.map(({ fields }) => [fields["stack_id"], fields["parent_id"], fields["order_id"]])).toEqual([
    ["14", "1", "1"],
    ["13", "1", "2"],
    ["12", "1", "3"],
  ]);
  for (const ids of [rowsIn(1), idsIn(1)]) expect(ids).toEqual([14, 13, 12, 11]);

  await dragAndDrop(13, 13, 0.6);
  await nextPicture();
  expect(sent).toHaveLength(3);
});

it("allows selecting and dragging a row whose previous move isn't saved yet", async () => {
  const pending: ((answer: Response) => void)[] = [];
  const hold = () => new Promise<Response>((resolve) => pending.push(resolve));
  answers.push(hold, hold);
  await dragAndDrop(14, 11, 0.2);
  await dragAndDrop(13, 1, 0.1);
  expect([rowsIn(0), rowsIn(1), sent.length]).toEqual([[13, 1, 2], [14, 11, 12], 1]);
  row(13).dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, detail: 1, altKey: true }));
  expect([...objMultiSelect.keys()]).toEqual([13]);
  deselectItems();

  await dragAndDrop(13, 11, 0.9);
  expect([rowsIn(0), rowsIn(1)]).toEqual([
    [1, 2],
    [14, 11, 13, 12],
  ]);
  pending[0]!(Response.json({ success: "true", updateSync: [] }));
  await vi.waitFor(() => expect(sent[1]?.fields).toMatchObject({ stack_id: "13", parent_id: "0", order_id: "1" }));
  // The first place where the row was dropped no longer counts.
  expect([idsIn(0), rowsIn(0), rowsIn(1)]).toEqual([
    [13, 1, 2],
    [1, 2],
    [14, 11, 13, 12],
  ]);
  pending[1]!(Response.json({ success: "true", updateSync: [] }));
  await vi.waitFor(() => expect(sent[2]?.fields).toMatchObject({ stack_id: "13", parent_id: "1", order_id: "3" }));
  await vi.waitFor(() => expect([rowsIn(1), idsIn(1)]).toEqual(Array(2).fill([14, 11, 13, 12])));

  // A user who opens the folder that the row went into finds it there.
  answers.push(hold);
  await dragAndDrop(14, 11, 0.9);
  await dragAndDrop(11, 2, 0.5);
  row(2).click();
  await vi.waitFor(() => expect(rowsIn(2)).toEqual([3, 11]));
  expect(idsIn(2)).toEqual([3]);
  pending[2]!(Response.json({ success: "true", updateSync: [] }));
  await vi.waitFor(() => expect(idsIn(2)).toEqual([3, 11]));
});

it.each([
  { what: "brings an edit of others", updateSync: [edited(11, 31, "Theirs"), moved(12, 14, "order_id", 1)] },
  { what: "is lost", updateSync: [moved(11, 14, "order_id", 1)], isLost: true },
])("keeps the order of two drops when the first response $what", async ({ isLost, updateSync }) => {
  const drop = () => Promise.reject(new TypeError("The connection dropped."));
  // The move is retried once automatically, then the page asks the server what has happened.
  if (isLost) answers.push(drop, drop);
  let answer = (_: Response) => {};
  answers.push(() => new Promise((resolve) => (answer = resolve)));
  await dragAndDrop(14, 11, 0.2);
  await dragAndDrop(13, 14, 0.9);
  const posts = isLost ? 3 : 1;
  await vi.waitFor(() => expect(sent).toHaveLength(posts));
  answer(Response.json({ success: "true", updateSync }));
  await vi.waitFor(() => expect(sent[posts]?.fields).toMatchObject({ stack_id: "13", order_id: "2" }));
  await vi.waitFor(() => expect(rowsIn(1)).toEqual([14, 13, 11, 12]));
});

it("drops a row at the end of a list that ends just above the window's edge", async () => {
  const strip = find("#menuStack");
  strip.style.height = `${innerHeight}px`;
  const { bottom, left } = find(".parent_id_1").getBoundingClientRect();
  await page.viewport(1200, Math.round(bottom) + 12);
  press(12);
  await new Promise((resolve) => setTimeout(resolve, 60));
  for (let move = 0; move < 2; move++) {
    mouse("mousemove", left + 50, bottom + 6);
    await nextPicture();
    await nextPicture();
  }
  release();
  await vi.waitFor(() => expect(sent[0]?.fields).toMatchObject({ stack_id: "12", order_id: "4" }));
});

it.each([true, false])(
  "keeps the scroll position at the end of a long list when a row returns to its place (sticky lists: %s)",
  async (isSticky) => {
    document.body.classList.toggle("sticky", isSticky);
    onTestFinished(() => document.body.classList.remove("sticky"));
    find("#menuStack").style.height = "200px";
    await waitUntilStill();
    panelStrip().viewport.scrollTop = 1000;
    await waitUntilStill();
    const { left, top } = row(13).getBoundingClientRect();
    press(13);
    await new Promise((resolve) => setTimeout(resolve, 60));
    for (let move = 0; move < 3; move++) {
      mouse("mousemove", left + 900, top + move);
      await nextPicture();
      await nextPicture();
    }
    mouse("mouseup", left + 900, top);
    await nextPicture();
    await Promise.all(document.getAnimations().map(({ finished }) => finished));
    await nextPicture();
    expect(row(13).getBoundingClientRect().top).toBeCloseTo(top, 0);
  },
);

it("drops a row next to a visible one in a filtered list", async () => {
  const panel = find(".parent_id_1");
  for (const id of [12, 14]) state.stack[1]![id]![0].nickname = `Other ${id}`;
  filterRows(panel, "other");
  await dragAndDrop(14, 12, 0.2);
  await vi.waitFor(() => expect(rowsIn(1)).toEqual([11, 14, 12, 13]));
});

it("returns a row that can't be moved to its place, and shows a message", async () => {
  answerNext({ success: "false", error: "Not there." });
  answerNext({ updateSync: [] });
  await dragAndDrop(14, 11, 0.2);
  expect(rowsIn(1)).toEqual([14, 11, 12, 13]);
  await vi.waitFor(() => expect(rowsIn(1)).toEqual([11, 12, 13, 14]));
  expect(services.hard_message).toHaveBeenCalledOnce();

  // The tree is out of date, and without a network it can't be updated.
  await sync.generalUpdate({ updateSync: [moved(12, 99, "order_id", 1)] }).catch(() => {});
  vi.mocked(fetch).mockRejectedValue(new TypeError("No network"));
  await dragAndDrop(14, 11, 0.2);
  await vi.waitFor(() => expect(services.hard_message).toHaveBeenCalledTimes(2));
  await vi.waitFor(() => expect(rowsIn(1)).toEqual([11, 12, 13, 14]));
});

it("opens a folder during a drag, and drops the row into it", async () => {
  await drag(14, 2, 0.5);
  expect(row(2).className).toContain("folderOver");
  await vi.waitFor(() => expect(rowsIn(2)).toEqual([3]));
  // The list that the row came from is closed by now. Opening a folder can also move the lists away from the pointer.
  const { left, top } = row(2).getBoundingClientRect();
  panelStrip().style.translate = "0 400px";
  onTestFinished(() => void panelStrip().style.removeProperty("translate"));
  mouse("mousemove", left + 51, top + ROW_HEIGHT / 2 + 1);
  await nextPicture();
  release();
  await vi.waitFor(() => expect(sent[0]?.fields).toMatchObject({ stack_id: "14", parent_id: "2", order_id: "2" }));
  expect([rowsIn(2), isDragging()]).toEqual([[3, 14], false]);
});

it("focuses the row next to the old place when a row went into a closed folder", async () => {
  for (const id of [12, 14]) {
    await dragAndDrop(id, 2, 0.5);
    await vi.waitFor(() => expect(document.activeElement).toBe(row(13)));
  }
  expect([rowsIn(1), document.querySelector(".parent_id_2")]).toEqual([[11, 13], null]);
});

it("doesn't drop a folder into itself", async () => {
  await drag(1, 13, 0.9);
  const marker = find("#hover_marker");
  expect([marker.className, marker.previousElementSibling]).toEqual([expect.stringContaining("invalid"), row(13)]);
  release();
  await nextPicture();
  expect([rowsIn(0), rowsIn(1), sent.length]).toEqual([[1, 2], [11, 12, 13, 14], 0]);
});

it("ignores clicks, other buttons and rows that can't be dragged, such as those of an account that is still loading", async () => {
  const field = document.createElement("input");
  document.body.append(field);
  field.focus();
  press(12);
  await new Promise((resolve) => setTimeout(resolve, 60));
  const { left, top } = row(12).getBoundingClientRect();
  mouse("mousemove", left + 52, top + ROW_HEIGHT / 2 + 10);
  await nextPicture();
  // The focus moves to the row, as with any press, so that a field which loses it can save its text.
  expect([isDragging(), document.activeElement]).toEqual([false, row(12)]);
  release();

  expect(press(12, { button: 2 })).toBe(true);
  row(12).classList.add("editMode");
  expect(press(12)).toBe(true);
  row(12).className = row(12).className.replace("editMode", "webfeed");
  await drag(12, 14, 0.5);
  expect(isDragging()).toBe(false);
  const { sync: cursor } = state;
  delete (state as Partial<typeof state>).sync;
  await drag(13, 14, 0.5);
  expect(isDragging()).toBe(false);
  state.sync = cursor;
  state.layout = "public";
  expect(press(13)).toBe(true);
  state.layout = "user";
});

it("ends when others change a folder or list involved, on Escape and when the window loses the focus", async () => {
  const ends: [() => unknown, boolean][] = [
    [() => sync.generalUpdate({ updateSync: [{ ...moved(11, 12, "order_id", 1), parent_id: 1 }] }, true), true],
    [
      () => sync.generalUpdate({ updateSync: [event(12, { event_action: "remove", stack_id: 3, parent_id: 2 })] }),
      false,
    ],
    // Changes that this window made itself don't end the drag.
    [
      () => sync.generalUpdate({ sync_id: 113, updateSync: [{ ...moved(13, 11, "order_id", 1), parent_id: 1 }] }),
      false,
    ],
    // Many moves are applied together.
    [
      () => {
        const moves = Array.from({ length: 30 }, (_, index) => moved(14 + index, index % 2 ? 14 : 13, "order_id", 1));
        return sync.generalUpdate({ updateSync: moves.map((move) => ({ ...move, parent_id: 1 })) });
      },
      true,
    ],
    [() => window.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" })), true],
    [() => window.dispatchEvent(new Event("blur")), true],
  ];
  const clicked = vi.fn();
  row(14).addEventListener("click", clicked);
  for (const [happen, isEnd] of ends) {
    await drag(14, 13, 0.2);
    expect(isDragging()).toBe(true);
    await happen();
    expect(isDragging()).toBe(!isEnd);
    window.dispatchEvent(new Event("bookmarkdragcancel"));
    expect([isDragging(), rowsIn(1)]).toEqual([false, idsIn(1)]);
    // Releasing the mouse button over the row doesn't open anything.
    release();
    mouse("click", 0, 0, { detail: 1 }, row(14));
  }
  expect([sent, clicked.mock.calls]).toEqual([[], []]);
});

it("asks for confirmation first if the account is set to do so", async () => {
  state.settings.config = { moveConfirmation: 1 };
  for (const [button, order] of [
    [0, [11, 12, 13, 14]],
    [1, [14, 11, 12, 13]],
  ] as const) {
    await dragAndDrop(14, 11, 0.2);
    const buttons = await vi.waitFor(() => {
      const found = document.querySelectorAll<HTMLElement>(".promptButtons button");
      expect(found).toHaveLength(2);
      return found;
    });
    buttons[button]!.click();
    await vi.waitFor(() => expect(rowsIn(1)).toEqual(order));
  }
  expect(sent).toHaveLength(1);
});

it("gives a row to the partner that it is dropped on, and removes one that is held outside long enough", async () => {
  const calls: string[] = [];
  let isOver = true;
  const partner = {
    isDropFromSidebar: false,
    removalPreviewEnabled: true,
    get dragFromPartner() {
      return isOver;
    },
    start: () => calls.push("start"),
    drag: async () => {},
    releaseDraggedItem: ({ stack_id }, event) => calls.push(`take ${stack_id} ${event?.type}`),
    completePartnerDrop: ({ stack_id }) => calls.push(`done ${stack_id} ${row(stack_id).className.includes("hidden")}`),
    updateDropPreview: (_event, { managerRemoval }) => managerRemoval.armed && calls.push("armed"),
    drop: () => calls.push("drop"),
    cancel: () => calls.push("cancel"),
    resetDrag: () => calls.push("reset"),
    destroy: () => {},
  } satisfies DragPartner;
  listHooks.dragPartner = partner;
  await dragAndDrop(14, 11, 0.2);
  await vi.waitFor(() => expect(calls).toEqual(["start", "take 14 mouseup", "reset", "done 14 false"]));
  expect([rowsIn(1), sent.length]).toEqual([[11, 12, 13, 14], 0]);

  isOver = false;
  vi.spyOn(document, "hasFocus").mockReturnValue(true);
  vi.spyOn(DragOutSampler.prototype, "armed").mockReturnValue(true);
  await drag(14, 11, 0.2);
  mouse("mousemove", 300, innerHeight - 9);
  await nextPicture();
  mouse("mouseup", 300, innerHeight - 9);
  await vi.waitFor(() => expect(find(".promptWindowBackDrop").textContent).toContain("DELETE"));
  expect([calls.includes("armed"), isDragging(), rowsIn(1).length]).toEqual([true, false, 4]);
  vi.restoreAllMocks();
});
