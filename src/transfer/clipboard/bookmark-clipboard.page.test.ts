import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { FOLDER, TEXT_DOCUMENT } from "../../../shared/bookmarks/stack-record.ts";
import { deselectItems, installKeyboardNavigation, listHooks, multiSelect } from "../../lists/index.ts";
import { find, openLists } from "../../lists/open-lists-fixture.ts";
import { leaveAccount } from "../../server/requests/account-fixture.ts";
import type { AddBookmarkOptions } from "../../server/state/index.ts";
import { item, state } from "../../server/sync/sync-fixture.ts";
import { startClipboard } from "./index.ts";

const MARKUP = '<DL><DT><H3>F</H3><DL><A HREF="a:">A</A><A HREF="b:">B</A></DL><A HREF="c:">C</A></DL>';
const WORDS = 'See <a href="https://a.example/">A</a>.';

let visit: AbortController;
let added: unknown[];
let answer: () => Promise<void>;

const row = (id: number) => find(`#menuStack .stack_id_${id}`);
const newField = (folder: number) => find<HTMLInputElement>(`.menuList.parent_id_${folder} input.new`);

beforeEach(async () => {
  await openLists([0, 1]);
  Object.assign(state, { settingsOpen: false, disableShortcuts: false, loaded: true });
  added = [];
  answer = async () => {};
  state.addBookmark = (async (text: string, parent: number, options: AddBookmarkOptions) => {
    added.push([text, parent, options.orderId, options.nickname]);
    await answer();
    return item(100 + added.length, parent, options.orderId!, options.forceType === "folder" ? FOLDER : undefined);
  }) as typeof state.addBookmark;
  visit = new AbortController();
  startClipboard(visit.signal);
  installKeyboardNavigation(visit.signal);
});

afterEach(() => {
  visit.abort();
  delete listHooks.handleClipboardKey;
  deselectItems();
  leaveAccount();
  for (const each of document.querySelectorAll("dialog")) each.remove();
  vi.restoreAllMocks();
});

/** Pastes at the focused element. Returns whether the page handles this instead of the browser. */
function paste(html: string, plain = "See A."): boolean {
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/html", html);
  clipboardData.setData("text/plain", plain);
  const event = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true });
  return !document.activeElement!.dispatchEvent(event);
}

/** What a copy command puts on the clipboard; undefined if it is left to the browser */
function copied(): string {
  const clipboardData = new DataTransfer();
  const event = new ClipboardEvent("copy", { clipboardData, bubbles: true, cancelable: true });
  document.activeElement!.dispatchEvent(event);
  expect(clipboardData.getData("text/html")).toBe(clipboardData.getData("text/plain"));
  return event.defaultPrevented ? clipboardData.getData("text/plain") : "";
}

function press(key: string, repeat = false): boolean {
  const event = new KeyboardEvent("keydown", { key, repeat, ctrlKey: true, bubbles: true, cancelable: true });
  return !document.activeElement!.dispatchEvent(event);
}

it("pastes items after the focused row, or at the end of the list whose field is focused", async () => {
  row(12).focus();
  expect(paste(MARKUP)).toBe(true);
  const inFolder = [
    ["a:", 101, 1, "A"],
    ["b:", 101, 2, "B"],
  ];
  await vi.waitFor(() => expect(added).toEqual([["F", 1, 3, "F"], ...inFolder, ["c:", 1, 4, "C"]]));
  added.length = 0;
  newField(1).focus();
  await vi.waitFor(() => expect(paste(WORDS) && added.length).toBe(1));
  expect(added).toEqual([["https://a.example/", 1, 5, "A"]]);
});

it("leaves text in text fields alone, and lets the browser copy it", () => {
  row(12).focus();
  const field = document.createElement("textarea");
  row(12).append(field);
  field.value = "Some words";
  field.select();
  expect([paste(WORDS), press("c"), copied()]).toEqual([false, false, ""]);
  field.remove();
  row(12).focus();
  expect(paste("<b>No link</b>")).toBe(false);
  expect(added).toEqual([]);
});

it("keeps the text in the field if it contains no bookmark", async () => {
  newField(1).focus();
  expect(paste('See <a href="/a">A</a>.')).toBe(true);
  await vi.waitFor(() => expect(newField(1).value).toBe("See A."));
  expect(added).toEqual([]);
});

it("pastes once while the keys are held down, and stops when the account closes or an item fails", async () => {
  let goOn = () => {};
  answer = () => new Promise((resolve) => (goOn = resolve));
  row(12).focus();
  press("v");
  expect(paste(MARKUP)).toBe(true);
  await vi.waitFor(() => expect(added).toHaveLength(1));
  expect([paste(MARKUP), press("v", true), paste(MARKUP)]).toEqual([true, false, true]);
  state.hash = "b".repeat(30);
  goOn();
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(added).toHaveLength(1);

  vi.spyOn(console, "error").mockImplementation(() => {});
  answer = () => Promise.reject(new Error("Too long."));
  paste(MARKUP);
  await vi.waitFor(() => expect(document.body.textContent).toContain("Import failed."));
  expect(added).toHaveLength(2);
});

it("copies the focused row, or all selected items in their order, and explains if that isn't possible", async () => {
  const write = vi.spyOn(navigator.clipboard, "write").mockResolvedValue();
  row(12).focus();
  expect([press("c"), press("c", true)]).toEqual([true, true]);
  await vi.waitFor(() => expect(find(".copyTooltip")).not.toBeNull());
  expect(write).toHaveBeenCalledOnce();
  for (const id of [13, 11]) multiSelect(1, id, true);
  expect(copied()).toMatch(/>Item 12</);
  row(13).focus();
  state.stack[1]![13]![0].order_id = 0;
  expect(copied()).toMatch(/>Item 13<[\s\S]*>Item 11</);
  state.stack[1]![11]![0].is_url = TEXT_DOCUMENT;
  expect(press("c")).toBe(true);
  await vi.waitFor(() => expect(document.body.textContent).toContain("Only folders and links can be copied."));
  expect(write).toHaveBeenCalledOnce();
});
