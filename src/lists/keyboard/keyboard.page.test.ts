import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { LINK } from "../../../shared/bookmarks/stack-record.ts";
import { focusedElement } from "../../core/focus/index.ts";
import { q } from "../../core/q/index.ts";
import { account } from "../../server/state/index.ts";
import { installKeyboardNavigation, listHooks, registerPanelKind } from "../index.ts";
import { click, folder, item, links, openLists, openPanels, row, rowsOf } from "../lists-fixture.ts";
import { panelStrip } from "../panels/panels.ts";

const opened = vi.fn();
let visit: AbortController;
const press = (keys: string) => userEvent.keyboard(keys);
/** Returns the id of the focused item, or the classes of any other focused element. */
const focused = () => Number(document.activeElement?.getAttribute("stack_id")) || document.activeElement?.className;
const rowsOfLast = () => rowsOf(panelStrip().panels.at(-1)!);
const dialogs = () => document.querySelectorAll(".promptWindowBackDrop").length;
const named = (id: number, nickname: string, place: number) => item(id, 0, place, { nickname });

beforeEach(() => {
  visit = new AbortController();
  opened.mockReset();
  vi.spyOn(window, "open").mockImplementation((address) => {
    opened(address);
    return null;
  });
  installKeyboardNavigation(visit.signal);
});
afterEach(() => {
  visit.abort();
  vi.restoreAllMocks();
});

it("moves through rows and into folders, and back", async () => {
  await openLists([folder(1, 0, 1), folder(2, 0, 2), folder(11, 1, 1), item(12, 1, 2), item(111, 11, 1)]);
  document.body.insertAdjacentHTML("afterbegin", '<header id="header"><input id="searchAll" class="up"></header>');
  q("#searchAll").captureFocus();
  row(1).focus();
  await press("{ArrowDown}{ArrowDown}{ArrowDown}");
  expect(focused()).toMatch(/^new/);
  await press("{ArrowUp}{ArrowUp}{ArrowUp}");
  expect(focused()).toMatch("up");
  await press("{ArrowDown}{ArrowRight}");
  expect([openPanels(), focused()]).toEqual([[0, 1], 11]);
  await press("{ArrowRight}{ArrowRight}{ArrowLeft}");
  expect([openPanels(), focused()]).toEqual([[0, 1], 11]);
  // The key also leads back from the empty field for new items.
  await press("{ArrowDown}{ArrowDown}{ArrowLeft}");
  expect([openPanels(), focused()]).toEqual([[0], 1]);
  await press("{ArrowRight}");
  // A link without a panel has nothing to go into.
  await press("{ArrowDown}{ArrowRight}{Backspace}");
  expect([openPanels(), focused(), opened.mock.calls]).toEqual([[0], 1, []]);
  await press("1");
  expect([openPanels(), focused()]).toEqual([[0, 1], 11]);
  await press("2");
  expect([focused(), opened.mock.calls]).toEqual([12, [["https://example.org/12"]]]);
});

it("opens only one folder and one dialog while a key is held down", async () => {
  await openLists([item(3, 0, 1), folder(1, 0, 2)]);
  row(3).focus();
  await press("{Enter>9/}");
  await press("{1>9/}");
  expect(opened).toHaveBeenCalledTimes(2);
  await press("{Delete>9/}");
  expect(dialogs()).toBe(1);
  // The dialog receives the keys now.
  await press("{ArrowDown}2");
  expect(openPanels()).toEqual([0]);
  document.querySelector(".promptWindowBackDrop")!.remove();
  Object.assign(account, { layout: "public" });
  row(3).focus();
  await press("{Delete}");
  expect(dialogs()).toBe(0);
});

it("ignores keys while the small player covers the lists", async () => {
  await openLists([item(3, 0, 1), item(4, 0, 2)]);
  const played = vi.fn(() => false);
  listHooks.handleMediaSurfaceKey = played;
  row(3).focus();
  document.body.classList.add("media-desktop-compact");
  await press("{Delete}{ArrowDown}i{Enter}");
  expect([focused(), dialogs(), rowsOfLast(), played.mock.calls.length]).toEqual([3, 0, [3, 4], 4]);
});

it("filters a list by the text that is typed over it", async () => {
  const names = ["Bücher", "Brot", "Büro", "New York", "New year", "What’s on"];
  await openLists(names.map((name, place) => named(place + 1, name, place + 1)));
  const label = () => document.querySelector(".listSearch:not(.hidden)")?.textContent;
  row(6).focus();
  const pause = vi.fn();
  // As long as nothing is typed, the space bar belongs to the player.
  listHooks.handleMediaSurfaceKey = ({ key }) => key === " " && pause() === undefined;
  await press(" ");
  expect([label(), pause.mock.calls.length]).toEqual([undefined, 1]);
  await press("{Shift>}B{/Shift}");
  // The keyboard of the test library doesn't have this key.
  document.activeElement!.dispatchEvent(new KeyboardEvent("keydown", { key: "ü", bubbles: true, cancelable: true }));
  expect([rowsOfLast(), label(), focused()]).toEqual([[1, 3], "bü", 1]);
  expect(row(1).className).toMatch("focus-visible");
  await press("rx");
  expect([rowsOfLast(), label(), focused()]).toEqual([[], "bürxNothing found", "listPH"]);
  await press("{Backspace}");
  expect([rowsOfLast(), focused()]).toEqual([[3], 3]);
  // Held down, it deletes the typed text but doesn't close any list.
  await press("{Backspace>9/}");
  expect([rowsOfLast(), label(), openPanels()]).toEqual([[1, 2, 3, 4, 5, 6], undefined, [0]]);
  // Even if no row matches, the arrow keys continue in the rows afterwards.
  await press("q{Escape}{ArrowDown}");
  expect(focused()).toBe(2);
  await press("new y");
  expect([rowsOfLast(), opened.mock.calls, pause.mock.calls.length]).toEqual([[4, 5], [], 1]);
  await press("{ArrowDown}{Enter}");
  await vi.waitFor(() => expect(rowsOfLast()).toHaveLength(6));
  expect([opened.mock.calls, focused()]).toEqual([[["https://example.org/5"]], 5]);
  // From the field below the matching rows, Escape removes the filter and leads back to the row.
  await press("new{ArrowDown}{ArrowDown}{Escape}");
  expect([rowsOfLast().length, focused()]).toEqual([6, 5]);
  await press("what's");
  expect([rowsOfLast(), label()]).toEqual([[6], "what's"]);
  await press("{Escape}");
  account.disableSearch = true;
  await press("b");
  account.disableSearch = false;
  expect(rowsOfLast()).toHaveLength(6);
});

it("keeps the focus on its item when the filter ends, even far down in the list", async () => {
  await openLists([folder(1, 0, 1), ...links(0, 1, 900).slice(1), named(901, "Zebra", 901)]);
  // An open folder elsewhere in the list doesn't matter.
  click(1);
  row(1).focus();
  await press("zeb");
  expect(focused()).toBe(901);
  await press("{Delete}");
  await vi.waitFor(() => expect(rowsOf(panelStrip().panels[0]!)).toHaveLength(901));
  document.querySelector<HTMLElement>(".promptWindowBackDrop .cancel")!.click();
  expect(focused()).toBe(901);
  const { bottom, top } = row(901).getBoundingClientRect();
  expect(top > 0 && bottom < window.innerHeight).toBe(true);
});

it("keeps a button at the top of a filtered list in view when Shift+Tab leads to it", async () => {
  await openLists([folder(1, 0, 1), ...links(1, 2, 900), item(902, 1, 901, { nickname: "Zebra" })]);
  click(1);
  row(2).focus();
  await press("zeb{Shift>}{Tab}{/Shift}");
  await vi.waitFor(() => expect(rowsOfLast()).toHaveLength(901));
  expect(focused()).toMatch("stackBarAction");
  expect(document.activeElement!.getBoundingClientRect().top).toBeGreaterThan(0);
});

it("removes a list's filter, and keeps its open row in view, when the user clicks in another list", async () => {
  const zoo = { ...folder(901, 0, 901), nickname: "Zoo" };
  await openLists([...links(0, 1, 900), zoo, named(902, "Apple", 902), item(11, 901, 1)]);
  document.body.classList.add("sticky");
  row(1).focus();
  await press("zoo{ArrowRight}");
  row(901).focus();
  await press("apple");
  const [first] = panelStrip().panels;
  expect([rowsOf(first!), openPanels()]).toEqual([[902], [0, 901]]);
  row(11).focus();
  expect(rowsOf(first!)).toEqual([902]);
  click(11);
  expect(rowsOf(first!)).toContain(901);
  const { bottom, top } = row(901).getBoundingClientRect();
  expect([top > 0 && bottom < window.innerHeight, focused()]).toEqual([true, 11]);
});

it("returns to the row that opened a list, even if typing has hidden it", async () => {
  await openLists([folder(1, 0, 1), named(2, "Apple", 2), item(11, 1, 1)]);
  click(1);
  row(1).focus();
  await press("app");
  row(11).focus();
  await press("{Escape}");
  expect([focused(), openPanels()]).toEqual([1, [0]]);
});

it("scrolls the focused row back into view with the next key press", async () => {
  await openLists([1, 2, 3, 4, 5, 6, 7].map((id) => folder(id, id - 1, 1)).concat(links(7, 8, 3)));
  row(1).focus();
  await press("{ArrowRight}".repeat(7));
  const { scrollPort } = panelStrip();
  const place = () => document.activeElement!.getBoundingClientRect();
  const isInView = () => place().left >= 0 && place().right <= window.innerWidth;
  // The list may be partly visible at the edge of the window.
  for (const [key, left] of [
    ["{ArrowDown}", 0],
    ["i", 60],
  ] as const) {
    await vi.waitFor(() => expect(panelStrip().motion.revealMotion).toBeNull());
    scrollPort.scrollLeft -= window.innerWidth - left - place().left;
    await vi.waitFor(() => expect(isInView()).toBe(false));
    await press(key);
    await vi.waitFor(() => expect(isInView()).toBe(true));
  }
});

it("shows the details of a link, moves into them, then opens its address", async () => {
  await openLists([item(3, 0, 1), item(4, 0, 2)]);
  registerPanelKind(LINK, {
    async mount(body) {
      const field = body.appendChild(document.createElement("input"));
      field.className = "captureFocus title";
      const folder = '<dovenix-folder-navigator class="folder reset-kbd" tabindex="0"></dovenix-folder-navigator>';
      body.insertAdjacentHTML("beforeend", `<input class="captureFocus notes" value="ab">${folder}`);
      return { focus: () => field.focus() };
    },
  });
  row(3).focus();
  await press("{ArrowRight}");
  await vi.waitFor(() => expect(openPanels()).toEqual([0, 3]));
  expect(focused()).toBe(3);
  await press("{ArrowRight}");
  expect(focused()).toMatch("title");
  // Arrow keys leave an empty field at once, others only when pressed repeatedly at the edge of the text.
  await press("{ArrowDown}");
  expect(focused()).toMatch("notes");
  await press("{End}{ArrowDown}{ArrowDown}");
  expect(focused()).toMatch("notes");
  await press("{ArrowUp}");
  expect(focused()).toMatch("title");
  await press("{Escape}");
  expect([focused(), openPanels()]).toEqual([3, [0, 3]]);
  // From the header, the key leads back to the row that had the focus, whatever is open beside it.
  document.body.insertAdjacentHTML("afterbegin", '<header id="header"><button>Add</button></header>');
  for (const id of [4, 3]) {
    row(id).focus();
    for (const place of [".notes", "#header button"]) document.querySelector<HTMLElement>(place)!.focus();
    await press("{ArrowDown}");
    expect(focused()).toBe(id);
  }
  await press("{Enter}");
  expect(opened).toHaveBeenCalledExactlyOnceWith("https://example.org/3");
  // If the link has been moved to another folder, its old neighbor gets the focus.
  document.querySelector<HTMLElement>(".folder")!.focus();
  row(3).remove();
  await press("{Escape}");
  expect([focused(), openPanels()]).toEqual([4, [0, 3]]);
});

it("leaves keys to code that handles them first", async () => {
  await openLists([folder(1, 0, 1), folder(2, 0, 2)]);
  row(1).focus();
  listHooks.handleClipboardKey = ({ key }) => key === "ArrowDown";
  await press("{ArrowDown}");
  expect(focused()).toBe(1);
  account.disableShortcuts = true;
  await press("{ArrowRight}");
  account.disableShortcuts = false;
  expect(openPanels()).toEqual([0]);
  // Keys pressed during text composition belong to the input method.
  row(1).dispatchEvent(new KeyboardEvent("keydown", { key: "ArrowRight", bubbles: true, isComposing: true }));
  expect(openPanels()).toEqual([0]);
});

it("cycles through the controls of the open settings, and closes the settings", async () => {
  await openLists([folder(1, 0, 1)]);
  document.body.insertAdjacentHTML(
    "beforeend",
    '<div id="settingsSlider"><button class="captureFocus one">1</button><button hidden class="captureFocus">2</button><button disabled class="captureFocus">2</button><button id="settingClose" class="captureFocus">3</button></div>',
  );
  // Its buttons are in a shadow root.
  const picker = document.createElement("dovenix-color-picker");
  picker.attachShadow({ mode: "open" }).innerHTML = "<button>color</button><button hidden>swatch</button>";
  document.querySelector("#settingClose")!.before(picker);
  const closed = vi.fn();
  document.querySelector("#settingClose")!.addEventListener("click", closed);
  account.settingsOpen = true;
  const seen = [];
  for (const keys of ["{Tab}", "{Tab}", "{ArrowDown}", "{ArrowRight}", "{Shift>}{Tab}{/Shift}"]) {
    await press(keys);
    seen.push(focusedElement()!.textContent);
  }
  await press("{Escape}");
  account.settingsOpen = false;
  expect([seen, closed.mock.calls.length]).toEqual([["1", "color", "3", "1", "3"], 1]);
});
