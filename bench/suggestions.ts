/**
 * Measures the quality of folder suggestions. Links of two sample accounts are removed one by one: is their folder
 * suggested again? And pages are saved into an empty account: is a good name among the first two suggestions?
 * `samples/` contains both. Don't look at them when you write topics for the catalog.
 */
import { readFileSync } from "node:fs";
import type { Figure } from "../scripts/bench.ts";
import { loadFolderRecommendationCatalog } from "../src/suggestions/catalog-loader.ts";
import { hostFromValue, normalizedPhrase } from "../src/suggestions/engine/evidence.ts";
import {
  type FolderRecommendationCatalog,
  recommendFolderNavigatorWithTools,
} from "../src/suggestions/engine/recommendations.ts";
import { wordsFromValue } from "../src/suggestions/engine/words.ts";
import { FolderRecommendationIndex } from "../src/suggestions/index/folder-index.ts";
import type { IndexStackRecord } from "../src/suggestions/index/index-record.ts";

/** Loaded immediately, because modules that are imported later are no longer found */
const catalog = await loadFolderRecommendationCatalog();

const ACCOUNTS = ["english", "german"];
/** The numbers of suggestions that are evaluated */
const PLACES = [1, 2, 4];

function itemsOfSample(account: string): IndexStackRecord[] {
  const items: IndexStackRecord[] = [];
  const ids = new Map<string, number>([["", 0]]);
  let folder = 0;
  const add = (parent_id: number, nickname: string, more: Partial<IndexStackRecord>) => {
    const stack_id = items.length + 1;
    const nothing = { tags: "", keywords: "", description: "", value: "", wordcloud: "" };
    items.push({ stack_id, parent_id, is_url: 0, nickname, ...nothing, ...more });
    return stack_id;
  };
  for (const line of readLines(`${account}-account`)) {
    if (line.startsWith("# ")) {
      const names = line.slice(2).split(" › ");
      folder = add(ids.get(names.slice(0, -1).join(" › "))!, names.at(-1)!, {});
      ids.set(names.join(" › "), folder);
      continue;
    }
    const [title = "", address = "", description = ""] = line.split(" | ");
    add(folder, title, { is_url: 1, value: `https://${address}`, description });
  }
  return items;
}

function readLines(sample: string): string[] {
  return readFileSync(new URL(`samples/${sample}.txt`, import.meta.url), "utf8")
    .split("\n")
    .filter(Boolean);
}

/** Returns folders for a link that isn't among the others, best first. */
type Offer = (link: IndexStackRecord, others: readonly IndexStackRecord[]) => number[];

function offerOfIndex(items: readonly IndexStackRecord[], catalog: Partial<FolderRecommendationCatalog>): Offer {
  const index = new FolderRecommendationIndex(catalog);
  for (const item of items) index.upsert(item);
  return (link) => {
    index.remove([link.stack_id]);
    const draft = { title: link.nickname, url: link.value, description: link.description };
    const answering = index.answerFolderQuery({ draft, limit: 5 });
    let step = answering.next();
    while (!step.done) step = answering.next();
    index.upsert(link);
    return step.value.existingFolders.map(({ id }) => id);
  };
}

/**
 * The simplest approach: the folder with the most links to the same site, then the one with the most words of the
 * title.
 */
const offerOfBaseline: Offer = (link, others) => {
  const host = hostFromValue(link.value);
  const words = new Set(wordsFromValue(link.nickname));
  const scores = new Map<number, number>();
  for (const { nickname, parent_id, value } of others) {
    const shared = wordsFromValue(nickname).filter((word) => words.has(word)).length;
    const score = (hostFromValue(value) === host ? 1000 : 0) + shared;
    if (score) scores.set(parent_id, (scores.get(parent_id) ?? 0) + score);
  }
  return [...scores].sort(([, one], [, other]) => other - one).map(([id]) => id);
};

/** Returns the percentage of links whose own folder is among this many suggestions. */
function findOwnFolders(items: readonly IndexStackRecord[], offer: Offer): number[] {
  const links = items.filter(({ is_url }) => is_url === 1);
  const places = links.map((link) => {
    const others = links.filter((other) => other !== link);
    return offer(link, others).indexOf(link.parent_id);
  });
  return PLACES.map((count) => (100 * places.filter((place) => place >= 0 && place < count).length) / links.length);
}

interface SamplePage {
  title: string;
  url: string;
  description: string;
  /** Empty if no name would be suitable */
  pleasing: ReadonlySet<string>;
}

/** Every other page can be used to improve the suggestions. Only the remaining ones measure how good they are. */
function samplePages(): SamplePage[] {
  return readLines("pages")
    .filter((line) => !line.startsWith("# "))
    .filter((_, index) => index % 2 === 1)
    .map((line) => {
      const [title = "", address = "", description = "", names = ""] = line.split(/ ?\| ?/);
      const pleasing = new Set(names.split(", ").map(normalizedPhrase).filter(Boolean));
      return { title, url: `https://${address}`, description, pleasing };
    });
}

/** Returns the first two names for a page in an empty account. */
function namesFor(page: SamplePage): string[][] {
  return recommendFolderNavigatorWithTools({ draft: page, limit: 4 }, catalog)
    .newFolders.slice(0, 2)
    .map(({ aliases, label }) => [label, ...aliases]);
}

/** Returns the topics that have the most words in common with the page. */
function baselineNamesFor(page: SamplePage): string[][] {
  const words = new Set(wordsFromValue([page.title, page.description]));
  return catalog.categories
    .map(({ label }) => ({ label, shared: wordsFromValue(label).filter((word) => words.has(word)).length }))
    .filter(({ shared }) => shared)
    .sort((one, other) => other.shared - one.shared)
    .slice(0, 2)
    .map(({ label }) => [label]);
}

/**
 * Returns the percentage of pages that get a suitable name, and that of pages that get a name although none would be
 * suitable.
 */
function judgeNames(pages: readonly SamplePage[], suggest: (page: SamplePage) => string[][]): [number, number] {
  const share = (some: readonly SamplePage[], is: (page: SamplePage) => boolean) =>
    (100 * some.filter(is).length) / some.length;
  return [
    share(
      pages.filter(({ pleasing }) => pleasing.size),
      (page) => suggest(page).some((names) => names.some((name) => page.pleasing.has(normalizedPhrase(name)))),
    ),
    share(
      pages.filter(({ pleasing }) => !pleasing.size),
      (page) => suggest(page).length > 0,
    ),
  ];
}

export async function measure(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const account of ACCOUNTS) {
    const items = itemsOfSample(account);
    const offers: Record<string, Offer> = {
      "with topics": offerOfIndex(items, catalog),
      "without topics": offerOfIndex(items, {}),
      "by site and title alone": offerOfBaseline,
    };
    for (const [way, offer] of Object.entries(offers)) {
      for (const [index, value] of findOwnFolders(items, offer).entries()) {
        const place = PLACES[index] === 1 ? "first" : `among the first ${PLACES[index]}`;
        figures.push({ name: `${account} account: the link's folder is ${place}, ${way}`, value, unit: "%" });
      }
    }
  }
  const pages = samplePages();
  const ways = { suggestions: namesFor, "topics with most shared words": baselineNamesFor };
  for (const [way, suggest] of Object.entries(ways)) {
    const [pleased, disturbed] = judgeNames(pages, suggest);
    figures.push(
      { name: `a pleasing name for a new folder is among the first two, ${way}`, value: pleased, unit: "%" },
      { name: `a page that fits no topic gets a name, ${way}`, value: disturbed, unit: "%" },
    );
  }
  return figures;
}
