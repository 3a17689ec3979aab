/**
 * Measures whether suggestions are fast enough with 50,000 bookmarks in 5,000 folders, all with descriptions and the
 * words of their web pages: the size of the index, the time to fill and query it, and the effect on the page.
 */
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { type Figure, median } from "../scripts/bench.ts";
import { loadFolderRecommendationCatalog } from "../src/suggestions/catalog-loader.ts";
import { wordsFromValue } from "../src/suggestions/engine/words.ts";
import { FolderRecommendationIndex } from "../src/suggestions/index/folder-index.ts";
import type { IndexStackRecord } from "../src/suggestions/index/index-record.ts";
import { IndexFiller, partsOfIndex } from "../src/suggestions/kept/copy-parts.ts";

/** Loaded immediately, because modules that are imported later are no longer found */
const catalog = await loadFolderRecommendationCatalog();

const BOOKMARKS = 50_000;
const FOLDERS = 5000;
const QUERIES = 9;
/**
 * Both the size of the texts and the baseline `reading` go through these same fields, so the two
 * ratios that use them refer to the same amount of text.
 */
const TEXTS = ["nickname", "tags", "keywords", "description", "value", "wordcloud"] as const;

/** A few words are frequent and most are rare, as in any language. */
function makeTexts() {
  const topics = catalog.categories.flatMap(({ label, signals, terms }) =>
    wordsFromValue([label, ...signals, ...terms]),
  );
  // The set drops duplicates but keeps the order, so a place in this list means the same word
  // throughout a run.
  const known = [...new Set(topics)];
  // Each call of `makeTexts` starts again from the same seed. Items are therefore identical from
  // run to run, and a second generator repeats the words of the first.
  let seed = 11;
  const any = (below: number) => {
    // The product stays below 2^53, so it is exact. The modulus is prime and the seed is never 0,
    // so the sequence can't get stuck at 0.
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % below;
  };
  const word = () => {
    // The cube pushes draws toward the front: 100 of 1000 gives place 40, 500 gives 5,000 and 999
    // gives 39,880, before up to 39 is added.
    const place = Math.floor((any(1000) / 1000) ** 3 * 40_000) + any(40);
    // Places past the end of the known words get a made-up word. It depends on the place alone, so
    // rare words can still repeat.
    return known[place] ?? `w${place.toString(36)}`;
  };
  return { any, words: (count: number) => Array.from({ length: count }, word).join(" ") };
}

function makeItems(): IndexStackRecord[] {
  const { any, words } = makeTexts();
  const nothing = { tags: "", keywords: "", description: "", value: "", wordcloud: "" };
  const folders = Array.from({ length: FOLDERS }, (_, index) => {
    // The first 60 folders are in the root. Later ones get a parent from the first third: index 60
    // draws from ids 1 to 20. A parent's id is always lower than its child's, so there are no
    // cycles.
    const parent_id = index < 60 ? 0 : 1 + any(Math.ceil(index / 3));
    return { stack_id: index + 1, parent_id, is_url: 0, nickname: words(2), ...nothing };
  });
  const links = Array.from({ length: BOOKMARKS }, (_, index) => ({
    stack_id: FOLDERS + index + 1,
    parent_id: 1 + any(FOLDERS),
    is_url: 1,
    nickname: words(6),
    tags: words(2),
    keywords: words(5),
    description: words(20),
    value: `https://www.${words(1)}.com/${words(2).replace(" ", "/")}`,
    wordcloud: words(110),
  }));
  // Folders have to come first: `measure` skips them with `FOLDERS` to slice out links, and takes
  // its folders to rename from the front.
  return [...folders, ...links];
}

/** Returns the processor time in milliseconds, which doesn't include other programs. */
function workOf(action: () => unknown): number {
  // The counter covers the whole process in microseconds. The action has to be synchronous,
  // because a promise wouldn't be awaited.
  const before = process.cpuUsage();
  action();
  const { system, user } = process.cpuUsage(before);
  return (system + user) / 1000;
}

function heldBytes(): number {
  // The flag only affects contexts created after it is set, so the collector is taken from a new
  // context instead of the current one.
  setFlagsFromString("--expose-gc");
  (runInNewContext("gc") as () => void)();
  const { arrayBuffers, heapUsed } = process.memoryUsage();
  // Memory of array buffers is outside the JavaScript heap, so typed arrays would be missed
  // without it.
  return arrayBuffers + heapUsed;
}

export async function measure(): Promise<Figure[]> {
  const items = makeItems();
  const textBytes = items.reduce((sum, item) => sum + TEXTS.reduce((length, name) => length + item[name].length, 0), 0);
  const reading = workOf(() => {
    for (const item of items) for (const name of TEXTS) wordsFromValue(item[name]);
  });
  // The work of the page for each of several hundred messages to the worker
  const sending = Array.from({ length: 50 }, (_, place) =>
    workOf(() => structuredClone(items.slice(FOLDERS + 100 * place, FOLDERS + 100 * (place + 1)))),
  );
  // The items and the catalog already exist here, so they are in both readings and cancel out in
  // `held`.
  const before = heldBytes();
  const index = new FolderRecommendationIndex(catalog);
  const learning = workOf(() => {
    for (const item of items) index.upsert(item);
    // Counts as learning, and runs before the memory is read, so anything it builds is included in
    // `held`.
    index.locate();
  });
  const held = heldBytes() - before;

  // With the seed restarted, the title of the first question consists of the nicknames of the
  // first three folders, two words each.
  const { words } = makeTexts();
  const ask = () => {
    const draft = {
      title: words(6),
      url: "https://example.org/a",
      description: words(20),
      pageWords: words(500).split(" "),
    };
    const answering = index.answerFolderQuery({ draft, limit: 4 });
    // The answer comes in steps, so it has to be drawn to its end for the whole work to be
    // measured.
    while (!answering.next().done);
  };
  // This question isn't timed, so one-time costs of the first answer stay out of the median.
  ask();
  const queries = Array.from({ length: QUERIES }, () => workOf(ask));
  const renamed = Array.from({ length: QUERIES }, (_, round) =>
    workOf(() => {
      // The first nine items are root folders. The copy leaves `items` unchanged, and the update
      // is timed together with the question that follows it.
      index.upsert({ ...items[round]!, nickname: `Renamed ${round}` });
      ask();
    }),
  );
  // Collected before the timer starts, so only taking the parts in counts as restoring, not
  // producing them.
  const parts = [...partsOfIndex(index)];
  const restoring = workOf(() => {
    const filler = new IndexFiller(new FolderRecommendationIndex(catalog));
    for (const part of parts) filler.take(part);
    filler.finish();
  });
  return [
    {
      name: "folder index of 50,000 bookmarks: what it holds, beside their texts",
      value: held / textBytes,
      unit: "times",
    },
    { name: "folder index: the page sends a hundred links", value: median(sending), unit: "ms" },
    { name: "folder index: learning, beside one look at the words", value: learning / reading, unit: "times" },
    { name: "folder index: a question", value: median(queries), unit: "ms" },
    { name: "folder index: a question after a folder was renamed", value: median(renamed), unit: "ms" },
    { name: "folder index: beginning with a kept copy, beside learning", value: restoring / learning, unit: "times" },
  ];
}
