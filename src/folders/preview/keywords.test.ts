/*
 * Runs the keyword search without real timers. Scheduled steps are collected in an array and
 * called by hand, and the clock is replaced, so the number of steps and the point where the search
 * stops are exact.
 */
import { expect, it } from "vitest";
import { FOLDER, type StackMap } from "../../../shared/bookmarks/index.ts";
import { extractFolderKeywords, type KeywordSettings } from "./keywords.ts";
import { treeOf } from "./preview-fixture.ts";

/** Runs the search step by step. Returns the words and the number of steps. */
function search(tree: StackMap, settings: KeywordSettings = {}) {
  const turns: (() => void)[] = [];
  const told: string[][] = [];
  const schedule = (work: () => void) => turns.push(work);
  extractFolderKeywords(tree, "1", (words) => told.push(words), { schedule, now: () => 0, ...settings });
  // The loop also reaches steps that are added while it runs, so it continues until the search
  // schedules no more.
  for (const turn of turns) turn();
  expect(told).toHaveLength(1);
  return { words: told[0]!, turns: turns.length };
}
const wordsOf = (...items: Parameters<typeof treeOf>) => search(treeOf(...items)).words;

it("prefers tags to titles, titles to texts, and terms that many links share", () => {
  // The weights are 12, 8 and 4; "rent" from the web page scores 1 and drops out as fourth.
  expect(wordsOf([2, 1, "Balcony", { description: "garden", tags: "altbau", wordcloud: "rent" }])).toEqual([
    "altbau",
    "balcony",
    "garden",
  ]);
  // "tram" scores 16 × 1.2 = 19.2 for two links, ahead of 12 for the tag. "apple" and "zebra" tie
  // at 8, so the alphabet decides.
  expect(wordsOf([2, 1, "Zebra", { tags: "solo" }], [3, 1, "Tram"], [4, 1, "Tram"], [5, 1, "Apple"])).toEqual([
    "tram",
    "solo",
    "apple",
  ]);
  expect(wordsOf([2, 1, "", { title: "Bread" }], [3, 1, "Folder", { is_url: FOLDER }], [4, 3, "Tide"])).toEqual([
    "bread",
    "tide",
  ]);
});

it("excludes common words, numbers and very long words", () => {
  const long = "x".repeat(51);
  // "more" counts as a tag but not as a title word.
  expect(wordsOf([2, 1, `Get more ${long} 2026 moss`, { tags: `more 1998 ${long}` }])).toEqual(["more", "moss"]);
  expect(wordsOf()).toEqual([]);
});

it("works in short steps, and stops in a large folder with the terms found so far", () => {
  const many = treeOf(
    ...Array.from({ length: 3000 }, (_, index): [number, number, string] => [
      index + 2,
      1,
      index < 1999 ? "Moss" : "Late",
    ]),
  );
  // The folder itself takes one of the 2000 rows, leaving 1999 links, so "Late" is never read. At
  // 25 rows a step, that makes 80.
  expect(search(many)).toEqual({ words: ["moss"], turns: 80 });
  let time = 0;
  // Each check of the time takes a millisecond: five steps at a time, until 40 ms have been used.
  expect(search(many, { now: () => time++ })).toEqual({ words: ["moss"], turns: 10 });
});

it("reports nothing after it was canceled", () => {
  const turns: (() => void)[] = [];
  const canceled: number[] = [];
  const end = extractFolderKeywords(treeOf([2, 1, "Moss"]), 1, () => expect.unreachable(), {
    schedule: (work) => turns.push(work),
    cancel: (scheduled) => canceled.push(scheduled),
  });
  end();
  // Runs the step despite the cancellation, as the search must also end by its own flag.
  turns[0]!();
  expect(canceled).toEqual([1]);
});
