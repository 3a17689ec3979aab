import { beforeEach, expect, it, vi } from "vitest";
import { insertItem, removeItem } from "../../../shared/bookmarks/placement.ts";
import { type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/stack-record.ts";
import { AddRefused } from "../../bookmarks/index.ts";
import { account, announceAccountChange } from "../../server/state/index.ts";
import {
  closeAfter,
  deepRemoveStack,
  deleteBookmark,
  registerPanelKind,
  restoreTypedItems,
  startTypedTexts,
  updateLists,
  updateNewItemInputs,
} from "../index.ts";
import { click, folder, item, links, openLists, row, rowsOf } from "../lists-fixture.ts";
import { newItemSlot, panelOfFolder, panelStrip } from "../panels/panels.ts";
import { deleteStack } from "./deletion.ts";
import { filterRows } from "./folder-rows.ts";

const find = <Kind extends HTMLElement>(selector: string) => document.querySelector<Kind>(selector)!;
const field = () => newItemSlot(panelStrip().panels[0]!) as HTMLInputElement;
const press = (target: EventTarget, key: string) =>
  target.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true }));
const nextTurn = () => new Promise((resolve) => setTimeout(resolve));
const removed = vi.fn(async (_ids: readonly number[]): Promise<undefined> => undefined);

/** Resolves with the next unhandled promise rejection. */
function unhandled(): Promise<unknown> {
  return new Promise((resolve) => {
    const take = (event: PromiseRejectionEvent) => {
      event.preventDefault();
      resolve(event.reason);
    };
    window.addEventListener("unhandledrejection", take, { once: true });
  });
}

async function open(config: Record<string, unknown> = {}): Promise<void> {
  const settings = { config, ui: {} } as unknown as typeof account.settings;
  await openLists([folder(1, 0, 1), item(2, 0, 2), folder(3, 0, 3), ...links(1, 11, 2)], { settings });
  account.proc.sync.removeItems = removed as never;
}

beforeEach(() => {
  removed.mockReset();
});

/** Stands in for the server: each addition waits until the test answers it. */
function holdAdds() {
  const answers: { accept(): void; refuse(): void }[] = [];
  const add = vi.fn(
    (..._given: unknown[]) =>
      new Promise<StackRecord>((resolve, reject) => {
        answers.push({ accept: () => resolve(item(9, 0, 4)), refuse: () => reject(new AddRefused("No.")) });
      }),
  );
  account.addBookmark = add as never;
  return { add, answers };
}

function type(input: HTMLInputElement, text: string): void {
  input.focus();
  input.value = text;
  input.dispatchEvent(new InputEvent("input", { bubbles: true }));
}

const fieldOf = (id: number) => newItemSlot(panelOfFolder(id)!) as HTMLInputElement;

async function openFolder(id: number): Promise<void> {
  click(id);
  await vi.waitFor(() => expect(panelOfFolder(id)).toBeDefined());
}

it("adds the text that is typed below a list, and restores text that the server refuses", async () => {
  await open();
  const { add, answers } = holdAdds();
  const input = field();
  input.focus();
  input.value = "example.org";
  press(input, "Enter");
  await nextTurn();
  expect(add).toHaveBeenCalledExactlyOnceWith("example.org", 0, { untilSaved: true });
  expect([input.value, document.activeElement]).toEqual(["", input]);
  answers[0]!.accept();

  input.value = "Recipes";
  row(1).focus();
  await nextTurn();
  answers[1]!.refuse();
  await vi.waitFor(() => expect(input.value).toBe("Recipes"));
  expect(document.activeElement).toBe(row(1));
  // The focus has only moved to the menu next to the field, so nothing is saved yet.
  input.focus();
  input.creationMenuFocus = true;
  input.blur();
  type(input, "   ");
  press(input, "Enter");
  await nextTurn();
  expect(add).toHaveBeenCalledTimes(2);
  // A pasted list of addresses
  type(input, "https://example.org/a  www.example.org ");
  press(input, "Enter");
  await nextTurn();
  expect(add.mock.calls.slice(2).map(([text]) => text)).toEqual(["https://example.org/a", "www.example.org"]);

  document.body.classList.add("kiosk-activated");
  updateNewItemInputs();
  expect(field().className).toBe("new sudo");
});

it("restores refused text later if its field is in use or its list was closed", async () => {
  await open();
  const { add, answers } = holdAdds();
  type(field(), "First");
  press(field(), "Enter");
  type(field(), "Second");
  await nextTurn();
  answers[0]!.refuse();
  await nextTurn();
  expect(field().value).toBe("Second");
  press(field(), "Enter");
  await nextTurn();
  answers[1]!.accept();
  await vi.waitFor(() => expect(field().value).toBe("First"));
  type(field(), "");

  await openFolder(1);
  type(fieldOf(1), "Recipes");
  row(3).focus();
  await openFolder(3);
  answers[2]!.refuse();
  await nextTurn();
  expect([field().value, fieldOf(3).value]).toEqual(["", ""]);
  // The text stays until the user deals with it, however often the list is opened.
  for (const id of [1, 3, 1]) {
    await openFolder(id);
    expect(fieldOf(id).value).toBe(id === 1 ? "Recipes" : "");
  }
  press(fieldOf(1), "Enter");
  await nextTurn();
  expect(add).toHaveBeenLastCalledWith("Recipes", 1, { untilSaved: true });
  answers[3]!.accept();
  await nextTurn();
  expect(fieldOf(1).value).toBe("");
});

it("moves the unsaved text of a deleted folder to the nearest remaining list, and shows a message", async () => {
  await open();
  const { answers } = holdAdds();
  const change = { events: [], isNews: true, structureChanged: true };
  await restoreTypedItems(new AbortController().signal);
  for (const isSent of [false, true]) {
    await openFolder(1);
    type(fieldOf(1), "Half a wo");
    if (isSent) press(fieldOf(1), "Enter");
    await nextTurn();
    deepRemoveStack(0, 1);
    closeAfter(panelOfFolder(0)!);
    if (isSent) answers[0]!.refuse();
    else await announceAccountChange("items", change, false);
    await vi.waitFor(() => expect([field().value, document.activeElement]).toEqual(["Half a wo", field()]));
    expect(find("#hard_message").textContent).toContain("This folder was deleted.");
    type(field(), "");
    await open();
  }
});

it("keeps unfinished text for the next visit, but doesn't take text from windows that are still open", async () => {
  const visits = [new AbortController(), new AbortController()] as const;
  for (const [index, { signal }] of visits.entries()) {
    startTypedTexts(signal);
    await open();
    if (!index) type(field(), "Half a wo");
  }
  const restoredText = async () => {
    await restoreTypedItems(visits[1].signal);
    return field().value;
  };
  expect(await restoredText()).toBe("");
  visits[0].abort();
  expect(await restoredText()).toBe("Half a wo");
  type(field(), "");
  await vi.waitFor(() => expect(Object.keys(localStorage).filter((key) => key.includes("_words_"))).toEqual([]));
});

it("shows a placeholder while an item is being added, then the item", async () => {
  await open();
  const [panel] = panelStrip().panels as [HTMLElement];
  const first = account.stackMenu!.addPlaceholderRow!(0, 1, "example.org");
  const last = account.stackMenu!.addPlaceholderRow!(0);
  expect(panel.querySelector(".listPH")!.firstElementChild).toBe(find(".expectedItem"));
  expect(find(".expectedItem").textContent).toBe("example.org");
  insertItem(account.stack, item(9, 0, 1), 1);
  first.insert(account.stack[0]![9]![0]);
  expect(rowsOf(panel)).toEqual([9, 1, 2, 3]);
  expect(row(9).checkVisibility()).toBe(false);
  first.reveal();
  expect(row(9).checkVisibility()).toBe(true);
  last.remove();
  expect(find(".expectedItem")).toBeNull();
  // Without a network, adding an item can take so long that its folder is opened meanwhile.
  const later = account.stackMenu!.addPlaceholderRow!(3, undefined, "Later");
  await openFolder(3);
  expect(panelOfFolder(3)!.querySelector(".expectedItem")?.textContent).toBe("Later");
  later.reveal();
  expect(find(".expectedItem")).toBeNull();
});

it("keeps the field in view while the user continues typing", async () => {
  await openLists(links(0, 11, 19));
  field().focus();
  const isInSight = () => field().getBoundingClientRect().bottom <= innerHeight;
  const expected = account.stackMenu!.addPlaceholderRow!(0);
  expect(isInSight()).toBe(true);
  insertItem(account.stack, item(9, 0, 20), 20);
  expected.insert(account.stack[0]![9]![0]);
  expected.reveal();
  expect(isInSight()).toBe(true);
  // The menu for selected items covers the end of the window.
  const menu = '<div id="multiSelectWidget" class="open" style="position: fixed; bottom: 0; height: 60px"></div>';
  document.body.insertAdjacentHTML("beforeend", menu);
  const next = account.stackMenu!.addPlaceholderRow!(0);
  expect(field().getBoundingClientRect().bottom).toBeLessThanOrEqual(innerHeight - 60);
  next.remove();
});

it("keeps the field in view, with the focus, when a new item ends the filter of a long list", async () => {
  await openLists(links(0, 11, 200));
  filterRows(panelStrip().panels[0]!, "nothing");
  field().focus();
  const expected = account.stackMenu!.addPlaceholderRow!(0);
  // Before the rows start to move: until they have stopped, the list can't be scrolled to its end.
  expect(field().getBoundingClientRect().bottom).toBeLessThan(innerHeight);
  expected.reveal();
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(document.activeElement).toBe(field());
});

it("doesn't scroll the list when the user opens another folder far above the new item", async () => {
  await openLists([folder(1, 0, 0), ...links(0, 10, 12)]);
  const [panel] = panelStrip().panels as [HTMLElement];
  const scroller = panelStrip().verticalScrollElementFor(panel)!;
  scroller.style.height = "150px";
  for (const opens of [true, false]) {
    scroller.scrollTop = 0;
    const expected = account.stackMenu!.addPlaceholderRow!(0);
    expect(scroller.scrollTop).toBe(0);
    if (opens) await openFolder(1);
    const id = opens ? 200 : 201;
    insertItem(account.stack, item(id, 0, 999), 999);
    expected.insert(account.stack[0]![id]![0]);
    expected.reveal();
    expect(scroller.scrollTop > 0).toBe(!opens);
  }
});

it("shows a new item in its place while another row is still disappearing", async () => {
  await open();
  const [panel] = panelStrip().panels as [HTMLElement];
  removeItem(account.stack, { stack_id: 1, parent_id: 0 });
  const expected = account.stackMenu!.addPlaceholderRow!(0, 2);
  insertItem(account.stack, item(9, 0, 2), 2);
  expected.insert(account.stack[0]![9]![0]);
  expected.reveal();
  expect(rowsOf(panel)).toEqual([1, 2, 9, 3]);

  const [one, other] = [account.stackMenu!.addPlaceholderRow!(0), account.stackMenu!.addPlaceholderRow!(0)];
  insertItem(account.stack, item(10, 0, 4), 4);
  other.insert(account.stack[0]![10]![0]);
  expect(row(10).nextElementSibling).toBe(find(".expectedItem"));
  for (const each of [one, other]) each.remove();
});

it("asks for confirmation before deleting, and for a word to be typed if the account is set to do so", async () => {
  await open();
  const buttons = () => [...document.querySelectorAll<HTMLElement>(".promptButtons button")];
  deleteStack(account.stack[0]![1]![0]);
  buttons()[0]!.click();
  expect(removed).not.toHaveBeenCalled();
  deleteStack(account.stack[0]![1]![0]);
  let fail = () => {};
  removed.mockImplementationOnce(() => new Promise((_resolve, reject) => (fail = () => reject(new Error("No.")))));
  const failed = unhandled();
  buttons()[1]!.click();
  expect(removed).toHaveBeenLastCalledWith([1]);
  // The row shows this immediately, even if the server takes a while.
  expect(row(1).className).toContain("deleting");
  fail();
  expect(await failed).toEqual(new Error("No."));
  expect(row(1).className).not.toContain("deleting");

  await open({ notEmptyFolderSafeguard: "1" });
  deleteStack(account.stack[0]![3]![0]);
  expect(find(".promptWindowText")).toBeNull();
  buttons()[0]!.click();
  row(1).focus();
  deleteStack(account.stack[0]![1]![0]);
  const word = find<HTMLInputElement>(".promptWindowText");
  word.value = "no";
  buttons()[1]!.click();
  expect(removed).not.toHaveBeenCalled();
  expect(find(".infoBubble")).not.toBeNull();
  let finish = () => {};
  removed.mockImplementationOnce(() => new Promise((resolve) => (finish = () => resolve(undefined))));
  word.value = " DELETE ";
  buttons()[1]!.click();
  buttons()[1]!.click();
  expect(removed).toHaveBeenCalledOnce();
  expect(word.isConnected).toBe(true);
  row(1).remove();
  finish();
  await vi.waitFor(() => expect(word.isConnected).toBe(false));
  expect(document.activeElement).toBe(row(2));

  // If edits of a link can't be saved, the link isn't deleted.
  const ended = vi.fn();
  const kept = unhandled();
  deleteBookmark(account.stack[0]![2]![0], {
    beforeRemove: () => Promise.reject(new Error("full")),
    afterRemove: ended,
  });
  buttons()[1]!.click();
  expect(await kept).toEqual(new Error("full"));
  expect(ended).toHaveBeenCalledOnce();
  expect(removed).toHaveBeenCalledOnce();
});

it("shows changes of an item in its rows and in its panel's header", async () => {
  await open();
  click(1);
  const [link, directory] = [account.stack[0]![2]![0], account.stack[0]![1]![0]];
  Object.assign(link, { nickname: "", value: "javascript:alert(1)" });
  Object.assign(directory, { nickname: "<b>Bold</b>" });
  updateLists(link);
  updateLists(directory);
  expect(row(2).textContent).toBe("javascript:alert(1)");
  expect(row(2).getAttribute("href")).toBe("#");
  expect(panelStrip().panels[1]!.ariaLabel).toBe("<b>Bold</b>");
  expect(find(".parent_id_1 .stackBarInner").textContent).toBe("<b>Bold</b>");
});

it("gives the panel of a document the same name as its row", async () => {
  await open();
  registerPanelKind(TEXT_DOCUMENT, { mount: async () => ({}) });
  const record = account.stack[0]![2]![0];
  Object.assign(record, { is_url: TEXT_DOCUMENT, nickname: "", value: "1" });
  click(2);
  const name = () => panelStrip().panels[1]?.ariaLabel;
  await vi.waitFor(() => expect(name()).toBe("Untitled document"));
  record.nickname = "Plan";
  updateLists(record);
  expect(name()).toBe("Plan");
  registerPanelKind(TEXT_DOCUMENT, undefined);
});
