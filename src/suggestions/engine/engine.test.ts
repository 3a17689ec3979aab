/*
 * Tests the suggestion engine, from evidence keys and weights up to suggested folders, topics,
 * tags and request data. The tests build small folder trees with `treeOf` and share four topics,
 * whose terms refer to each other, so a change to one topic can alter the results of several
 * tests. Many expected scores are products of a weight from evidence.ts and a factor for the kind
 * of match, so they change with either. Nothing changes the shared topics, and the tests can run
 * in any order.
 */
import { expect, it } from "vitest";
import type { StackMap, StackRecord } from "../../../shared/bookmarks/index.ts";
import { buildCategoryIndex, knownName } from "./categories.ts";
import {
  buildBookmarkProfile,
  buildDraftProfile,
  hostKeysOfUrl,
  mergeEvidenceProfile,
  phrasesFromValue,
} from "./evidence.ts";
import { buildFolderProfiles } from "./folder-profiles.ts";
import { curateFolderCategories, recommendNewFolders } from "./new-folders.ts";
import { buildFolderRecommendationRequest } from "./question.ts";
import { recommendFolderNavigatorWithTools } from "./recommendations.ts";
import { recommendFolders } from "./score-folders.ts";
import { recommendTags } from "./tag-suggestions.ts";
import type { FolderCategory, FolderContext } from "./types.ts";
import { recommendWildcardFolders } from "./wildcard-folders.ts";

type Item = [id: number, parent: number, nickname: string, more?: Partial<StackRecord>];

/**
 * Builds the nested form in which the engine reads bookmarks: parent id, then item id, then an
 * entry with the record under 0.
 */
function treeOf(...items: Item[]): StackMap {
  const tree: Record<number, Record<number, { 0: StackRecord }>> = {};
  for (const [stack_id, parent_id, nickname, more] of items) {
    tree[parent_id] ??= {};
    // `more` comes last so that `link()` can replace `is_url: 0`. Without it, an item is a folder.
    tree[parent_id][stack_id] = { 0: { stack_id, parent_id, nickname, is_url: 0, ...more } as StackRecord };
  }
  return tree;
}
const link = (value = "", more: Partial<StackRecord> = {}): Partial<StackRecord> => ({ is_url: 1, value, ...more });

/**
 * Fills the lists with empty ones, so a topic matches just by what a test gives it.
 */
function category(id: string, label: string, more: Partial<FolderCategory> = {}): FolderCategory {
  return { id, label, aliases: [], signals: [], domains: [], terms: [], ...more };
}
/**
 * "baking" and "wine" name the two topics below, which makes them related to this one. The alias
 * and the translation are other names under which its folder may already exist.
 */
const cooking = category("cooking", "Recipes", {
  aliases: ["Cookbook"],
  signals: ["sourdough"],
  domains: ["chefkoch.de"],
  terms: ["baking", "wine"],
  translations: ["Rezepte"],
});
const baking = category("baking", "Baking", { signals: ["croissant"], terms: ["recipes"], translations: ["Backen"] });
const wine = category("wine", "Wine", { signals: ["riesling"], terms: ["recipes", "vineyards"] });
/**
 * A term of two words, which can match as a phrase.
 */
const backend = category("backend", "Backend Development", { signals: ["django"], terms: ["caching layer"] });
const categories = [cooking, baking, wine, backend];
const catalog = { categories, categoryIndex: buildCategoryIndex(categories), wildcardCategories: [] };
const labels = (found: readonly { label: string }[]) => found.map(({ label }) => label);

it("finds phrases within a text, and hosts with their parent domains", () => {
  expect(phrasesFromValue(["red apple", "green pear tree"])).toEqual([
    "phrase:red apple",
    "phrase:green pear",
    "phrase:pear tree",
    "phrase:green pear tree",
  ]);
  expect(phrasesFromValue("word")).toEqual([]);
  expect(hostKeysOfUrl("https://www.A.b.example.com/x")).toEqual([
    "host:a.b.example.com",
    "host:b.example.com",
    "host:example.com",
  ]);
  // "co.uk" is no site, so the last key keeps three labels: four labels give 4 - 3 + 1 = 2 keys.
  expect(hostKeysOfUrl("shop.example.co.uk")).toEqual(["host:shop.example.co.uk", "host:example.co.uk"]);
  expect(hostKeysOfUrl("localhost:80")).toEqual(["host:localhost"]);
  expect(hostKeysOfUrl("http://")).toEqual([]);
});

it("counts any word that occurs in a page, and can subtract it again", () => {
  // These words are also names of built-in object properties, which a plain object would find
  // without having stored them. The nickname counts 8 and the word cloud 1, hence 9.
  const profile = buildBookmarkProfile({ nickname: "Constructor", wordcloud: "constructor __proto__ toString" });
  expect([...profile]).toEqual([
    ["constructor", 9],
    ["proto", 1],
    ["tostring", 1],
  ]);
  const sum = mergeEvidenceProfile(new Map([["constructor", 1]]), profile);
  // 1 + 9 - 9 leaves 1. The other words drop to 0 and have to disappear, because `toEqual` would
  // notice entries of 0.
  expect(mergeEvidenceProfile(sum, profile, -1)).toEqual(new Map([["constructor", 1]]));
});

it("counts a link in all folders above it, and ends if folders form a cycle", () => {
  const profiles = buildFolderProfiles(
    treeOf([1, 0, "Food"], [2, 1, "Cakes"], [3, 2, "Sacher", link()], [4, 5, "Loop"], [5, 4, "Hole"]),
  );
  // The link's title counts its full 8 here as well as in folder 2, whereas the name of the folder
  // below counts 4 instead of 8.
  expect(profiles.get(1)).toEqual(new Map(Object.entries({ food: 8, cake: 4, sacher: 8 })));
  expect(profiles.get(2)).toEqual(new Map(Object.entries({ cake: 8, food: 4, sacher: 8 })));
  expect(profiles.get(4)).toEqual(new Map(Object.entries({ loop: 8, hole: 8 })));
});

it("scores folders by their meaning with a small part for their contents, or by their contents alone", () => {
  const locations = ["Riesling", "Cellar", "Wine", "Low"].map((name, index) => {
    const text = { name, path: name, label: name, displayPath: name };
    return { id: index + 1, parentId: 0, ancestorNames: [], ...text };
  });
  const draft = { title: "Riesling" };
  // Scores by folder id, in the order of the names above: Riesling 72, Cellar 192, Wine 32, Low
  // 29.
  const scores = new Map([72, 192, 32, 29].map((score, index) => [index + 1, score]));
  const context: FolderContext = { locations, historyScores: () => scores };
  const found = recommendFolders(draft, {}, { context, categories, limit: 9 });
  // The title's weight of 8 times 6 for a signal gives 48. Contents add 24 to that, for 72 as well
  // as for 32. Cellar has no matching meaning and keeps its 192, while Low's 29 is too little to
  // be suggested alone.
  expect(found.map(({ name, score, semanticRank }) => [name, score, semanticRank])).toEqual([
    ["Cellar", 192, 0],
    ["Riesling", 8 * 6 + 24, 8 * 6],
    ["Wine", 8 * 6 + 24, 8 * 6],
  ]);
  // Cellar would come first, but it is the current folder. It must be left out before the limit
  // applies, or nothing would remain.
  expect(recommendFolders(draft, {}, { context, categories, currentFolderId: 2, limit: 1 })[0]?.name).toBe("Riesling");
  // `historyScores` ignores its arguments and still returns high scores here, so an empty draft
  // must yield nothing in spite of them.
  expect(recommendFolders({}, {}, { context, categories })).toEqual([]);
});

it("suggests a subfolder before its parent", () => {
  const cakes = ["Carrot cake", "Cheese cake", "Apple cake"].map((name, index): Item => [10 + index, 2, name, link()]);
  const tree = treeOf([1, 0, "Recipes"], [2, 1, "Cakes"], [3, 1, "Soups"], ...cakes, [20, 3, "Leek soup", link()]);
  const ask = (title: string, limit = 3) =>
    recommendFolderNavigatorWithTools({ draft: { title }, stacksByParent: tree, limit }, catalog);
  // "cake" occurs in the links of Cakes, which also count for Recipes above it. Soups shares no
  // word with the title.
  expect(ask("Lemon cake").existingFolders.map(({ name }) => name)).toEqual(["Cakes", "Recipes"]);
  // If several subfolders match, their common parent is suggested.
  expect(ask("Carrot, apple and leek").existingFolders[0]?.name).toBe("Cakes");
  // A higher limit doesn't fill the list with folders that don't match.
  expect(ask("Lemon cake", 4).existingFolders).toHaveLength(2);
  expect(ask("Lemon cake", 1).existingFolders).toHaveLength(1);
});

it("finds topics by their strongest words, but none whose folder exists in any language", () => {
  const draft = { tags: "django", title: "Django caching layer" };
  const [found] = recommendNewFolders(draft, {}, categories);
  // "django" weighs 12 as a tag and 8 in the title, together 20. Times 6 for a signal, that is
  // 120, and the phrase "caching layer" adds 8 * 3 = 24.
  expect(found).toMatchObject({
    id: "backend",
    score: 144,
    directEvidenceScore: 120,
    strongestDraftWord: 20,
    primaryMatch: false,
    distinctiveMatch: true,
    primarySpecificity: 0,
  });
  const bread = { title: "Sourdough" };
  expect(labels(recommendNewFolders(bread, {}, categories))).toEqual(["Recipes"]);
  // The label in the singular, an alias, and a translation in capitals: each means that the folder
  // exists.
  for (const name of ["recipe", "Cookbook", "REZEPTE"]) {
    expect(recommendNewFolders(bread, treeOf([1, 0, name]), categories), name).toEqual([]);
  }
  // A single word in the page's text isn't enough.
  expect(recommendNewFolders({ pageWords: ["sourdough"] }, {}, categories)).toEqual([]);
  // A matching folder exists, so no new one is needed.
  expect(recommendNewFolders(bread, treeOf([1, 0, "Sourdough"]), categories)).toEqual([]);
  expect(curateFolderCategories(bread, categories)).toEqual([cooking]);
  // "sourdough" is the last of 15 words, so a long title must not push out its decisive word.
  const title = "A complete guide: how everybody can finally make great bread with flour, salt and sourdough";
  expect(curateFolderCategories({ title }, categories)).toEqual([cooking]);
  // A word in the page's text says less than any word of the title.
  const other = { title: title.replace("sourdough", "patience"), pageWords: ["sourdough"] };
  // In the page's text the word weighs 1, against 8 for each word of the title.
  expect(curateFolderCategories(other, categories)).toEqual([]);
});

it("falls back to the most frequent words of the page", () => {
  const pageWords = ["vineyards", "riesling", "wine", "other"];
  const [found] = recommendNewFolders({ pageWords }, {}, categories);
  // Each word weighs 1, so the factors show directly: 3 for the term "vineyards", 6 for the signal
  // "riesling" and 8 for the label. The term isn't direct evidence, which leaves 14.
  expect(found).toMatchObject({ id: "wine", score: 3 + 6 + 8, directEvidenceScore: 14 });
  // Without "vineyards", the two remaining words are too few, although both are direct evidence.
  expect(recommendNewFolders({ pageWords: pageWords.slice(1, 3) }, {}, categories)).toEqual([]);
});

it("suggests topics related to the selected folder, whatever its language", () => {
  const ask = (parentFolderName: string, ancestorFolderNames: string[] = []) =>
    labels(recommendFolderNavigatorWithTools({ draft: { parentFolderName, ancestorFolderNames } }, catalog).newFolders);
  expect(ask("Rezepte")).toEqual(["Baking", "Wine"]);
  // Baking is related too, but a folder above already has its name in another language.
  expect(ask("Recipes", ["Backen"])).toEqual(["Wine"]);
  // "Backend" is just a part of the label, so the topic itself can still be suggested.
  expect(ask("Backend")).toEqual(["Backend Development"]);
  expect(ask("")).toEqual([]);
  // Words without a specific meaning match no topic.
  expect(knownName("Book", categories).fitting).toEqual([]);
});

// Each row holds a pattern, the tags and the expected captures; without captures, nothing may
// match. Brackets list alternative words, and `(*)` may take several words, but a pattern needs
// exactly one. "New" and "Beginners" fit their patterns, yet are refused as names.
it.each([
  ["(*) Design", "UX Design", "UX"],
  ["(*) Design", "web design", "Web"],
  ["(*) Design", "Modern Kitchen Design", "Modern Kitchen"],
  ["(*) Design", "New Design"],
  ["(*) Design", "Design"],
  ["Design [for|of] (*)", "Design for startups", "Startups"],
  ["Design [for|of] (*)", "Design about startups"],
  ["Guide [to|for|on] (*)", "Guide to Sourdough Baking", "Sourdough Baking"],
  ["Guide [to|for|on] (*)", "Guide for Beginners"],
  ["Design", "Web Design"],
  ["(*) Design (*)", "Web Design Ideas"],
])("%s takes from %s", (pattern, tags, ...captures) => {
  // A single template, so that each match yields one result and the captures can be compared one
  // to one.
  const association = { id: "x", pattern, suggestions: ["$1 Ideas"] };
  const found = recommendWildcardFolders({ tags }, {}, [association]);
  expect(found.map(({ capture }) => capture)).toEqual(captures);
});

it("creates no name twice, and none that a folder already has", () => {
  const suggestions = ["$1 Ideas", "$1 Reference"];
  // Both associations create the same names, so four candidates have to shrink to two, those of
  // the first association.
  const twice = ["one", "two"].map((id) => ({ id, pattern: "(*) Troubleshooting", suggestions }));
  const draft = { tags: '"Zebra Troubleshooting"' };
  const ask = (tree: StackMap) => recommendNewFolders(draft, tree, [], { wildcardCategories: twice });
  expect(ask({})).toMatchObject([
    { id: "wildcard-one-zebra-idea", label: "Zebra Ideas", wildcardId: "one", templateIndex: 0 },
    { id: "wildcard-one-zebra-reference", label: "Zebra Reference", templateIndex: 1 },
  ]);
  // The existing folder differs in capitalization and number, and still rules out "Zebra Ideas".
  expect(labels(recommendWildcardFolders(draft, treeOf([1, 0, "zebra idea"]), twice))).toEqual(["Zebra Reference"]);
});

it("suggests matching tags of the account first, then others", () => {
  const saved = [
    { label: "news", count: 9 },
    { label: "cooking", count: 1 },
    { label: "Music", count: 9 },
    { label: "wine", count: 3 },
  ];
  const ask = (options = {}) =>
    recommendTags({ title: "Cooking with sourdough" }, saved, categories, catalog.categoryIndex, options);
  const { savedTags, suggestedTags } = ask({ enteredTags: [" NEWS "] });
  // "cooking" is in the title, so it precedes more frequent tags. "wine" is a term of the matching
  // topic and therefore precedes "Music" despite 3 uses against 9. "news" is missing because it
  // was entered, whatever its spaces and capitals.
  expect(labels(savedTags)).toEqual(["cooking", "wine", "Music"]);
  expect(savedTags[0]!.score).toBeGreaterThanOrEqual(64);
  // A topic that is already a tag isn't suggested.
  expect(suggestedTags).toEqual([]);
  // A negative limit must count as 0. Passed to `slice` as the end, -1 would drop just the last
  // tag.
  expect(ask({ savedLimit: -1 }).savedTags).toEqual([]);
  const others = recommendTags({ title: "Riesling" }, [], categories);
  expect(others.suggestedTags).toMatchObject([{ tag: "wine", label: "Wine", count: 0 }]);
});

it("only requests new names for stored bookmarks", () => {
  const item = { parent_id: 7, value: "https://example.org", title: "T" };
  const request = buildFolderRecommendationRequest(item, { currentFolderId: 0, limit: 0 });
  // Both zeros are valid values: 0 is the root folder, not a reason to fall back to the parent 7
  // or the default limit 4.
  expect(request).toMatchObject({ currentFolderId: 0, limit: 0, suppressExistingFolders: true, stacksByParent: {} });
  const other = buildFolderRecommendationRequest(item, { request: async () => null });
  expect(other).toMatchObject({ currentFolderId: 7, limit: 4, rootLabel: "Home" });
  // With a `request` function the tree is left out entirely; even a key with the value undefined
  // would fail here.
  expect(other).not.toHaveProperty("stacksByParent");
  // The bookmark's `value` has to arrive as the draft's `url`, whose host weighs 8.
  expect(buildDraftProfile(other.draft).get("host:example.org")).toBe(8);
});
