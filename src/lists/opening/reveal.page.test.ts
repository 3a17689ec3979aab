import { afterEach, expect, it, vi } from "vitest";
import { page } from "vitest/browser";
import { encodeFolderId } from "../../../shared/bookmarks/folder-links.ts";
import { LINK, TEXT_DOCUMENT } from "../../../shared/bookmarks/stack-record.ts";
import { folderAppLink } from "../../server/state/app-links.ts";
import { account, sendSettings } from "../../server/state/index.ts";
import { installSettingSaves } from "../../server/sync/post-setting.ts";
import {
  bindFolderHashChange,
  closeCurrentList,
  folderLinkDestination,
  openFolderHash,
  openPinnedFolder,
  openStack,
  registerPanelKind,
  restoreDocumentOrigin,
  returnFocus,
} from "../index.ts";
import { click, folder, item, links, openLists, openPanels, row } from "../lists-fixture.ts";
import { panelStrip } from "../panels/panels.ts";
import { setColumnSnapEnabled } from "../strip/index.ts";

/** Folders 1 > 11 > 111 and 2. Each inner folder has a link far down in its list. */
const RECORDS = () => [
  folder(1, 0, 1),
  folder(2, 0, 2),
  folder(11, 1, 1),
  folder(111, 11, 1),
  ...links(111, 1000, 300),
  item(21, 2, 1),
];
const record = (id: number, parentId: number) => account.stack[parentId]![id]![0];
const hashOf = (id: number) => `#~/${encodeFolderId(id)}`;
const barButton = (folderId: number, name: string) =>
  document.querySelector<HTMLElement>(`.menuList.parent_id_${folderId} .${name}`)!;

afterEach(() => vi.restoreAllMocks());

it("opens all folders on the way to an item, and keeps those that are already open", async () => {
  await openLists(RECORDS());
  click(2);
  await openStack(record(111, 11), true);
  expect(openPanels()).toEqual([0, 1, 11, 111]);
  expect([1, 11, 111].map((id) => row(id).matches(".selected"))).toEqual([true, true, true]);
  const kept = panelStrip().panels[1];
  await openStack(record(11, 1), true);
  expect(openPanels()).toEqual([0, 1, 11]);
  expect(panelStrip().panels[1]).toBe(kept);

  // Links have no panel in this test, so the link is shown in its list.
  await openStack(record(1290, 111), false, { details: true, instant: true });
  expect(openPanels()).toEqual([0, 1, 11, 111]);
  expect(document.activeElement).toBe(row(1290));
  const { top, bottom } = row(1290).getBoundingClientRect();
  expect(top > 0 && bottom < window.innerHeight).toBe(true);
});

it("stops when something else is opened", async () => {
  await openLists(RECORDS());
  const first = openStack(record(111, 11), true);
  await new Promise((resolve) => setTimeout(resolve, 50));
  await openStack(record(2, 0), true);
  await first;
  expect(openPanels()).toEqual([0, 2]);
  await openStack(record(111, 11), true, { isCurrent: () => openPanels().length < 3 });
  expect(openPanels()).toEqual([0, 1, 11]);
  // A click also stops it.
  const last = openStack(record(111, 11), true);
  click(2);
  await last;
  expect(openPanels()).toEqual([0, 2]);
});

it("closes the last panel and focuses the row from which it was opened", async () => {
  await openLists(RECORDS());
  await openStack(record(111, 11), true, { instant: true });
  closeCurrentList(row(1000));
  expect(openPanels()).toEqual([0, 1, 11]);
  expect(document.activeElement).toBe(row(111));
  closeCurrentList(row(1));
  expect(openPanels()).toEqual([0]);
  closeCurrentList(row(1));
  expect(openPanels()).toEqual([0]);
  // The folder can be opened again.
  click(1);
  expect(openPanels()).toEqual([0, 1]);
});

it("opens the folder in the page's address", async () => {
  await openLists(RECORDS());
  expect(await openFolderHash()).toBe(false);
  location.hash = hashOf(11);
  expect(await openFolderHash({ instant: true })).toBe(true);
  expect(openPanels()).toEqual([0, 1, 11]);
  expect(barButton(11, "folderLinkButton").matches(".toggled")).toBe(true);

  bindFolderHashChange();
  location.hash = hashOf(111);
  location.hash = hashOf(2);
  await vi.waitFor(() => expect(openPanels()).toEqual([0, 2]), 5000);
  // A folder that is already open doesn't change, nor do the folders opened from it.
  click(1);
  click(11);
  location.hash = hashOf(1);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(openPanels()).toEqual([0, 1, 11]);
});

it("copies an item's link, adds the item to the page's address and removes it again", async () => {
  const copied: string[] = [];
  vi.spyOn(navigator.clipboard, "writeText").mockImplementation(async (text) => void copied.push(text));
  await openLists(RECORDS());
  expect(barButton(0, "folderLinkButton").ariaDisabled).toBe("true");
  click(1);
  const steps = history.length;
  barButton(1, "folderLinkButton").click();
  expect(location.hash).toBe(hashOf(1));
  expect(copied[0]).toMatch(new RegExp(`/${account.hash}${hashOf(1)}$`));
  expect(folderLinkDestination(copied[0]!)).toBe("↪ Home / Item 1");
  barButton(1, "folderLinkButton").click();
  // Browsers keep at most fifty history entries, and other tests have added some.
  expect([location.hash, history.length]).toEqual(["", Math.min(steps + 1, 50)]);
});

it("opens the pinned item, for accounts as well as for visitors", async () => {
  const saved = vi.spyOn(globalThis, "fetch").mockImplementation(async () => Response.json({ success: "true" }));
  const url = () => `${location.origin}/bookmarks/index/acc/${"a".repeat(30)}`;
  await openLists(RECORDS(), { url });
  expect(await openPinnedFolder()).toBe(false);
  click(1);
  click(11);
  barButton(11, "pinButton").click();
  expect(barButton(11, "pinButton").ariaPressed).toBe("true");
  expect(account.settings.ui["pinnedFolder"]).toBe(11);
  installSettingSaves();
  expect([await sendSettings(), saved.mock.calls.length]).toEqual([true, 1]);
  expect(Object.fromEntries(saved.mock.calls[0]![1]!.body as FormData)).toMatchObject({
    proc: "pinnedFolder",
    value: "11",
  });
  const { settings } = account;
  await openLists(RECORDS(), { url, settings });
  expect(await openPinnedFolder()).toBe(true);
  expect(openPanels()).toEqual([0, 1, 11]);

  await openLists(RECORDS(), { layout: "public", web_feed_id: 9 });
  click(2);
  barButton(2, "pinButton").click();
  expect(localStorage.getItem("dovenix_public_pinned_folder_9")).toBe("2");
  barButton(2, "pinButton").click();
  expect(localStorage.getItem("dovenix_public_pinned_folder_9")).toBeNull();
  expect(saved).not.toHaveBeenCalled();
});

it("returns from a document to the link that has opened it", async () => {
  const text = item(3, 0, 3, { is_url: TEXT_DOCUMENT, value: "" });
  await openLists([...RECORDS(), text, item(22, 2, 2, { value: folderAppLink(3) })]);
  for (const kind of [LINK, TEXT_DOCUMENT] as const) registerPanelKind(kind, { mount: async () => ({}) });
  click(3);
  await vi.waitFor(() => expect(openPanels()).toEqual([0, 3]));
  await restoreDocumentOrigin({ id: 3, previous: "", origin: 22 }, text, () => true);
  expect(openPanels()).toEqual([0, 2, 22]);
  expect(document.activeElement).toBe(row(22));
});

it("stays at the last list on a phone when the user presses next to it", async () => {
  await page.viewport(390, 800);
  await openLists(RECORDS());
  click(1);
  for (const snaps of [true, false]) {
    await setColumnSnapEnabled(snaps);
    const strip = panelStrip();
    await strip.scrollToEnd();
    const { left } = strip.state!;
    returnFocus(row(2));
    await strip.whenSettled();
    expect([strip.state!.left, document.activeElement === row(2)]).toEqual([left, !snaps]);
  }
});
