import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { installFocus } from "../../core/focus/index.ts";
import { account } from "../../server/state/index.ts";
import { click, folder, item, openLists, openPanels, row } from "../lists-fixture.ts";

installFocus();

/** The names that were sent, and the server's response to the next ones */
let sent: unknown[];
let answer: Record<string, unknown>;
const haptic = vi.fn();
const field = () => document.querySelector<HTMLInputElement>(".editItem");
const rename = (id = 1) => account.enterRowEditMode!(account.stack[0]![id]![0], row(id));
const type = (text: string) => userEvent.fill(field()!, text);
const names = () => [row(1).textContent, account.stack[0]![1]![0].nickname];
const head = () => document.querySelector(".parent_id_1 .stackBarInner")!.textContent;

beforeEach(async () => {
  // There has to be room for two lists: in a narrow window, the second one pushes the first one out of view.
  await page.viewport(1000, 800);
  sent = [];
  answer = { success: "true" };
  haptic.mockReset();
  window.addEventListener("dovenix-interface-haptic", haptic);
  vi.spyOn(globalThis, "fetch").mockImplementation(async (_address, { body } = {}) => {
    const { name, value } = Object.fromEntries((body as FormData | URLSearchParams).entries());
    sent.push([name, decodeURIComponent(decodeURIComponent(String(value)))]);
    return Response.json(answer);
  });
  const url = () => `${location.origin}/bookmarks/index/acc/${"a".repeat(30)}`;
  await openLists([folder(1, 0, 1), folder(2, 0, 2), item(3, 0, 3)], { url });
});
afterEach(() => {
  window.removeEventListener("dovenix-interface-haptic", haptic);
  vi.restoreAllMocks();
});

it("renames a folder everywhere at once", async () => {
  click(1);
  rename();
  expect([document.activeElement, field()!.value, haptic.mock.calls.length]).toEqual([field(), "Item 1", 1]);
  expect(getSelection()!.toString()).toBe("Item 1");
  // In a button, screen readers might not find the field.
  expect(row(1).role).toBe("link");
  await type("Küche & <b>");
  expect(head()).toBe("Küche & <b>");
  // Clicks into the field don't open anything.
  await userEvent.click(field()!);
  expect(openPanels()).toEqual([0, 1]);
  await userEvent.keyboard("{Enter}");
  expect([field(), document.activeElement, names()]).toEqual([null, row(1), ["Küche & <b>", "Küche & <b>"]]);
  expect(row(1).role).toBe("button");
  await vi.waitFor(() => expect(sent).toEqual([["nickname", "Küche & <b>"]]));
});

it("ends on a click elsewhere, and saves immediately when the window loses the focus", async () => {
  rename();
  await type("Travel");
  window.dispatchEvent(new FocusEvent("blur"));
  await vi.waitFor(() => expect(sent).toEqual([["nickname", "Travel"]]));
  // The user may release the mouse outside of the field when selecting text.
  field()!.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
  document.body.click();
  expect(field()).not.toBeNull();
  await userEvent.click(row(2));
  expect([field(), names()]).toEqual([null, ["Travel", "Travel"]]);
  expect(openPanels()).toEqual([0, 2]);
});

it("focuses the row when the user decides not to delete the folder", async () => {
  rename();
  await userEvent.keyboard("{Tab}{Enter}");
  await vi.waitFor(() => expect(field()).toBeNull());
  await userEvent.keyboard("{Escape}");
  await vi.waitFor(() => expect(document.activeElement).toBe(row(1)));
});

it("restores the old name if the field is empty or the server refuses", async () => {
  rename();
  await type("");
  // Escape also works when a button has the focus.
  await userEvent.keyboard("{Tab}{Escape}");
  expect([names(), sent]).toEqual([["Item 1", "Item 1"], []]);
  answer = { success: "false", failure: "no" };
  rename();
  await type("Travel");
  await userEvent.keyboard("{Enter}");
  await vi.waitFor(() => expect(names()).toEqual(["Item 1", "Item 1"]));
  expect(sent).toEqual([["nickname", "Travel"]]);
});

it("starts only where a folder can be renamed", () => {
  const refuses = () => {
    rename();
    expect([field(), haptic.mock.calls]).toEqual([null, []]);
  };
  account.boolShiftDown = true;
  refuses();
  account.boolShiftDown = false;
  row(1).classList.add("deleting");
  refuses();
  row(1).classList.remove("deleting");
  account.layout = "public";
  refuses();
  account.layout = "user";
  Object.assign(account.stack[0]![1]![0], { webfeed: true });
  refuses();
});
