import { beforeEach, expect, it, vi } from "vitest";
import { EMOJI_TAGS, locateStackItem } from "../../../../shared/bookmarks/index.ts";
import { startDetails } from "../../../details/feature.ts";
import { detailsParts, viewsOf } from "../../../details/view/index.ts";
import { click, folder, item, openLists, row } from "../../../lists/lists-fixture.ts";
import { answers, sent, startAccountTest } from "../../../server/requests/account-fixture.ts";
import { account } from "../../../server/state/index.ts";
import { canTagMediaItem, hasMediaTag, toggleMediaTag, toggleTagText } from "./media-tag.ts";

const { heart } = EMOJI_TAGS;
const plainHeart = "\u2764";
let visit: AbortController;

const record = () => locateStackItem(account.stack, 11)!.item;
const field = () => viewsOf(11)[0]!.linkDetailsFields.input("tags");
const saved = () => sent.map(({ fields }) => decodeURIComponent(decodeURIComponent(fields["value"]!)));
const refusal = () => Response.json({ success: "false", code: "no_right", error: "No." });

async function openDetails(): Promise<void> {
  click(11);
  await vi.waitFor(() => expect(viewsOf(11)).toHaveLength(1));
}

function type(text: string): void {
  field().value = text;
  field().dispatchEvent(new InputEvent("input", { bubbles: true }));
}

beforeEach(async () => {
  visit?.abort();
  visit = new AbortController();
  startAccountTest();
  await openLists([folder(1, 0, 1), item(11, 1, 1, { tags: "jazz" })], { proc: { sync: {}, search: {} } as never });
  startDetails(visit.signal);
  detailsParts.length = 0;
  click(1);
  await vi.waitFor(() => expect(row(11)).toBeTruthy());
});

it.each([
  ["", heart],
  ["jazz", `jazz ${heart}`],
  [`jazz, ${heart}`, "jazz"],
  [`${plainHeart}; jazz | ${heart}`, "jazz"],
  [`a ${heart} | b`, "a b"],
])("sets the heart in %j, resulting in %j", (before, after) => {
  expect(toggleTagText(before, heart)).toBe(after);
});

it("tags a bookmark whose details are closed, and removes the tag", async () => {
  const onChange = vi.fn();
  const tagging = toggleMediaTag(record(), "heart", onChange);
  expect([record().tags, hasMediaTag(record(), "heart"), onChange.mock.calls.length]).toEqual([
    `jazz ${heart}`,
    true,
    1,
  ]);
  await tagging;
  await toggleMediaTag(record(), "heart", onChange);
  expect([record().tags, saved()]).toEqual(["jazz", [`jazz ${heart}`, "jazz"]]);
});

it("saves the second of two quick clicks last", async () => {
  await Promise.all([1, 2, 3].map(() => toggleMediaTag(record(), "heart", () => {})));
  expect([record().tags, saved().at(-1)]).toEqual([`jazz ${heart}`, `jazz ${heart}`]);
});

it("keeps unsaved text in the details, even if the server refuses the tag", async () => {
  await openDetails();
  type("jazz, bal");
  answers.push(refusal);
  const onChange = vi.fn();
  const tagging = toggleMediaTag(record(), "heart", onChange);
  expect([field().value, record().tags]).toEqual([`jazz, bal ${heart}`, `jazz, bal ${heart}`]);
  type(`jazz, ballad ${heart}`);
  await tagging;
  expect([field().value, hasMediaTag(record(), "heart"), onChange.mock.calls.length]).toEqual([
    "jazz, ballad",
    false,
    2,
  ]);
  await field()._stackUpdateFlush!();
  expect([saved().at(-1), field()._stackUpdateIsUnsaved!()]).toEqual(["jazz, ballad", false]);
});

it("changes no tags without permission to write", () => {
  expect(canTagMediaItem(record())).toBe(true);
  expect(canTagMediaItem({ ...record(), ete_index: 1 })).toBe(false);
  account.layout = "public";
  expect(canTagMediaItem(record())).toBe(false);
  account.layout = "user";
});
