/*
 * Drives the sort menu through the page's own buttons against simulated responses, and checks the
 * requests, the tree, the rows and the dialog. Responses are queued in `answers` before the click
 * that needs them, and `sent` collects the requests. Before each test, folder 1 is opened with
 * items 11 to 14 in this order, and the events are numbered from 11. Timers are faked because
 * saving pauses between requests, so the tests wrap what they wait for in soon().
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { makeStackMap } from "../../../shared/bookmarks/placement.ts";
import { answers, leaveAccount, sent, withoutWaiting } from "../../server/requests/account-fixture.ts";
import { answerNext, idsIn, item, moved, state } from "../../server/sync/sync-fixture.ts";
import { find, openLists } from "../open-lists-fixture.ts";

const FOLDER_ID = 1;
const rows = () => [...document.querySelectorAll(".menuItem")].map((row) => Number(row.getAttribute("stack_id")));
const text = (selector: string) => find(selector)?.textContent;

/** The number of the server's last event */
let seq: number;

/** Responds to the next request for saving as the server would, but leaves out the items in `except`. */
function saveNext({ except = [], others = 0 }: { except?: number[]; others?: number } = {}): void {
  // Runs only when the request arrives, so it reads the places from that very request, and the
  // event numbers rise in the order of the requests.
  answers.push(() => {
    const saved = sent
      .at(-1)!
      .fields["orders"]!.split(",")
      .map((pair) => pair.split(":").map(Number));
    const kept = saved.filter(([, id]) => !except.includes(id!));
    // With `seq` at 10, the places "1:14,2:13" become event 11, which moves item 14 to place 1,
    // and event 12, which moves item 13 to place 2.
    const own = kept.map(([place, id]) => moved(++seq, id!, "order_id", place!));
    const sync_ids = own.map(({ sync_id }) => sync_id);
    // The id of this event is missing from `sync_ids`, which is how sortFolder() recognises a move
    // by somebody else.
    const foreign = others ? [moved(++seq, others, "order_id", 3)] : [];
    return Response.json({
      success: "true",
      saved: kept.map(([, id]) => id).join(),
      sync_ids,
      updateSync: [...own, ...foreign],
    });
  });
}

async function openMenu(): Promise<void> {
  find(".stackBarAction[aria-label='Sort']").click();
  await eventually(() => expect(find("#StackOptionsMenu")).not.toBeNull());
}

async function sort(selector: string): Promise<void> {
  await openMenu();
  find(`#StackOptionsMenu ${selector}`).click();
}

/** The menu is loaded when it first opens, which can take a while on busy machines. */
const eventually = (check: () => void) => vi.waitFor(check, { timeout: 15_000 });
const menuClosed = () => eventually(() => expect(find("#StackOptionsMenu")).toBeNull());
const soon = <Value>(promise: Promise<Value>) => withoutWaiting(promise);

beforeEach(async () => {
  seq = 10;
  await openLists([FOLDER_ID]);
  // Replaced only once the lists are open. The pause of a second in saveOrder() depends on
  // setTimeout.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});

afterEach(() => {
  leaveAccount();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("sorts a folder at once, saves the places and returns the focus to its button", async () => {
  saveNext();
  await soon(sort(".desc[value='title']"));
  await soon(menuClosed());
  expect(sent.map(({ fields }) => fields["orders"])).toEqual(["1:14,2:13,3:12,4:11"]);
  expect([idsIn(FOLDER_ID), rows()]).toEqual([
    [14, 13, 12, 11],
    [14, 13, 12, 11],
  ]);
  // Four confirmed places are four events, which take the number from 10 to 14 once the responses
  // are applied.
  expect(state.sync).toBe(14);
  expect(document.activeElement?.ariaLabel).toBe("Sort");
  expect(find(".sortSaveDialog")).toBeNull();
});

it("saves 2,500 links in three requests, and shows the progress", async () => {
  const links = Array.from({ length: 2500 }, (_none, index) => item(index + 100, FOLDER_ID, index + 1));
  // Leaves the account that beforeEach has opened, so that the lists can open again with the 2,500
  // links.
  leaveAccount();
  await openLists([FOLDER_ID], () => {
    state.stack = makeStackMap(links);
  });
  const seen: (string | undefined)[] = [];
  const sizes: number[] = [];
  for (let time = 0; time < 3; time++) {
    saveNext();
    // Takes the queued response back to wrap it, so that the percentage and the batch size are
    // recorded when the request arrives.
    const answer = answers.pop()!;
    answers.push(() => {
      seen.push(text(".sortSavePercentage"));
      sizes.push(sent.at(-1)!.fields["orders"]!.split(",").length);
      return answer();
    });
  }
  await soon(sort(".desc[value='created']"));
  await soon(menuClosed());
  // Each value precedes the response to its own request: nothing is saved at first, then 1,000 and
  // then 2,000 of 2,500.
  expect(seen).toEqual(["0%", "40%", "80%"]);
  expect(sizes).toEqual([1000, 1000, 500]);
  expect(state.sync).toBe(2510);
});

it("sends items again that the server has left out, and gives up after three unsuccessful requests", async () => {
  // This response still confirms 14 and 13, so the count of unsuccessful requests starts with the
  // next three.
  saveNext({ except: [12, 11] });
  for (let time = 0; time < 3; time++) saveNext({ except: [12, 11] });
  // The places that were confirmed come back with the server's events.
  answerNext({ updateSync: [moved(11, 14, "order_id", 1), moved(12, 13, "order_id", 2)] });
  await soon(sort(".desc[value='title']"));
  await soon(eventually(() => expect(find(".sortSaveDialog.failed")).not.toBeNull()));
  await soon(eventually(() => expect(state.sync).toBe(12)));
  expect(sent.map(({ fields }) => fields["orders"] ?? fields["proc"])).toEqual([
    "1:14,2:13,3:12,4:11",
    ...Array(3).fill("3:12,4:11"),
    "sync",
  ]);
  // From the restored order 11, 12, 13, 14, item 14 goes to place 1 and 13 to place 2, so 11 and
  // 12 follow in their old order.
  expect(idsIn(FOLDER_ID)).toEqual([14, 13, 11, 12]);
  find(".sortSaveDialog button").click();
  expect([find(".sortSaveDialog"), find("#StackOptionsMenu")]).toEqual([null, null]);
});

it("takes the order from the server if others have moved items meanwhile", async () => {
  // Confirms only item 14, and adds the move by somebody else as event 12. The second response
  // confirms the rest, so nothing fails, and yet the order has to come from the server.
  saveNext({ except: [13, 12, 11], others: 14 });
  saveNext();
  // Item 14 moves to the front, then another user moves it to place 3, then the others move to their places.
  const log = [14, 14, 13, 12, 11].map((id, index) => moved(index + 11, id, "order_id", [1, 3, 2, 3, 4][index]!));
  answerNext({ updateSync: log });
  await soon(sort(".desc[value='title']"));
  await soon(menuClosed());
  // The log turns 11, 12, 13, 14 into 14, 11, 12, 13, then 11, 12, 14, 13, then 11, 13, 12, 14.
  // Item 12 is already at place 3, and moving 11 to the end gives the result. The menu closes
  // without waiting for these events, so this needs a wait of its own.
  await soon(eventually(() => expect(idsIn(FOLDER_ID)).toEqual([13, 12, 14, 11])));
});

it("closes on Escape and on a click elsewhere, and never opens twice", async () => {
  await soon(openMenu());
  expect(document.activeElement?.ariaLabel).toBe("Sort title down");
  document.activeElement!.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
  expect(find("#StackOptionsMenu")).toBeNull();

  await soon(openMenu());
  find(".stackBarAction[aria-label='Sort']").click();
  await soon(menuClosed());
  await soon(openMenu());
  document.body.click();
  expect(find("#StackOptionsMenu")).toBeNull();
  expect(sent).toEqual([]);
});

it("fails immediately without a network", async () => {
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  await soon(sort(".desc[value='title']"));
  await soon(eventually(() => expect(find(".sortSaveDialog.failed")).not.toBeNull()));
  // requireNetwork() throws before sortFolder() changes a place, so the tree keeps its order and
  // no request is sent.
  expect([idsIn(FOLDER_ID), sent]).toEqual([[11, 12, 13, 14], []]);
  document.body.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
  expect([find(".sortSaveDialog"), find("#StackOptionsMenu")]).toEqual([null, null]);
});

it("closes when its account is left", async () => {
  // This response never arrives, which keeps the menu in the state of saving.
  answers.push(() => new Promise(() => {}));
  await soon(sort(".desc[value='title']"));
  await soon(eventually(() => expect(sent).toHaveLength(1)));
  // Has no effect yet, because the dialog can be dismissed only after fail().
  document.body.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
  expect(find(".sortSaveDialog")).not.toBeNull();
  leaveAccount();
  expect([find(".sortSaveDialog"), find("#StackOptionsMenu")]).toEqual([null, null]);
});

it("doesn't sort an empty folder or one that the user can't change", async () => {
  await soon(openMenu());
  state.layout = "public";
  find("#StackOptionsMenu button").click();
  state.layout = "user";
  await soon(openMenu());
  state.stack = makeStackMap([]);
  // The folder has no items now. The menu closes before the first await of its click handler, so
  // the result can be checked right after the click.
  find("#StackOptionsMenu button").click();
  expect(find("#StackOptionsMenu")).toBeNull();
  expect(sent).toEqual([]);
});
