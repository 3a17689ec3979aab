/**
 * Finds the keywords of a folder. It reads the links in short steps so that the page stays responsive, and doesn't
 * process a large folder completely, to avoid a long wait.
 */
import { type StackEntry, type StackMap, type StackRecord, uniqueTagTokens } from "../../../shared/bookmarks/index.ts";
import { wordsFromValue } from "../../suggestions/index.ts";
import { isLink, isOwnItemOf } from "./folder-contents.ts";

export interface KeywordSettings {
  /** Runs the function later; by default after 16 ms */
  schedule?(work: () => void): number;
  /** Cancels with the result of `schedule`. */
  cancel?(scheduled: number): void;
  /** The time in milliseconds */
  now?(): number;
  /** The maximum number of folders and items to read */
  maxRows?: number;
  /** The maximum duration of all steps together */
  maxWorkMs?: number;
}

const KEYWORDS = 3;
const PAUSE = 16;
const TURN_STEPS = 25;
const TURN_TIME = 4;
const MAX_TERMS = 4096;
const MAX_SOURCE_TERMS = 64;
const MAX_TERM_LENGTH = 50;
const MAX_TITLE = 512;
const MAX_TEXT = 2048;

/** Common words in titles and descriptions that don't describe a folder. They are allowed as tags. */
const KEYWORD_STOP_WORDS = new Set("you your yours we they their them can more get our will all how what".split(" "));

/** The sources of a link's terms, with their weights */
const SOURCES: readonly {
  termsOf(record: StackRecord): string[];
  weightAt(accepted: number): number;
  isTag?: boolean;
}[] = [
  {
    termsOf: ({ tags }) => uniqueTagTokens(startOf(tags, MAX_TEXT)).map(({ key }) => key),
    weightAt: () => 12,
    isTag: true,
  },
  { termsOf: ({ nickname, title }) => wordsFromValue(startOf(nickname || title, MAX_TITLE)), weightAt: () => 8 },
  { termsOf: ({ description }) => wordsFromValue(startOf(description, MAX_TEXT)), weightAt: () => 4 },
  // The words of its web page, most frequent first
  {
    termsOf: ({ wordcloud }) => wordsFromValue(startOf(wordcloud, MAX_TEXT)),
    weightAt: (place) => 1 / (1 + place / 20),
  },
];

const textOrder = new Intl.Collator().compare;

function startOf(text: string | undefined, length: number): string {
  return (text ?? "").slice(0, length);
}

/**
 * Searches for keywords and calls `onDone` with at most three, best first. Returns a function that cancels the search
 * without a result.
 */
export function extractFolderKeywords(
  stacks: StackMap,
  folderId: number | string,
  onDone: (keywords: string[]) => void,
  {
    cancel = (scheduled) => window.clearTimeout(scheduled),
    maxRows = 2000,
    maxWorkMs = 40,
    now = () => performance.now(),
    schedule = (work) => window.setTimeout(work, PAUSE),
  }: KeywordSettings = {},
): () => void {
  const steps = walk(stacks, Number(folderId));
  const terms = new Map<string, Term>();
  let rows = 0;
  let worked = 0;
  let isCanceled = false;
  let scheduled = 0;

  const turn = () => {
    if (isCanceled) return;
    const start = now();
    let isOver = false;
    let spent = 0;
    for (let step = 0; step < TURN_STEPS && rows < maxRows && spent < TURN_TIME && worked + spent < maxWorkMs; step++) {
      const { done, value } = steps.next();
      isOver = done === true;
      if (isOver) break;
      rows++;
      if (value) addBookmark(terms, value.record, value.depth);
      spent = now() - start;
    }
    worked += spent;
    if (isOver || rows >= maxRows || worked >= maxWorkMs) onDone(bestOf(terms));
    else scheduled = schedule(turn);
  };
  scheduled = schedule(turn);

  return () => {
    isCanceled = true;
    cancel(scheduled);
    terms.clear();
  };
}

/**
 * Everything below a folder, level by level, with one step for each folder and item. Links are returned with their
 * depth.
 */
function* walk(stacks: StackMap, folderId: number): Generator<{ record: StackRecord; depth: number } | undefined> {
  // The map grows during the loop.
  const depths = new Map([[folderId, 0]]);
  for (const [id, depth] of depths) {
    yield undefined;
    for (const { 0: record } of Object.values<StackEntry>(stacks[id] ?? {})) {
      const isOwn = isOwnItemOf(id, record);
      if (isOwn && !isLink(record) && !depths.has(record.stack_id)) depths.set(record.stack_id, depth + 1);
      yield isOwn && isLink(record) ? { record, depth } : undefined;
    }
  }
}

interface Term {
  score: number;
  /** The number of links with this term */
  bookmarks: number;
}

function addBookmark(terms: Map<string, Term>, record: StackRecord, depth: number): void {
  for (const [name, { score, sources }] of termsOf(record)) {
    const term = terms.get(name) ?? { score: 0, bookmarks: 0 };
    if (term.bookmarks === 0 && terms.size >= MAX_TERMS) continue;
    term.score += (score * (1 + 0.15 * (sources - 1))) / (1 + 0.5 * depth);
    term.bookmarks++;
    terms.set(name, term);
  }
}

function termsOf(record: StackRecord): Map<string, { score: number; sources: number }> {
  const found = new Map<string, { score: number; sources: number }>();
  for (const { isTag, termsOf: read, weightAt } of SOURCES) {
    let accepted = 0;
    for (const name of new Set(read(record).slice(0, MAX_SOURCE_TERMS))) {
      if (!name || name.length > MAX_TERM_LENGTH || /^\d+$/.test(name)) continue;
      if (!isTag && KEYWORD_STOP_WORDS.has(name)) continue;
      const term = found.get(name) ?? { score: 0, sources: 0 };
      term.score += weightAt(accepted++);
      term.sources++;
      found.set(name, term);
    }
  }
  return found;
}

/** Selects the best terms without sorting all of them, which would take longer than finding them. */
function bestOf(terms: ReadonlyMap<string, Term>): string[] {
  const best: { name: string; score: number }[] = [];
  for (const [name, { bookmarks, score }] of terms) {
    const total = score * (1 + 0.2 * Math.log2(bookmarks));
    const place = best.findIndex(
      (each) => total > each.score || (total === each.score && textOrder(name, each.name) < 0),
    );
    best.splice(place < 0 ? best.length : place, 0, { name, score: total });
    best.length = Math.min(best.length, KEYWORDS);
  }
  return best.map(({ name }) => name);
}
