/**
 * Measures whether 50,000 bookmarks can be searched while the user types: the time for a word, and until its results
 * are painted.
 */
import { chromium, type Page } from "playwright";
import { SEED_ACCOUNT } from "../local-server/seed/index.ts";
import { type Figure, median } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";
import { childrenInOrder, FOLDER, type StackMap } from "../shared/bookmarks/index.ts";
import type { LoadAnswer, SignedInAnswer } from "../shared/protocol/index.ts";
import { SEARCH_FIELD_WEIGHTS, scoreSearchQuery } from "../src/lists/search/search-scores.ts";
import { startScratchServer } from "../tests/scratch-server.ts";

const BOOKMARKS = 50_000;
/**
 * With five words, each word is used in three rounds.
 */
const ROUNDS = 15;
const WORDS = ["brot", "fonts", "nachtzug", "focus", "regal"];

/** Returns the time of a search in milliseconds, and the time for only reading the same texts, measured alternately. */
function timeWords(tree: StackMap): { search: number; look: number } {
  // The records are collected once, outside the timing, so the comparison covers only reading
  // their texts, not walking through the folders.
  const records = Object.keys(tree)
    .flatMap((parentId) => childrenInOrder(tree, Number(parentId)))
    .filter(({ is_url }) => is_url !== FOLDER);
  const time = (action: () => unknown) => {
    const begin = performance.now();
    action();
    return performance.now() - begin;
  };
  const searches: number[] = [];
  const looks: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const word = WORDS[round % WORDS.length]!;
    searches.push(time(() => scoreSearchQuery(word, tree)));
    looks.push(
      time(() =>
        records.filter((record) => {
          let isFound = false;
          // The text is tested before the earlier result is considered. The other way round, the
          // first match would skip the remaining fields and the comparison would read fewer texts
          // than intended.
          for (const [field] of SEARCH_FIELD_WEIGHTS) isFound = record[field].toLowerCase().includes(word) || isFound;
          return isFound;
        }),
      ),
    );
  }
  return { search: median(searches), look: median(looks) };
}

/** Types a word and returns how long after its last letter the first result was painted, in milliseconds. */
async function timeTyping(page: Page, word: string): Promise<number> {
  await page.fill("#searchAll", "");
  await page.focus("#searchAll");
  // Everything but the last letter is typed first: for "brot" this is "bro". Only the final key
  // press is timed.
  await page.keyboard.type(word.slice(0, -1), { delay: 40 });
  // Prepares the measurement in the page before the last key is pressed. The listener runs once
  // and in the capture phase, so it marks the rows before handlers further down can react to the
  // key.
  await page.evaluate(() => {
    const painted = new Promise<number>((resolve) => {
      document.addEventListener(
        "keydown",
        ({ timeStamp }) => {
          // Rows that are left from the shorter word get a mark, so a row without it counts as a
          // result of the complete word.
          for (const row of document.querySelectorAll(".searchRow")) row.classList.add("old");
          const look = () => {
            // Looks once per frame until such a row exists. The event's time stamp and
            // performance.now share a clock, so their difference is the waiting time.
            if (!document.querySelector(".searchRow:not(.old)")) requestAnimationFrame(look);
            // The frame is painted before the next task.
            else setTimeout(() => resolve(performance.now() - timeStamp));
          };
          requestAnimationFrame(look);
        },
        { once: true, capture: true },
      );
    });
    // The promise is stored instead of returned, because evaluate would wait for a returned
    // promise, and the key that resolves it is pressed only afterwards.
    Object.assign(globalThis, { painted });
  });
  await page.keyboard.press(word.at(-1)!);
  return page.evaluate(() => (globalThis as unknown as { painted: Promise<number> }).painted);
}

export async function measure(): Promise<Figure[]> {
  const server = await startScratchServer({ DOVENIX_SEED: String(BOOKMARKS) });
  const { address } = server;
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    const { email, pass } = SEED_ACCOUNT;
    const context = await browser.newContext();
    // Uses the cookies of the browser context, so the page opened from it later is signed in as
    // well.
    const post = async (path: string, form: Record<string, string>) =>
      (await context.request.post(address + path, { form, headers: { Origin: address } })).json();
    const { hash } = (await post("/accounts", { proc: "login", email, pass })) as SignedInAnswer;
    const { stack } = (await post(`/bookmarks/index/acc/${hash}`, { proc: "load" })) as LoadAnswer;
    // Runs in this process and before the page is opened, so loading the page doesn't compete with
    // the timed searches.
    const { look, search } = timeWords(stack);

    const page = await context.newPage();
    await page.goto(`${address}/${hash}`);
    // Typing starts only when the main area is no longer busy and shows its first entry.
    // Otherwise, the first rounds would include loading the account.
    await page.waitForSelector("main:not([aria-busy]) #menuStack .menuItem");
    const typed: number[] = [];
    for (let round = 0; round < ROUNDS; round++) typed.push(await timeTyping(page, WORDS[round % WORDS.length]!));
    return [
      { name: "one word among 50,000 bookmarks", value: search, unit: "ms" },
      { name: "the least possible look at the same texts", value: look, unit: "ms" },
      {
        name: "from the last letter to painted results, the pause of 100 ms included",
        value: median(typed),
        unit: "ms",
      },
    ];
  } finally {
    await browser.close();
    await server.close();
  }
}
