import { afterEach, beforeEach, expect, it, onTestFinished, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { removeItem } from "../../../shared/bookmarks/placement.ts";
import { LINK, type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/stack-record.ts";
import { announceAccountChange } from "../../server/state/account-changes.ts";
import { folderAppLink } from "../../server/state/app-links.ts";
import { AppState, account } from "../../server/state/index.ts";
import { beginSearching, installKeyboardNavigation, installListSearch, registerPanelKind } from "../index.ts";
import { folder, item, links, openLists, openPanels } from "../lists-fixture.ts";
import { panelStrip } from "../panels/panels.ts";
import { followPlayerTagLink } from "./player-tag-links.ts";

const opened = vi.fn();
const told = vi.fn();
let visit: AbortController;
const search = () => account.proc.search;
const field = () => document.querySelector<HTMLInputElement>("#searchAll")!;
const results = () => [...document.querySelectorAll<HTMLElement>(".searchRow")].map((row) => row.textContent);
const active = () => document.querySelector(".searchRow.sudo")?.textContent;
const result = (id: number) => document.querySelector<HTMLElement>(`.search_stack_id_${id}`)!;
const isOpen = () => account.boolSearchOpen && document.body.classList.contains("searchMode");
const type = async (text: string) => {
  field().focus();
  await userEvent.keyboard(text);
};
/** Enters the text at once, without pauses between the letters. */
const typeFast = (text: string) => {
  field().focus();
  field().value = text;
  field().dispatchEvent(new InputEvent("input", { bubbles: true }));
};
const found = (...names: string[]) => vi.waitFor(() => expect(results()).toEqual(names));

async function open(records: readonly StackRecord[]): Promise<void> {
  await openLists(records, { loaded: true, boolSearchOpen: false });
  document.body.insertAdjacentHTML(
    "afterbegin",
    '<header id="header"><form id="topForm" hidden><input id="searchAll"></form></header>',
  );
  visit = new AbortController();
  installKeyboardNavigation(visit.signal);
  installListSearch(visit.signal);
}

const named = (id: number, nickname: string, fields: Partial<StackRecord> = {}) =>
  item(id, 0, id, { nickname, ...fields });
/** Removes items from the tree, as events from another window do. */
async function removeElsewhere(...ids: number[]): Promise<void> {
  for (const stack_id of ids) removeItem(account.stack, { parent_id: 0, stack_id });
  await announceAccountChange("items", { events: [], isNews: true, structureChanged: true }, false);
}

beforeEach(() => {
  opened.mockReset();
  told.mockReset();
  vi.spyOn(window, "open").mockImplementation((address) => {
    opened(address);
    return null;
  });
  window.addEventListener("dovenix-media-results-change", told);
});
afterEach(() => {
  window.removeEventListener("dovenix-media-results-change", told);
  visit.abort();
  vi.restoreAllMocks();
});

it("searches once when the typing pauses, and shows the first results", async () => {
  await open(links(0, 1, 45));
  typeFast("ite");
  expect([search().mediaResults, isOpen(), told.mock.calls.length]).toEqual([[], false, 1]);
  await vi.waitFor(() => expect(results()).toHaveLength(30));
  expect([search().mediaResults!.length, active(), isOpen()]).toEqual([45, "Item 1", true]);
  // The lists stay open but hidden, and the field keeps the focus.
  expect([openPanels(), getComputedStyle(panelStrip()).visibility]).toEqual([[0], "hidden"]);
  expect([document.activeElement, field().getAttribute("aria-activedescendant")]).toEqual([field(), "searchResult1"]);
  await userEvent.keyboard("{Backspace>5/}");
  expect([isOpen(), search().mediaResults, results(), told.mock.calls.length]).toEqual([false, null, [], 2]);
  expect(document.activeElement).toBe(field());
});

it("shows that nothing was found, and keeps the lists visible", async () => {
  await open([named(1, "Sourdough")]);
  typeFast("sourdoguh");
  const status = () => document.querySelector("[role=status].searchNothing")!.textContent;
  await vi.waitFor(() => expect(status()).toBe("Nothing found"));
  const contents = document.querySelector("#searchContents")!;
  await vi.waitFor(() => expect([isOpen(), contents.className]).toEqual([false, "nothingFound"]));
  search().closeSearch!();
  expect([status(), field().value, document.activeElement]).toEqual(["", "", document.body]);
});

it("moves through the results with the keyboard, and opens the result for the last typed letter", async () => {
  await open([named(1, "Plum cake"), named(2, "Plum tray"), named(3, "Plum jam"), named(4, "Rye bread")]);
  await type("plum");
  await found("Plum cake", "Plum tray", "Plum jam");
  const seen = [];
  for (const key of ["{ArrowDown}", "{Tab}", "{ArrowDown}", "{ArrowUp}", "{Shift>}{Tab}{/Shift}"]) {
    await userEvent.keyboard(key);
    seen.push(active());
  }
  expect(seen).toEqual(["Plum tray", "Plum jam", "Plum cake", "Plum jam", "Plum tray"]);
  await userEvent.keyboard("{Enter>3/}");
  expect(opened.mock.calls).toEqual([["https://example.org/2"]]);
  typeFast("rye");
  await userEvent.keyboard("{Enter}");
  expect(opened).toHaveBeenLastCalledWith("https://example.org/4");
  typeFast("plum");
  await userEvent.keyboard("{ArrowDown}");
  expect(active()).toBe("Plum tray");
  await userEvent.keyboard("{Escape}");
  expect([isOpen(), field().value]).toEqual([false, ""]);
});

it("replaces the old search text with the next one after the overlay was hidden", async () => {
  const hiding: (() => void)[] = [];
  vi.stubGlobal("dovenixDesktop", { onOverlayHiding: (callback: () => void) => void hiding.push(callback) });
  await open([named(1, "Plum cake"), named(2, "Rye bread")]);
  vi.unstubAllGlobals();
  const hide = () => {
    for (const callback of hiding) callback();
  };
  await type("plum");
  hide();
  await userEvent.keyboard("rye");
  await found("Rye bread");
  await userEvent.keyboard("{Escape}");
  const rows = () => document.querySelectorAll("#menuStack .menuItem").length;
  document.querySelector<HTMLElement>("#menuStack .menuItem")!.focus();
  await userEvent.keyboard("plum");
  expect(rows()).toBe(1);
  hide();
  expect(rows()).toBe(2);
});

it("ignores the open settings, and ends when the user presses next to the header's controls", async () => {
  await open([named(11, "Kale"), named(12, "Kale soup")]);
  await type("kale");
  await found("Kale", "Kale soup");
  const settings = document.createElement("input");
  document.body.append(settings);
  account.settingsOpen = true;
  await userEvent.click(settings);
  await userEvent.keyboard("ab{ArrowDown}{Enter}");
  expect([settings.value, field().value, active(), opened.mock.calls.length]).toEqual(["ab", "kale", "Kale", 0]);
  account.settingsOpen = false;
  settings.remove();

  const press = (target: Element) => target.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
  press(field());
  expect(isOpen()).toBe(true);
  press(document.querySelector("#header")!);
  expect([isOpen(), field().value]).toEqual([false, ""]);
});

it("activates a clicked result, and opens it with the next click", async () => {
  await open([named(1, "Plum cake"), named(2, "Plum tray")]);
  await type("plum");
  await found("Plum cake", "Plum tray");
  await userEvent.click(result(2));
  expect([active(), opened.mock.calls, document.activeElement]).toEqual(["Plum tray", [], field()]);
  await userEvent.dblClick(result(2));
  expect(opened.mock.calls).toEqual([["https://example.org/2"]]);
});

it("removes results that other windows delete, without opening anything", async () => {
  await open([named(1, "Plum cake"), named(2, "Plum tray"), named(3, "Plum jam")]);
  await type("plum");
  await found("Plum cake", "Plum tray", "Plum jam");
  await userEvent.keyboard("{ArrowDown}");
  const last = result(3);
  await removeElsewhere(1);
  expect([results(), active()]).toEqual([["Plum tray", "Plum jam"], "Plum tray"]);
  // Otherwise, a click that has already begun would be lost.
  expect(result(3)).toBe(last);
  await removeElsewhere(2);
  expect([results(), active(), opened.mock.calls]).toEqual([["Plum jam"], "Plum jam", []]);
  await removeElsewhere(3);
  expect(results()).toEqual([]);
});

it("ends when a result refers to a folder in the lists, and opens that folder", async () => {
  await open([folder(1, 0, 1), folder(11, 1, 1), named(2, "Plum folder", { value: folderAppLink(11) })]);
  account.stack[0]![2]![0].value = folderAppLink(11);
  await type("plum");
  await found("Plum folder");
  await userEvent.keyboard("{Enter}");
  expect([isOpen(), field().value]).toEqual([false, ""]);
  await vi.waitFor(() => expect(openPanels()).toEqual([0, 1, 11]));
  expect(opened).not.toHaveBeenCalled();
});

it("connects the details to their result with a thread, and removes the thread with the result", async () => {
  await open([named(1, "Plum cake"), named(2, "Plum tray")]);
  registerPanelKind(LINK, {
    async mount(body) {
      body.style.height = "3000px";
      return { close() {} };
    },
  });
  const details = document.querySelector("#searchDetails")!;
  const thread = () => (details.firstElementChild as HTMLElement | null)?.style.getPropertyValue("--thread-from") ?? "";
  await type("plum");
  await userEvent.keyboard("{ArrowDown}");
  await vi.waitFor(() => expect(thread()).not.toBe(""));
  const before = Number.parseFloat(thread());
  details.scrollTop = 100;
  await vi.waitFor(() => expect(Number.parseFloat(thread())).toBeCloseTo(before + details.scrollTop));
  expect(details.scrollTop).toBeGreaterThan(0);
  await type("qqq");
  await vi.waitFor(() => expect([results(), thread()]).toEqual([[], ""]));
  expect(details.childElementCount).toBe(1);
});

it("shows the details of the active result next to it", async () => {
  await open([named(1, "Plum cake"), named(2, "Plum tray"), named(3, "Plum letter", { is_url: TEXT_DOCUMENT })]);
  const closed = vi.fn();
  const entered = vi.fn();
  registerPanelKind(LINK, {
    async mount(body, { nickname, stack_id }) {
      body.textContent = nickname;
      return { close: () => closed(stack_id), focus: () => entered(nickname) };
    },
  });
  const details = () => document.querySelector("#searchDetails")!.textContent;
  await type("plum");
  await vi.waitFor(() => expect(details()).toBe("Plum cake"));
  await userEvent.keyboard("{ArrowDown}");
  await vi.waitFor(() => expect(details()).toBe("Plum tray"));
  const [panel] = document.querySelectorAll("#searchDetails > *");
  search().refreshSearch!();
  expect([active(), document.querySelector("#searchDetails > *")]).toEqual(["Plum tray", panel]);
  // At the end of the text, the arrow key moves the focus into the details.
  await userEvent.keyboard("{Home}{ArrowRight}{End}{ArrowRight}");
  expect(entered.mock.calls).toEqual([["Plum tray"]]);
  // After the last control of the details nothing has the focus, and the next key returns it to the field.
  field().blur();
  await userEvent.keyboard("{Tab}");
  expect([active(), document.activeElement]).toEqual(["Plum tray", field()]);
  // The lists aren't affected.
  expect(account.currentList).toBe(panelStrip().panels[0]);
  await userEvent.keyboard("{ArrowDown}");
  await vi.waitFor(() => expect(details()).toBe(""));
  await userEvent.keyboard("{ArrowUp}");
  await vi.waitFor(() => expect(details()).toBe("Plum tray"));
  await removeElsewhere(1, 2, 3);
  expect([results(), details()]).toEqual([[], ""]);
  expect(closed.mock.calls).toEqual([[1], [2], [2]]);
});

it("leaves the focus in a menu that was opened beside the results, and takes it back otherwise", async () => {
  await open([named(1, "Plum cake")]);
  await type("plum");
  await found("Plum cake");
  document.body.insertAdjacentHTML("beforeend", "<button>Order</button><div popover><input></div>");
  const [button, menu] = [...document.body.children].slice(-2) as [HTMLElement, HTMLElement];
  const choice = menu.querySelector("input")!;
  button.addEventListener("click", () => {
    menu.togglePopover();
    if (menu.matches(":popover-open")) choice.focus();
  });
  button.click();
  expect(document.activeElement).toBe(choice);
  button.click();
  expect(document.activeElement).toBe(field());
});

it("starts the next search while a field of a result has the focus", async () => {
  await open([named(1, "Plum cake")]);
  registerPanelKind(LINK, {
    async mount(body) {
      body.innerHTML = '<div class="linkDetails"><textarea></textarea></div>';
      return { close() {}, focus() {} };
    },
  });
  await type("plum");
  const tags = await vi.waitFor(() => {
    const found = document.querySelector<HTMLElement>("#searchDetails textarea");
    expect(found).not.toBeNull();
    return found!;
  });
  tags.focus();
  // After choosing a suggested tag, the user continues typing in the field.
  const suggestion = document.body.appendChild(document.createElement("button"));
  suggestion.addEventListener("click", () => suggestion.remove());
  suggestion.click();
  expect(document.activeElement).toBe(tags);
  await userEvent.keyboard("{Control>}f{/Control}pear");
  expect([document.activeElement, field().value]).toEqual([field(), "pear"]);
});

it("waits until the account has loaded, then searches for the text that was typed meanwhile", async () => {
  await open([named(1, "Plum cake")]);
  account.loaded = false;
  await type("plum");
  await new Promise((resolve) => setTimeout(resolve, 150));
  expect(document.querySelector(".nothingFound")).toBeNull();
  account.loaded = true;
  beginSearching();
  await found("Plum cake");
});

it("shares searches with other windows of the same account", async () => {
  const sent = vi.fn();
  let receive!: (search: { scope: string; query: string | null } | null) => void;
  const ended = vi.fn();
  Object.assign(window, {
    dovenixDesktop: {
      setManagerMediaSearch: sent,
      onManagerMediaSearch(callback: typeof receive) {
        receive = callback;
        return ended;
      },
    },
  });
  await open([named(1, "Plum cake"), named(2, "Valentine", { tags: "heart" })]);
  const scope = account.url();
  expect(await search().openQuery!(" plum ")).toBe(true);
  expect([results(), field().value, document.activeElement]).toEqual([["Plum cake"], "plum", field()]);
  search().refreshSearch!();
  search().closeSearch!();
  expect(sent.mock.calls).toEqual([[{ scope, query: "plum" }], [{ scope, query: null }]]);
  expect(await search().openQuery!("  ")).toBe(false);

  told.mockReset();
  receive({ scope: "another", query: "plum" });
  expect([search().externalMediaSearchActive!(), search().externalMediaResults!()]).toEqual([false, null]);
  receive({ scope, query: "plum" });
  const plums = search().externalMediaResults!();
  expect([plums!.length, told.mock.calls.length]).toEqual([1, 1]);
  search().refreshSearch!();
  expect(search().externalMediaResults!()).toBe(plums);

  history.replaceState(null, "", `/${account.hash}#player-tag/heart`);
  await followPlayerTagLink(search().openQuery!);
  expect([results(), location.hash]).toEqual([["Valentine"], ""]);
  history.replaceState(null, "", `/${account.hash}#player-tag/hearts`);
  await followPlayerTagLink(search().openQuery!);
  expect(location.hash).toBe("#player-tag/hearts");
  visit.abort();
  expect([ended.mock.calls.length, sent.mock.lastCall]).toEqual([1, [{ scope: "", query: null }]]);
  Reflect.deleteProperty(window, "dovenixDesktop");
});

it.each([1, 2])("scrolls to the details of a tapped result if they are outside of the screen (%i)", async (place) => {
  await page.viewport(390, 800);
  await open([named(1, "Plum cake"), named(2, "Plum tray")]);
  registerPanelKind(LINK, { mount: async () => ({ close() {} }) });
  const details = () => document.querySelector("#searchDetails > .menuList")!.getBoundingClientRect();
  AppState.touch = true;
  onTestFinished(() => {
    AppState.touch = false;
  });
  await type("plum");
  await found("Plum cake", "Plum tray");
  await vi.waitFor(() => expect(details().right).toBeGreaterThan(390));
  await userEvent.click(result(place));
  await vi.waitFor(() => expect([details().left >= 0, details().right <= 390]).toEqual([true, true]));
  expect(opened).not.toHaveBeenCalled();
});
