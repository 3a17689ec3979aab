import { beforeEach, expect, it, vi } from "vitest";
import { insertItem } from "../../../shared/bookmarks/placement.ts";
import type { StackRecord } from "../../../shared/bookmarks/stack-record.ts";
import { account } from "../../server/state/index.ts";
import { deleteBookmark, deleteStack, updateLists, updateNewItemInputs } from "../index.ts";
import { click, folder, item, links, openLists, row, rowsOf } from "../lists-fixture.ts";
import { newItemSlot, panelStrip } from "../panels/panels.ts";

const find = <Kind extends HTMLElement>(selector: string) => document.querySelector<Kind>(selector)!;
const field = () => newItemSlot(panelStrip().panels[0]!) as HTMLInputElement;
const press = (target: EventTarget, key: string) =>
  target.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true }));
const nextTurn = () => new Promise((resolve) => setTimeout(resolve));
const removed = vi.fn(async (_ids: readonly number[]): Promise<undefined> => undefined);

async function open(config: Record<string, unknown> = {}): Promise<void> {
  const settings = { config, ui: {} } as unknown as typeof account.settings;
  await openLists([folder(1, 0, 1), item(2, 0, 2), folder(3, 0, 3), ...links(1, 11, 2)], { settings });
  account.proc.sync.removeItems = removed as never;
}

beforeEach(() => {
  removed.mockReset();
});

it("adds what is typed below a list, and loses no word when that fails", async () => {
  await open();
  const add = vi.fn(async (..._given: unknown[]): Promise<StackRecord | false> => item(9, 0, 4));
  account.addBookmark = add as never;
  const input = field();
  input.focus();
  input.value = "example.org";
  press(input, "Enter");
  await nextTurn();
  expect(add).toHaveBeenCalledExactlyOnceWith("example.org", 0);
  expect([input.value, document.activeElement]).toEqual(["", input]);

  add.mockResolvedValueOnce(false);
  input.value = "Recipes";
  row(1).focus();
  await vi.waitFor(() => expect(input.value).toBe("Recipes"));
  expect(add).toHaveBeenLastCalledWith("Recipes", 0);
  expect(document.activeElement).toBe(row(1));
  // The menu beside the field takes the focus, and nothing is saved yet.
  input.focus();
  input.creationMenuFocus = true;
  input.blur();
  input.value = "   ";
  press(input, "Enter");
  await nextTurn();
  expect(add).toHaveBeenCalledTimes(2);

  document.body.classList.add("kiosk-activated");
  updateNewItemInputs();
  expect(field().className).toBe("new sudo");
});

it("gives back what could not be saved when its field is in use or its list was closed", async () => {
  await open();
  const answers: ((added: StackRecord | false) => void)[] = [];
  const add = vi.fn((..._given: unknown[]) => new Promise<StackRecord | false>((resolve) => answers.push(resolve)));
  account.addBookmark = add as never;
  const type = (input: HTMLInputElement, text: string) => {
    input.focus();
    input.value = text;
    input.dispatchEvent(new InputEvent("input", { bubbles: true }));
  };
  type(field(), "First");
  press(field(), "Enter");
  type(field(), "Second");
  await nextTurn();
  answers[0]!(false);
  await nextTurn();
  expect(field().value).toBe("Second");
  press(field(), "Enter");
  await nextTurn();
  answers[1]!(item(9, 0, 4));
  await vi.waitFor(() => expect(field().value).toBe("First"));
  type(field(), "");

  const inFolder = () => newItemSlot(panelStrip().panels[1]!) as HTMLInputElement;
  const openFolder = async (id: number) => {
    click(id);
    await vi.waitFor(() => expect(panelStrip().panels[1]?.getAttribute("parent_id")).toBe(String(id)));
  };
  await openFolder(1);
  type(inFolder(), "Recipes");
  row(3).focus();
  await openFolder(3);
  answers[2]!(false);
  await nextTurn();
  expect([field().value, inFolder().value]).toEqual(["", ""]);
  // However often the list is opened before somebody has time for it.
  for (const id of [1, 3, 1]) {
    await openFolder(id);
    expect(inFolder().value).toBe(id === 1 ? "Recipes" : "");
  }
  press(inFolder(), "Enter");
  await nextTurn();
  expect(add).toHaveBeenLastCalledWith("Recipes", 1);
  answers[3]!(item(10, 1, 3));
  await nextTurn();
  expect(inFolder().value).toBe("");
});

it("shows that an item is on its way, then the item", async () => {
  await open();
  const [panel] = panelStrip().panels as [HTMLElement];
  const first = account.stackMenu!.expectItem!(0, 1);
  const last = account.stackMenu!.expectItem!(0);
  expect(panel.querySelector(".listPH")!.firstElementChild).toBe(find(".expectedItem"));
  insertItem(account.stack, item(9, 0, 1), 1);
  first.insert(account.stack[0]![9]![0]);
  expect(rowsOf(panel)).toEqual([9, 1, 2, 3]);
  expect(row(9).checkVisibility()).toBe(false);
  first.reveal();
  expect(row(9).checkVisibility()).toBe(true);
  last.remove();
  expect(find(".expectedItem")).toBeNull();
  // Nothing to see where the folder isn't open.
  account.stackMenu!.expectItem!(3).reveal();
});

it("asks before it deletes, and for a word where people want that", async () => {
  await open();
  const buttons = () => [...document.querySelectorAll<HTMLElement>(".promptButtons button")];
  deleteStack(account.stack[0]![1]![0]);
  buttons()[0]!.click();
  expect(removed).not.toHaveBeenCalled();
  deleteStack(account.stack[0]![1]![0]);
  buttons()[1]!.click();
  expect(removed).toHaveBeenLastCalledWith([1]);

  await open({ notEmptyFolderSafeguard: "1" });
  deleteStack(account.stack[0]![3]![0]);
  expect(find(".promptWindowText")).toBeNull();
  buttons()[0]!.click();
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
  finish();
  await vi.waitFor(() => expect(word.isConnected).toBe(false));

  // Edits that can't be saved keep their link.
  const ended = vi.fn();
  const failed = new Promise((resolve) => {
    const take = (event: PromiseRejectionEvent) => {
      event.preventDefault();
      resolve(event.reason);
    };
    window.addEventListener("unhandledrejection", take, { once: true });
  });
  deleteBookmark(account.stack[0]![2]![0], {
    beforeRemove: () => Promise.reject(new Error("full")),
    afterRemove: ended,
  });
  buttons()[1]!.click();
  expect(await failed).toEqual(new Error("full"));
  expect(ended).toHaveBeenCalledOnce();
  expect(removed).toHaveBeenCalledOnce();
});

it("follows changes of an item in its rows and in its panel's head", async () => {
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
