/*
 * Checks the rules for offering the starting choices with plain data, and then the mounted panel
 * in a browser page. The rules get trees built from short lists of items and a fixed time. The
 * page tests open an empty account over static markup, go through the same loader as the program,
 * and prepare the server's answers before clicking. Import hooks have to be set before the account
 * is opened, because the panel decides on its buttons when it is built.
 */
import { expect, it, onTestFinished, vi } from "vitest";
import "../../core/styles/base.css";
import { FOLDER, LINK, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { makeStackMap } from "../../../shared/bookmarks/placement.ts";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { answers, leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { answerNext, event, startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { offerStartingChoices } from "./offer-starting-choices.ts";
import { type ImportProgress, promptHooks } from "./prompt-hooks.ts";
import { countStartingItems, type StartingAccount, wantsStartingChoices } from "./starting-rules.ts";

const HOUR = 60 * 60;
/**
 * In seconds, like an account's creation time. The rule's own clock runs in milliseconds, hence
 * the factor of 1000 where it is called.
 */
const NOW = 2_000_000_000;

/** Items by their folder. Each "folder" contains the items with its number as parent. */
function tree(...items: [parent: number, kind: 0 | 1][]) {
  // An item's number is its position counted from 1, so `[1, LINK]` lies in the first item of the
  // list, and parent 0 is the top level.
  const records = items.map(([parent_id, is_url], index) => ({
    stack_id: index + 1,
    parent_id,
    order_id: index + 1,
    is_url,
  }));
  return makeStackMap(records as StackRecord[]);
}

it("counts items in folders, and stops at the limit", () => {
  expect(countStartingItems(tree())).toBe(0);
  expect(countStartingItems(tree([0, FOLDER], [1, LINK]))).toBe(2);
  // Five items, but the count goes 1 for the outer folder, 2 for the inner one and 3 for its first
  // link, and stops there.
  expect(countStartingItems(tree([0, FOLDER], [1, FOLDER], [2, LINK], [2, LINK], [0, LINK]))).toBe(3);
});

/**
 * Two items stay below the limit of three, while the three in `many` reach it. With `many`, only
 * the account's age can still make the choices appear.
 */
const few = tree([0, LINK], [0, LINK]);
const many = tree([0, LINK], [0, LINK], [0, LINK]);
it.each<[boolean, string, Partial<StartingAccount> & { dismissed?: unknown }]>([
  [true, "a new account with many items", { stack: many, created: NOW - 23 * HOUR }],
  [false, "an older account with many items", { stack: many, created: NOW - 25 * HOUR }],
  [true, "an old account with few items", { stack: few, created: NOW - 1000 * HOUR }],
  [false, "an account of unknown age with many items", { stack: many }],
  [false, "users who have already chosen", { stack: few, created: NOW, dismissed: "1" }],
  [false, "visitors", { stack: few, created: NOW, layout: "public" }],
])("decides whether to offer starting choices: %s for %s", (expected, _name, { dismissed, ...account }) => {
  const settings = { config: { starting_choices_dismiss: dismissed } } as unknown as StartingAccount["settings"];
  // The row's values are spread last, so they replace the default layout and list.
  expect(wantsStartingChoices({ layout: "user", settings, stack: few, ...account }, NOW * 1000)).toBe(expected);
});

installPagePlugins();

/** Opens an almost empty account like the manager does. Its list is static markup here. */
async function openNewAccount(): Promise<void> {
  startSyncTest();
  const visit = new AbortController();
  // Registered before anything is mounted, so that it also runs if opening fails. The abort comes
  // first because it disconnects the panel's observer, which would otherwise react to the emptied
  // body and look for a strip that is gone.
  onTestFinished(() => {
    visit.abort();
    leaveAccount();
    document.body.replaceChildren();
    promptHooks.importBookmarkFile = undefined;
  });
  // Without a creation time there is no first day, so the empty list alone makes this account
  // eligible.
  Object.assign(state, { hash: "", unloading: false, created: undefined, stack: tree() });
  Object.assign(state.settings, { config: {} });
  document.body.innerHTML =
    "<div id='menuStack'><section class='menuList' parent_id='0'><div class='listPH'><input class='new' /></div></section></div>";
  const strip = document.querySelector("#menuStack")!;
  // No list code runs on the static markup, so the strip is given its panel by hand.
  Object.assign(strip, { panels: [strip.firstElementChild] });
  offerStartingChoices(visit.signal);
  // The panel's module is loaded on demand, so it appears later. The selector also requires it to
  // follow the field directly.
  await vi.waitFor(() => expect(document.querySelector(".new + .startingChoices")).not.toBe(null));
}
const panel = () => document.querySelector(".startingChoices");
const button = (text: string) =>
  [...document.querySelectorAll<HTMLButtonElement>(".starting-choice-action")].find(
    (each) => each.textContent === text,
  )!;

it("keeps the starting choices if saving one fails, and removes them once another window has chosen", async () => {
  await openNewAccount();
  // Neither hook is set, so the samples and the import have no button.
  expect([...panel()!.querySelectorAll(".starting-choice-action")].map((each) => each.textContent)).toEqual([
    "Start empty",
  ]);
  answerNext({ success: "false" });
  button("Start empty").click();
  // The buttons are disabled before the request is awaited, so this can be checked right after the
  // click.
  expect(button("Start empty").disabled).toBe(true);
  await vi.waitFor(() => expect(document.querySelector("#hard_message")?.textContent).toContain("could not be saved"));
  expect(button("Start empty").disabled).toBe(false);
  // The lists are sometimes rebuilt.
  panel()!.remove();
  // Nothing calls for a refresh here: the panel's observer notices the removal and puts it back.
  await vi.waitFor(() => expect(panel()).not.toBe(null));
  // Stands for the choice made in another window. It arrives as an ordinary settings event, with
  // no click in this one.
  const chosen = event(11, { table: "settings", key: "starting_choices_dismiss", value: 1 });
  await state.proc.sync.generalUpdate!({ success: "true", updateSync: [chosen] });
  expect(panel()).toBe(null);
});

it("imports the sample bookmarks, and shows the progress", async () => {
  const shown: (string | undefined)[] = [];
  let names = "";
  promptHooks.importBookmarkFile = async (file, onProgress) => {
    // The last eight characters are enough to show that the marker at the end became its
    // translated name.
    names = `${file.name} ${(await file.text()).slice(-8)}`;
    const steps: ImportProgress[] = [
      { total_items: 0, completed_items: 0 },
      { total_items: 3, completed_items: 2 },
      { total_items: 3, completed_items: 3 },
    ];
    for (const step of steps) {
      onProgress(step);
      shown.push(document.querySelector(".sample-import-progress-text")?.textContent);
    }
  };
  await openNewAccount();
  // Answers are used in the order of the requests: first the saved choice, then the sample file.
  answers.push(() => Response.json({ success: "true" }));
  answers.push(() =>
    Response.json({ success: "true", file: "<!DOCTYPE NETSCAPE-Bookmark-file-1>[[Museums =smpmus]]" }),
  );
  button("Look around with sample bookmarks").click();
  // An empty total gives 0%, and two of three items are rounded down to 66%.
  await vi.waitFor(() => expect(shown).toEqual(["0%", "66%", "100%"]));
  expect([names, sent.map(({ fields }) => fields["proc"])]).toEqual([
    "sample-bookmarks.html >Museums",
    ["starting_choices_dismiss", "starting_choices_sample"],
  ]);
  await vi.waitFor(() => expect(document.querySelector(".sample-import")).toBe(null));
  expect(panel()).toBe(null);
});
