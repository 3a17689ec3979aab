import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { insertItem } from "../../../shared/bookmarks/placement.ts";
import {
  deselectItems,
  installKeyboardNavigation,
  listHooks,
  loadStack,
  multiSelect,
  objMultiSelect,
  reloadListRows,
} from "../../lists/index.ts";
import { installCreationMenu } from "../../lists/menus/creation-menu.ts";
import { find, openLists, waitUntilStill } from "../../lists/open-lists-fixture.ts";
import { panelStrip } from "../../lists/panels/panels.ts";
import { filterRows } from "../../lists/rows/folder-rows.ts";
import { placeItemAndRow } from "../../manager/place-item-and-row.ts";
import { answers, leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { answerNext, event, idsIn, item, moved, state } from "../../server/sync/sync-fixture.ts";
import { startSelection } from "../feature.ts";
import { moveSelection } from "./place-selection.ts";

let visit: AbortController;

const row = (id: number) => find(`#menuStack .stack_id_${id}`);
const chosen = () => [...objMultiSelect.keys()];
const marked = () => [...document.querySelectorAll("#menuStack .multiSelect")].map((each) => each.className);
const count = () => find(".multiSelectAmount")?.textContent;
const entries = () => [...document.querySelectorAll<HTMLElement>(".selectedItemsEntry")];
const nextPicture = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
const posts = (proc: string) => sent.map(({ fields }) => fields).filter((fields) => fields["proc"] === proc);

async function choose(...ids: number[]): Promise<void> {
  for (const id of ids) multiSelect(1, id, true);
  await vi.waitFor(() => expect(find("#multiSelectWidget").className).toBe("open"));
}

/** Dispatches a mouse event on a row, at a fraction of its height. */
function mouse(type: string, id: number, share: number, init: MouseEventInit = {}): boolean {
  const { height, left, top } = row(id).getBoundingClientRect();
  const place = { clientX: left + 50, clientY: top + share * height, bubbles: true, cancelable: true };
  return row(id).dispatchEvent(new MouseEvent(type, { ...place, ...init }));
}

beforeEach(async () => {
  await page.viewport(1200, 800);
  await openLists([0, 1], () => {
    state.settings.config = { selectionSafeguard: 1 };
  });
  state.alterStackOrder = placeItemAndRow;
  state.lof = { new_stack: true, delete_stack: true, edit_stack: true, layout: "user" };
  visit = new AbortController();
  startSelection();
  installKeyboardNavigation(visit.signal);
  await waitUntilStill();
});

afterEach(() => {
  visit.abort();
  listHooks.createTextDocument = undefined;
  deselectItems();
  document.body.dispatchEvent(new Event("unload"));
  leaveAccount();
});

it("lists the selected items by id, and deselects those that are marked", async () => {
  await choose(14, 11, 13);
  find(".multiSelectAmount").click();
  const titles = () => entries().map(({ textContent }) => textContent);
  expect([count(), titles()]).toEqual(["3 selected", ["Item 11", "Item 13", "Item 14"]]);
  multiSelect(1, 12, true);
  await vi.waitFor(() => expect(titles()).toEqual(["Item 11", "Item 13", "Item 14", "Item 12"]));

  entries()[0]!.click();
  await userEvent.keyboard("{ArrowUp}");
  expect(document.activeElement).toBe(entries()[3]);
  await userEvent.keyboard("{ArrowDown}{Delete}");
  await vi.waitFor(() => expect(titles()).toEqual(["Item 13", "Item 14", "Item 12"]));
  expect([document.activeElement, idsIn(1)]).toEqual([entries()[0], [11, 12, 13, 14]]);
  await userEvent.keyboard("{Control>}a{/Control}{Delete}");
  await vi.waitFor(() => expect(find("#multiSelectWidget")).toBeNull());
  expect([chosen(), marked()]).toEqual([[], []]);
});

it("formats the number of selected items in the page's language", async () => {
  for (let id = 1001; id < 3000; id++) objMultiSelect.set(id, item(id, 1, id));
  await choose(14);
  expect(count()).toBe("2,000 selected");
  find(".multiSelectCopy").click();
  await vi.waitFor(() => expect(document.body.textContent).toContain("Copying 2,000"));
});

it("moves dragged items directly after the previous one, even if others are skipped", async () => {
  for (const id of [11, 13]) state.stack[1]![id]![0].nickname = `Other ${id}`;
  await choose(13);
  filterRows(find(".parent_id_1"), "item");
  multiSelect(1, 14, true);
  // Preventing the browser's own drag of a selected row frees the pointer.
  expect(mouse("mousedown", 14, 0.5, { buttons: 1 })).toBe(true);
  expect(row(14).dispatchEvent(new DragEvent("dragstart", { bubbles: true, cancelable: true }))).toBe(false);
  mouse("mousemove", 12, 0.1, { buttons: 1 });
  expect(find("#multi_hover_marker").textContent).toBe("Moving 2");
  mouse("mouseup", 12, 0.1);
  await vi.waitFor(() => expect(posts("multi_move")).toHaveLength(1));
  expect(posts("multi_move")[0]).toMatchObject({ parent_id: "1", stack_ids: "13,14", order_id: "2" });
  expect([idsIn(1), chosen()]).toEqual([
    [11, 13, 14, 12],
    [13, 14],
  ]);
  expect(find("#multi_hover_marker, .actioning, .multiSelectDragging")).toBeNull();
});

it("opens nothing when a drag was canceled with Escape over its own row", async () => {
  await choose(13, 14);
  const clicked = vi.fn();
  row(14).addEventListener("click", clicked);
  row(14).dispatchEvent(new DragEvent("dragstart", { bubbles: true, cancelable: true }));
  await userEvent.keyboard("{Escape}");
  mouse("mouseup", 14, 0.5);
  mouse("click", 14, 0.5, { detail: 1 });
  expect([clicked.mock.calls, posts("multi_move"), chosen()]).toEqual([[], [], [13, 14]]);
});

it("shows items in their new position while earlier moves are being saved, and in the old one if they can't be moved", async () => {
  const shown = (folder: number) =>
    [...document.querySelectorAll(`.parent_id_${folder} .menuItem`)].map((each) =>
      Number(each.getAttribute("stack_id")),
    );
  const drop = async (ids: number[], target: number, share: number) => {
    await choose(...ids);
    find(".multiSelectMove").click();
    mouse("mousemove", target, share);
    mouse("mouseup", target, share);
    // The click that belongs to the drop has no effect.
    await nextPicture();
    deselectItems();
  };
  state.proc.search = {};
  const pending: ((answer: Response) => void)[] = [];
  const hold = () => new Promise<Response>((resolve) => pending.push(resolve));
  answers.push(hold, hold);
  await drop([11], 14, 0.9);
  await vi.waitFor(() => expect(posts("multi_move")).toHaveLength(1));
  await drop([12, 13], 14, 0.9);
  await vi.waitFor(() => expect(shown(1)).toEqual([14, 12, 13, 11]));
  await drop([13, 14], 2, 0.5);
  await vi.waitFor(() => expect(shown(1)).toEqual([12, 11]));
  // The items are visible in their new folder.
  row(2).click();
  await vi.waitFor(() => expect(shown(2)).toEqual([3, 14, 13]));
  expect([posts("multi_move").length, idsIn(2)]).toEqual([1, [3]]);

  pending[0]!(Response.json({ success: "true", updateSync: [] }));
  await vi.waitFor(() => expect(posts("multi_move")).toHaveLength(2));
  expect([shown(2), idsIn(1)]).toEqual([
    [3, 14, 13],
    [14, 12, 13, 11],
  ]);
  pending[1]!(Response.json({ success: "true", updateSync: [] }));
  await vi.waitFor(() => expect(posts("multi_move")).toHaveLength(3));
  await vi.waitFor(() => expect([shown(2), idsIn(2)]).toEqual(Array(2).fill([3, 14, 13])));

  answers.push(hold);
  await drop([3], 13, 0.9);
  await drop([14, 13], 2, 0.9);
  await vi.waitFor(() => expect([shown(0), shown(2)]).toEqual([[1, 2, 14, 13], [3]]));
  // Another user has deleted one of them in the meantime.
  const changes = [moved(11, 3, "order_id", 3), event(12, { event_action: "remove", stack_id: 14, parent_id: 2 })];
  pending[2]!(Response.json({ success: "true", updateSync: changes }));
  await vi.waitFor(() =>
    expect([shown(0), shown(2)]).toEqual([
      [1, 2],
      [13, 3],
    ]),
  );
});

it("keeps the visible part of a long list in place when items above it are moved away", async () => {
  const items = Array.from({ length: 100 }, (_, index) => item(101 + index, 1, 5 + index));
  for (const record of items) insertItem(state.stack, record, "end");
  await reloadListRows(1);
  await loadStack(1, find(".parent_id_1"), 200);
  find("#menuStack").style.height = "600px";
  panelStrip().viewport.scrollTop = 1500;
  await nextPicture();
  const { top } = row(140).getBoundingClientRect();
  await moveSelection(items.slice(0, 20), { parent_id: 2, order_id: 1 });
  await nextPicture();
  expect([row(101), row(140).getBoundingClientRect().top]).toEqual([null, top]);
});

it("lets the user choose a place by keyboard, starting at the field for new items", async () => {
  await choose(11, 12);
  row(13).focus();
  await userEvent.keyboard("{Control>}x{/Control}");
  expect(document.activeElement?.className).toContain("new");
  // Screen readers announce what is being moved.
  expect(find(".multiSelectHeld[role=status]").textContent).toMatch(/^Moving 2\. .+Enter/);
  await userEvent.keyboard("{Escape}");
  expect([document.activeElement, posts("multi_move").length]).toEqual([find(".multiSelectAmount"), 0]);
  listHooks.createTextDocument = async () => {};
  installCreationMenu(find("[parent_id='1'] > .listPH > input.new"));
  find(".multiSelectMove").focus();
  // Meanwhile, the menu for other new items stays closed.
  await userEvent.keyboard("{Enter}{ArrowDown}{ArrowUp}{Enter}");
  await vi.waitFor(() => expect(idsIn(1)).toEqual([13, 11, 12, 14]));
  expect(find(".multiSelectHeld").textContent).toBe("Moved");
  // Escape ends the selection before it closes the folder, even in the field after the last row.
  find("[parent_id='1'] > .listPH > input.new").focus();
  await userEvent.keyboard("{Escape}");
  expect([chosen(), idsIn(1)]).toEqual([[], [13, 11, 12, 14]]);
  // After canceling, the focus stays there too.
  await choose(11);
  row(13).focus();
  await userEvent.keyboard("{Control>}x{/Control}{Escape}{Escape}");
  expect([chosen(), document.activeElement?.className]).toEqual([[], expect.stringContaining("new")]);
  // From the menu, the focus returns to the row that last had it.
  await choose(11);
  row(13).focus();
  find(".multiSelectMove").focus();
  find(".multiSelectUnselect").focus();
  await userEvent.keyboard("{Enter}");
  expect([chosen(), document.activeElement]).toEqual([[], row(13)]);
});

it("moves nothing if the window is left or the items are dropped outside the lists", async () => {
  await choose(11, 12);
  for (const leave of [
    () => window.dispatchEvent(new Event("blur")),
    () => window.dispatchEvent(new MouseEvent("mouseup")),
  ]) {
    find(".multiSelectMove").click();
    mouse("mousemove", 14, 0.9);
    if (leave.toString().includes("mouseup")) window.dispatchEvent(new MouseEvent("mousemove", { clientX: 1190 }));
    leave();
    mouse("mouseup", 14, 0.9);
  }
  await nextPicture();
  expect([idsIn(1), sent.length]).toEqual([[11, 12, 13, 14], 0]);
});

it("copies items of other users instead of moving them, and only deletes the account's own", async () => {
  state.stack[1]![12]![0].webfeed = true;
  await choose(11, 12);
  find(".multiSelectMove").click();
  mouse("mousemove", 2, 0.5);
  answerNext({});
  answerNext({ stacks: [{ ...item(50, 2, 1) }] } as object);
  mouse("mouseup", 2, 0.5);
  await vi.waitFor(() => expect(posts("duplicate")).toHaveLength(1));
  expect(posts("duplicate")[0]).toMatchObject({ parent_id: "2", stack_ids: "12" });
  expect(posts("multi_move")[0]).toMatchObject({ parent_id: "2", stack_ids: "11" });
  await nextPicture();

  find(".multiSelectDelete").click();
  const field = find<HTMLInputElement>(".promptWindowText");
  const press = () => find(".promptButtons .submit").click();
  field.value = "remove";
  press();
  expect([posts("remove").length, find(".infoBubble").textContent]).toEqual([
    0,
    "Type `delete` to delete the selected items.",
  ]);
  field.value = "DELETE";
  press();
  await vi.waitFor(() => expect(posts("remove")).toHaveLength(1));
  expect(posts("remove")[0]).toMatchObject({ stack_id: "11" });
  await vi.waitFor(() => expect(find(".promptWindowText")).toBeNull());

  multiSelect(2, 11, false);
  find(".multiSelectDelete").click();
  expect(find("#hard_message").textContent).toContain("somebody else’s collection");
  expect(find(".promptWindowText")).toBeNull();
});

it("asks for a typed word if a selected folder is protected, but not the selection", async () => {
  state.settings.config = { selectionSafeguard: 0, notEmptyFolderSafeguard: 1 };
  const asksForWord = () => {
    find(".multiSelectDelete").click();
    const asks = Boolean(find(".promptWindowText"));
    find(".promptButtons .cancel").click();
    return asks;
  };
  await choose(11);
  expect(asksForWord()).toBe(false);
  multiSelect(0, 1, true);
  expect(asksForWord()).toBe(true);
  // In an account that is still loading, the items of the folder are missing.
  Object.assign(state, { stack: { 0: state.stack[0] }, sync: undefined });
  expect(asksForWord()).toBe(true);
});
