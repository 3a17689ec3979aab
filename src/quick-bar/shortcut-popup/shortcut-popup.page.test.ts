/*
 * Opens the shortcut popup in a real browser page and checks the keyboard focus, the elements
 * shown and the requests recorded in `sent`. The helpers reach the popup through `bar`, which is
 * set before each test and closed after it. Some tests delete items from the fixture's
 * `state.stack` to see how the popup reacts when a shortcut or its folder is gone.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { page } from "vitest/browser";
import { removeItem } from "../../../shared/bookmarks/placement.ts";
import { QUICK_BAR_ID } from "../../../shared/bookmarks/stack-record.ts";
import { find } from "../../lists/open-lists-fixture.ts";
import { sent } from "../../server/requests/account-fixture.ts";
import { state } from "../../server/sync/sync-fixture.ts";
import { closeBar, openBar, press, shortcut } from "../bar/bar-fixture.ts";
import type { QuickBar } from "../bar/quick-bar.ts";

let bar: QuickBar;

/**
 * A closed popup stays in the document, inert, while it fades out. Without `:not([inert])` this
 * could find the old one.
 */
const popup = () => find(".quick-bar-preview:not([inert])");
const open = (id: number, focus?: boolean | "nickname") => {
  const item = bar.items.list.find((each) => each.id === id)!;
  // A sticky popup never starts its close timer, so the pointer's position can't end a test early.
  bar.preview.open(item, shortcut(id), { focus, sticky: true });
};

beforeEach(async () => {
  await page.viewport(1200, 800);
  ({ bar } = await openBar());
  await bar.open({ immediate: true });
});

afterEach(closeBar);

it("saves unsaved text when it closes, but not if the shortcut was deleted", async () => {
  const write = (text: string) => {
    const title = document.activeElement as HTMLTextAreaElement;
    title.value = text;
    // Setting `value` from code fires no input event.
    title.dispatchEvent(new InputEvent("input", { bubbles: true }));
  };
  open(91, "nickname");
  write("Trams");
  press("Escape");
  await vi.waitFor(() => expect(sent[0]?.fields).toMatchObject({ stack_id: "91", name: "nickname", value: "Trams" }));
  expect([bar.preview.isOpen, document.activeElement]).toEqual([false, shortcut(91)]);

  sent.length = 0;
  open(92, "nickname");
  write("Gone");
  removeItem(state.stack, { parent_id: QUICK_BAR_ID, stack_id: 92 });
  bar.refresh();
  expect(bar.preview.isOpen).toBe(false);
  // Saving may take a moment, so checking at once could miss a late request.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(sent).toEqual([]);
});

it("removes its shortcut, and moves the keyboard focus to the next one", async () => {
  await bar.keyboard.startKeyboardAccess();
  // 93 comes after 92. Once both are removed, the focus goes to 91.
  for (const [id, next] of [
    [92, 93],
    [93, 91],
  ] as const) {
    open(id, true);
    const remove = popup().querySelector<HTMLElement>(".quick-bar-preview-remove")!;
    remove.focus();
    remove.click();
    expect(document.activeElement).toBe(shortcut(next));
  }
});

it("links to the location that a shortcut comes from, if it still exists", () => {
  const hasWay = (id: number) => {
    open(id);
    return popup().querySelector(".quick-bar-open-location") !== null;
  };
  expect([hasWay(91), hasWay(92), hasWay(93)]).toEqual([true, false, true]);
  expect(popup().querySelector("h2")!.textContent).toBe("Costs $1");
  removeItem(state.stack, { parent_id: 0, stack_id: 2 });
  // Opening the item that is already shown doesn't rebuild the popup, so the old link would still
  // be there.
  bar.preview.close();
  expect(hasWay(93)).toBe(false);
  expect(popup().textContent).toContain("This folder no longer exists.");
  expect(find<HTMLButtonElement>(".quick-bar-preview:not([inert]) .quick-bar-folder-icon").disabled).toBe(true);
});

it("moves between its controls with keys, and on to the next shortcut", () => {
  open(91, true);
  expect(document.activeElement!.textContent).toBe("Open");
  press("Tab", { shiftKey: true });
  press("Tab");
  expect(document.activeElement!.textContent).toBe("Open");

  const notes = popup().querySelector<HTMLTextAreaElement>("textarea[name='notes']")!;
  notes.value = "Two words";
  notes.focus();
  // "Two words" has 9 characters, so the caret is at the end.
  notes.setSelectionRange(9, 9);
  press("ArrowDown");
  press("ArrowDown");
  expect(document.activeElement).toBe(notes);
  press("ArrowDown");
  expect(document.activeElement!.className).toContain("quick-bar-open-location");
  // The first Tab reaches the Remove button, the second leaves the popup for the next shortcut.
  press("Tab");
  press("Tab");
  expect([document.activeElement, bar.preview.isOpen]).toEqual([shortcut(92), false]);
  open(92, true);
  // Going back past the first control leads to the popup's own shortcut, not to the previous one.
  while (bar.preview.isOpen) press("Tab", { shiftKey: true });
  expect(document.activeElement).toBe(shortcut(92));
});
