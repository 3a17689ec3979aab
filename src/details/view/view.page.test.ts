import { beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { locateStackItem, removeItem } from "../../../shared/bookmarks/index.ts";
import type { EditableField } from "../../../shared/protocol/index.ts";
import { click, folder, item, openLists, openPanels, row } from "../../lists/lists-fixture.ts";
import { focusContent } from "../../lists/panels/panel-kinds.ts";
import { panelStrip } from "../../lists/panels/panels.ts";
import { placeItemAndRow } from "../../manager/place-item-and-row.ts";
import { answers, openAccount, sent, startAccountTest } from "../../server/requests/account-fixture.ts";
import { account, announceAccountChange } from "../../server/state/index.ts";
import { startDetails } from "../feature.ts";
import { type DetailsPart, detailsParts, openLinksInNewTab, viewsOf } from "./index.ts";
import { setOpenDetailsTags } from "./open-views.ts";

const RECORDS = () => [
  folder(1, 0, 1),
  item(11, 1, 1, { nickname: "Tea", description: "Green", notes: "Old" }),
  item(12, 1, 2),
  folder(2, 0, 2),
];

let visit: AbortController;

const field = (name: EditableField) => viewsOf()[0]!.linkDetailsEditor.textFields.find((each) => each.name === name)!;
const record = (id: number) => locateStackItem(account.stack, id)!.item;
const saved = () =>
  sent.map(({ fields }) => [fields["stack_id"], decodeURIComponent(decodeURIComponent(fields["value"]!))]);

function type(name: EditableField, text: string): void {
  field(name).value = text;
  field(name).dispatchEvent(new InputEvent("input", { bubbles: true }));
}

/** Another window has changed a field, and the tree is up to date. */
async function changeElsewhere(id: number, key: EditableField, value: string): Promise<void> {
  record(id)[key] = value as never;
  const event = { event_action: "edit", table: "stack", data_type: "link", stack_id: id, key, value } as never;
  await announceAccountChange("items", { events: [event], isNews: true, structureChanged: false }, false);
}

async function open(id: number): Promise<void> {
  click(id);
  await vi.waitFor(() => expect(viewsOf(id)).toHaveLength(1));
}

beforeEach(async () => {
  visit?.abort();
  visit = new AbortController();
  startAccountTest();
  await openLists(RECORDS(), { proc: { sync: {}, search: {} } as never });
  account.alterStackOrder = placeItemAndRow;
  startDetails(visit.signal);
  // Only the view itself is tested here.
  detailsParts.length = 0;
  click(1);
  await vi.waitFor(() => expect(row(11)).toBeTruthy());
  await open(11);
});

it("saves the latest text when another link is opened, and shows that one", async () => {
  type("nickname", "Black tea");
  type("notes", "");
  await open(12);
  await vi.waitFor(() =>
    expect(saved()).toEqual([
      ["11", "Black tea"],
      ["11", ""],
    ]),
  );
  expect([openPanels(), field("nickname").value, viewsOf().length]).toEqual([[0, 1, 12], "Item 12", 1]);
});

it("focuses its title when it is opened from the row with the keyboard", () => {
  focusContent(panelStrip().panels.at(-1)!);
  expect(document.activeElement).toMatchObject({ value: "Tea" });
});

it("adopts changes of other windows, but never overwrites unsaved text", async () => {
  await changeElsewhere(11, "description", "");
  expect(field("description").value).toBe("");
  field("notes").focus();
  field("notes").setSelectionRange(2, 2);
  record(11).notes = "New and Old, too";
  viewsOf()[0]!.followTree();
  expect(field("notes").selectionStart).toBe("New and Ol".length);

  type("tags", "Mine");
  await changeElsewhere(11, "tags", "Theirs");
  expect(field("tags").value).toBe("Mine");
  // The save comes after their change in the log, and the sync engine writes it to the record.
  answers.push(() => {
    record(11).tags = "Mine";
    return Response.json({ success: "true" });
  });
  await viewsOf()[0]!.flushDetails();
  expect([field("tags").value, saved()]).toEqual(["Mine", [["11", "Mine"]]]);

  type("value", "half an addr");
  await changeElsewhere(11, "value", "https://theirs.example");
  expect(field("value").value).toBe("half an addr");
  await viewsOf()[0]!.flushDetails();
  await changeElsewhere(11, "nickname", "Theirs");
  viewsOf()[0]!.close();
  expect(saved()).toHaveLength(1);
});

it("continues with a link that was moved, and closes when it is deleted from any folder", async () => {
  const { parent_id, stack_id, order_id } = record(11);
  type("notes", "Still here");
  record(11).parent_id = 2;
  await account.alterStackOrder({ parent_id, stack_id, order_id }, record(11), 1);
  const event = { event_action: "move", table: "stack", data_type: "link", stack_id: 11, key: "parent_id", value: 2 };
  await announceAccountChange("items", { events: [event as never], isNews: true, structureChanged: true }, false);
  const { folderNavigator } = viewsOf()[0]!.linkDetailsEditor;
  expect([openPanels(), folderNavigator!.selectedFolderId]).toEqual([[0, 1, 11], 2]);
  await viewsOf()[0]!.flushDetails();
  expect(saved()).toEqual([["11", "Still here"]]);

  await account.alterStackOrder({ parent_id: 2, stack_id: 11 }, null);
  expect([openPanels(), viewsOf()]).toEqual([[0, 1], []]);
});

it("doesn't offer to reopen a link that others have deleted in the meantime", async () => {
  const notice = () => document.querySelector("#hard_message")?.textContent ?? "";
  const refuse = () => Response.json({ success: "false", code: "unknown_item", error: "This item no longer exists." });
  vi.spyOn(console, "error").mockImplementation(() => {});
  for (const isGone of [true, false]) {
    const recover = vi.fn(async () => {
      if (isGone) removeItem(account.stack, record(12));
    });
    Object.assign(account.proc.sync, { recover });
    await open(isGone ? 12 : 11);
    type("nickname", "Too late");
    answers.push(refuse);
    viewsOf()[0]!.close();
    await vi.waitFor(() => expect(recover).toHaveBeenCalled());
    await new Promise((resolve) => setTimeout(resolve));
    expect(notice().includes("Open the link again")).toBe(!isGone);
  }
});

it("adopts tags of the player immediately without saving them again", async () => {
  type("tags", "a");
  setOpenDetailsTags(record(11), "a b");
  await viewsOf()[0]!.flushDetails();
  expect([field("tags").value, saved()]).toEqual(["a b", []]);
});

it("starts and ends its parts with each link, even if one of them throws", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const log: string[] = [];
  const note = (name: string): DetailsPart => ({
    begin: (view) => view.showReading(true),
    build: (view, { stack_id }) => {
      log.push(`${name} ${stack_id}`);
      view.signal.addEventListener("abort", () => log.push(`${name} ends`));
    },
    reminderAction: () => () => log.push("remind"),
  });
  const faulty: DetailsPart = {
    build() {
      throw new Error("broken");
    },
  };
  detailsParts.push(faulty, note("one"));
  await open(12);
  viewsOf()[0]!.$reminderButton!.click();
  expect(document.querySelectorAll(".detailsLoading")).toHaveLength(1);
  await open(11);
  expect(log).toEqual(["one 12", "remind", "one ends", "one 11"]);
});

it("has no editable fields without write access, and closes with its account", async () => {
  viewsOf()[0]!.close();
  account.settings = { ...account.settings, kiosk: { enabled: "true" } } as never;
  click(12);
  await vi.waitFor(() => expect(viewsOf(12)).toHaveLength(1));
  const { $stackBar, linkDetailsEditor } = viewsOf()[0]!;
  expect(linkDetailsEditor.textFields.every((each) => each.readOnly)).toBe(true);
  expect([linkDetailsEditor.folderNavigator, $stackBar!.querySelector(".stackTrash")]).toEqual([undefined, null]);
  openAccount("b".repeat(30));
  expect(viewsOf()).toEqual([]);
});

it.each([
  ["user", undefined, true],
  ["user", "0", false],
  ["public", undefined, false],
] as const)("opens links of a %s page in a new tab if the setting is %s: %s", (layout, choice, expected) => {
  Object.assign(account, { layout, settings: { config: { openLinksInNewTab: choice } } });
  expect(openLinksInNewTab()).toBe(expected);
});

it("highlights the actions for a link when the header of its details is hovered", async () => {
  const looks = () =>
    getComputedStyle(document.querySelector(".bookmark > .stackBarActions > .stackBarAction")!).opacity;
  await userEvent.hover(document.querySelector(".linkDetailsActions")!);
  await expect.poll(looks).toBe("0");
  await userEvent.hover(document.querySelector(".linkDetailsTitleBlock")!);
  await expect.poll(looks).toBe("1");
});
