import { beforeEach, expect, it, onTestFinished, vi } from "vitest";
import { encodeFolderId } from "../../../shared/bookmarks/folder-links.ts";
import { FOLDER, LINK, type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/stack-record.ts";
import { type ScreenFiles, startRouting } from "../../core/routing/index.ts";
import { folderAppLink } from "../../server/state/app-links.ts";
import { AppState } from "../../server/state/app-state.ts";
import { account } from "../../server/state/index.ts";
import { jumpToBookmark, objMultiSelect, openStack, registerPanelKind } from "../index.ts";
import { click, folder, item, links, openLists, openPanels, row } from "../lists-fixture.ts";
import { panelStrip } from "../panels/panels.ts";

const RECORDS = () => [
  folder(1, 0, 1),
  folder(2, 0, 2),
  item(3, 0, 3),
  folder(11, 1, 1),
  ...links(11, 101, 20),
  item(4, 0, 4, { value: "javascript:alert(1)" }),
  item(5, 0, 5, { is_url: TEXT_DOCUMENT, value: "" }),
];
const opened = vi.fn();
const settled = () => panelStrip().whenSettled();

beforeEach(() => {
  opened.mockReset();
  vi.spyOn(window, "open").mockImplementation((...given) => {
    opened(...given);
    return null;
  });
  objMultiSelect.clear();
});

it("opens a folder to the right of its list, and closes what was open there", async () => {
  await openLists(RECORDS());
  click(1);
  click(11);
  expect(openPanels()).toEqual([0, 1, 11]);
  expect([row(1), row(11)].map((each) => each.ariaExpanded)).toEqual(["true", "true"]);
  click(2);
  expect(openPanels()).toEqual([0, 2]);
  expect(account).toMatchObject({ intParent: 2, currentList: panelStrip().panels[1], boolBookmarkOpen: false });
  expect(document.querySelectorAll(".menuItem.selected")).toHaveLength(1);
  // A second click changes nothing.
  click(2);
  expect(openPanels()).toEqual([0, 2]);
});

it("opens links in the browser while there is no view for their details", async () => {
  await openLists([...RECORDS(), item(6, 0, 6, { value: folderAppLink(11) })]);
  click(3);
  expect(opened).toHaveBeenCalledExactlyOnceWith("https://example.org/3", "_blank", "noopener,noreferrer");
  // The second click of a double-click must not open the link again.
  click(3, { detail: 2 });
  click(4);
  expect(opened).toHaveBeenCalledOnce();
  expect(row(4).getAttribute("href")).toBe("#");
  document.querySelector<HTMLElement>(".promptWindowBackDrop button")?.click();
  click(5);
  expect(document.querySelector("#hard_message")?.textContent).toMatch(/^Text documents/);
  document.body.click();
  expect(openPanels()).toEqual([0]);
  click(6);
  await vi.waitFor(() => expect(openPanels()).toEqual([0, 1, 11]));
  expect(opened).toHaveBeenCalledOnce();
});

it("shows the details of the link that was clicked last", async () => {
  await openLists(RECORDS());
  const BAR = 200;
  document.body.style.setProperty("--low", `${BAR + 40}px`);
  onTestFinished(() => void document.body.style.removeProperty("--low"));
  const shown: number[] = [];
  const closed: number[] = [];
  registerPanelKind(LINK, {
    async mount(body, record) {
      body.textContent = record.nickname;
      return { show: () => shown.push(account.intParent), close: () => closed.push(record.stack_id) };
    },
  });
  click(1);
  click(3);
  await settled();
  expect(openPanels()).toEqual([0, 3]);
  expect(panelStrip().panels[1]!.textContent).toBe("Item 3");
  expect(account.boolBookmarkOpen).toBe(true);
  click(2);
  expect(openPanels()).toEqual([0, 2]);
  await openStack(account.stack[11]![117]![0], false, { details: true });
  expect(openPanels()).toEqual([0, 1, 11, 117]);
  expect(shown).toEqual([3, 117]);
  // The row is in view, above the bars at the bottom of the window.
  await vi.waitFor(() => expect(row(117).getBoundingClientRect().bottom).toBeLessThan(window.innerHeight - BAR));
  expect(closed).toContain(3);
  expect(opened).not.toHaveBeenCalled();
});

it("selects rows one by one and as a range", async () => {
  await openLists(RECORDS());
  click(1);
  click(11);
  const chosen = () => [...objMultiSelect.keys()].sort();
  const pick = (place: number, keys: MouseEventInit) => click(100 + place, keys);
  pick(5, { altKey: true });
  expect(chosen()).toEqual([105]);
  pick(3, { shiftKey: true });
  pick(6, { shiftKey: true });
  expect(chosen()).toEqual([103, 104, 105, 106]);
  expect(document.querySelectorAll(".multiSelect")).toHaveLength(4);
  // Rows that leave the range are selected again only if they were selected before.
  pick(4, { shiftKey: true });
  expect(chosen()).toEqual([103, 104, 105]);
  window.dispatchEvent(new KeyboardEvent("keyup", { key: "Shift" }));
  pick(4, { shiftKey: true });
  pick(3, { shiftKey: true });
  expect(chosen()).toEqual([105]);
  expect(openPanels()).toEqual([0, 1, 11]);
  expect(opened).not.toHaveBeenCalled();
});

it("scrolls down with the wheel while Shift is held, to reach the end of a long range", async () => {
  await openLists([folder(1, 0, 1), ...links(1, 101, 80)]);
  click(1);
  await settled();
  const scroller = panelStrip().verticalScrollElementFor(row(101))!;
  const turn = () => {
    const wheel = new WheelEvent("wheel", { deltaY: 120, shiftKey: true, bubbles: true, cancelable: true });
    return [row(101).dispatchEvent(wheel), scroller.scrollTop];
  };
  click(101, { shiftKey: true });
  expect(turn()).toEqual([false, 120]);
  // Now the wheel scrolls sideways again.
  window.dispatchEvent(new KeyboardEvent("keyup", { key: "Shift" }));
  expect(turn()).toEqual([true, 120]);
});

it("opens the links of a public collection in the way that its owner has chosen", async () => {
  const options = { openBehavior: "new-tab" };
  const settings = { options } as unknown as typeof account.settings;
  await openLists([...RECORDS(), item(6, 0, 6, { value: "data:text/html,x" })], { layout: "public", settings });
  expect(row(3).getAttribute("target")).toBe("_blank");
  click(3);
  expect(opened).toHaveBeenCalledExactlyOnceWith("https://example.org/3", "_blank", "noopener,noreferrer");
  expect(document.querySelector(".new")?.className).toBe("new sudo");
  click(2);
  expect(document.body.classList.contains("public-root-closed")).toBe(false);

  options.openBehavior = "current-tab";
  click(3);
  await vi.waitFor(() => expect(opened).toHaveBeenLastCalledWith("https://example.org/3", "_self", "noreferrer"));

  options.openBehavior = "details";
  await openLists(RECORDS(), { layout: "public", settings });
  expect(row(3).hasAttribute("target")).toBe(false);
  expect(document.body.classList.contains("public-root-closed")).toBe(true);
});

it("opens a link's address only once on a double-click", async () => {
  const settings = [
    { config: {}, ui: {} },
    { config: { autoOpenBookmark: 1 }, ui: {} },
    { options: { openBehavior: "new-tab" } },
  ] as unknown as (typeof account.settings)[];
  for (const each of settings) {
    opened.mockReset();
    await openLists(RECORDS(), { layout: "options" in each ? "public" : "user", settings: each });
    registerPanelKind(LINK, { mount: async () => ({}) });
    click(3);
    click(3, { detail: 2 });
    row(3).dispatchEvent(new MouseEvent("dblclick", { bubbles: true, detail: 2 }));
    expect(opened).toHaveBeenCalledOnce();
  }
});

it("opens a link's page again when its details are already open, if a click is set to open it", async () => {
  const settings = { config: { autoOpenBookmark: 1 }, ui: {} } as unknown as typeof account.settings;
  await openLists(RECORDS(), { settings });
  registerPanelKind(LINK, { mount: async () => ({}) });
  click(3);
  await vi.waitFor(() => expect(openPanels()).toEqual([0, 3]));
  click(3);
  expect(opened).toHaveBeenCalledTimes(2);
  // A dialog's button leads to the details only.
  await jumpToBookmark(account.stack[0]![3]![0]);
  expect(opened).toHaveBeenCalledTimes(2);
});

it("opens a public collection like a folder, and shows a message if that fails", async () => {
  const link = item(3, 0, 1, { value: "https://example.org/w/recipes", webfeed_source: "recipes" });
  await openLists([link, folder(2, 0, 2)]);
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const answers = [
    { success: "false", error: "gone" },
    { password_required: "true" },
    { success: "false" },
    { success: "true", data: { parent_stack: 70, stack: { 70: { 71: [item(71, 70, 1, { is_url: FOLDER })] } } } },
  ];
  vi.spyOn(globalThis, "fetch").mockImplementation(async () => Response.json(answers.shift()));
  click(3);
  await vi.waitFor(() => expect(row(3).className).toContain("failed"));
  expect(document.querySelector("#hard_message")?.textContent).toBe("gone");
  expect(row(3).ariaBusy).toBeNull();
  document.body.click();

  row(3).focus();
  click(3);
  const field = () => document.querySelector<HTMLInputElement>(".promptWindowText")!;
  await vi.waitFor(() => expect(field()).not.toBeNull());
  const submit = () => document.querySelector<HTMLElement>(".promptButtons .submit")!.click();
  submit();
  await vi.waitFor(() => expect(document.querySelector(".infoBubble")).not.toBeNull());
  expect(row(3).ariaBusy).toBe("true");
  submit();
  await vi.waitFor(() => expect(openPanels()).toEqual([0, 3]));
  expect(field()).toBeNull();
  expect(document.activeElement).toBe(row(3));
  expect(account.stack[3]![71]![0]).toMatchObject({ parent_id: 3, webfeed: true });
  expect(panelStrip().panels[1]!.querySelector(".new")?.className).toBe("new sudo");
});

it("shows a folder that two collections share as in the collection loaded last, whichever was opened first", async () => {
  const collections = ["inner", "outer"].map((name, index) =>
    item(index + 1, 0, index + 1, { value: `/w/${name}`, webfeed_source: name }),
  );
  await openLists([...collections, folder(3, 0, 3)]);
  const entries = (...records: StackRecord[]) => Object.fromEntries(records.map((each) => [each.stack_id, [each]]));
  const loads: Record<string, object> = {
    inner: { parent_stack: 71, stack: { 71: entries(item(81, 71, 1), item(82, 71, 2), item(83, 71, 3)) } },
    // The owner has since moved one of the links next to the folder, and deleted another one.
    outer: {
      parent_stack: 70,
      stack: { 70: entries(item(82, 70, 1), folder(71, 70, 2)), 71: entries(item(81, 71, 1)) },
    },
  };
  vi.spyOn(globalThis, "fetch").mockImplementation(async (_address, init) => {
    return Response.json({ success: "true", ...loads[String((init!.body as URLSearchParams).get("name"))] });
  });
  click(1);
  await vi.waitFor(() => expect(openPanels()).toEqual([0, 1]));
  click(2);
  await vi.waitFor(() => expect(openPanels()).toEqual([0, 2]));
  click(71);
  await vi.waitFor(() => expect(openPanels()).toEqual([0, 2, 71]));
  const ids = (parent: number) => Object.keys(account.stack[parent] ?? {}).map(Number);
  expect([ids(1), ids(2), ids(71)]).toEqual([[], [71, 82], [81]]);

  // The first link now leads to the folder in the other collection.
  click(3);
  await vi.waitFor(() => expect(openPanels()).toEqual([0, 3]));
  click(1);
  await vi.waitFor(() => expect(openPanels()).toEqual([0, 2, 71]));
});

it("doesn't let the user change an open collection of another publisher", async () => {
  const copied: string[] = [];
  vi.spyOn(navigator.clipboard, "writeText").mockImplementation(async (text) => void copied.push(text));
  const link = item(3, 0, 1, { value: "/w/recipes", webfeed_source: "recipes", is_url: FOLDER });
  await openLists([link, { ...folder(71, 3, 1), webfeed: true }]);
  const badge = () => row(3).querySelector<HTMLElement>(".webfeed_icon")!;
  const clickBadge = () => badge().dispatchEvent(new MouseEvent("click", { bubbles: true, detail: 1 }));
  clickBadge();
  click(71);
  await vi.waitFor(() => expect(openPanels()).toEqual([0, 3, 71]));
  expect(opened).not.toHaveBeenCalled();
  clickBadge();
  const page = new URL("/w/recipes", account.webFeedBase).href;
  expect(opened.mock.calls.map(([address]) => address)).toEqual([page]);

  const address = location.href;
  const [, list, inner] = panelStrip().panels;
  const actions = (panel?: HTMLElement) => [...panel!.querySelectorAll<HTMLElement>(".stackBarAction")];
  expect([actions(list).length, actions(inner).length]).toEqual([3, 1]);
  actions(inner)[0]!.click();
  expect([copied, location.href]).toEqual([[`${page}#~/${encodeFolderId(71)}`], address]);

  actions(list)[0]!.click();
  expect(document.querySelector(".promptWindowBackDrop")!.textContent).toContain("this bookmark");
  document.querySelector<HTMLElement>(".promptButtons button")!.click();
});

it("creates rows on touch screens that the browser doesn't drag as links", async () => {
  AppState.touch = true;
  await openLists(RECORDS());
  AppState.touch = false;
  expect(row(3).tagName).toBe("DIV");
});

it("doesn't let a link of a public collection open our own sign-in pages in the same tab", async () => {
  startRouting([], {} as ScreenFiles);
  const approval = "/accounts#extension-auth/x";
  const values = [
    approval,
    `${location.origin}${approval}`,
    `${location.origin}/logout/index/acc/x`,
    "/login-link/x",
    "/notify/f0",
  ];
  const records = values.map((value, index) => item(index + 1, 0, index + 1, { value }));
  for (const openBehavior of ["details", "current-tab"]) {
    opened.mockReset();
    const settings = { options: { openBehavior, autoOpenBookmark: "1" } } as unknown as typeof account.settings;
    await openLists(records, { layout: "public", settings });
    const before = location.href;
    for (const { stack_id } of records) click(stack_id);
    expect(opened.mock.calls.map(([address]) => address)).toEqual(values);
    expect(location.href).toBe(before);
  }
});
