/**
 * Measures how long it takes to open the settings for the first time with different accounts, and whether the page
 * keeps up with the pointer when a slider is dragged.
 */
import { type BrowserContext, chromium, type Page } from "playwright";
import { SEED_ACCOUNT } from "../local-server/seed/index.ts";
import { type Figure, median } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";
import type { SignedInAnswer } from "../shared/protocol/index.ts";
import { startScratchServer } from "../tests/scratch-server.ts";
import { longestTaskOf } from "./lists.ts";

const SIZES = [20, 50_000];
const ROUNDS = 9;
const LISTS = 10;
const LINKS = 30;

/** Runs in the page. Returns the milliseconds from the click until the panel is painted. */
async function openSettings(): Promise<number> {
  const button = document.querySelector<HTMLElement>("#settings")!;
  const start = performance.now();
  button.click();
  while (!document.body.classList.contains("settings")) await new Promise((next) => setTimeout(next));
  await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
  return performance.now() - start;
}

/** Runs a measurement in a new browser that is signed in to a new account with this many bookmarks. */
async function inAccount<Result>(
  bookmarks: number,
  run: (context: BrowserContext, address: string) => Promise<Result>,
): Promise<Result> {
  const server = await startScratchServer({ DOVENIX_SEED: String(bookmarks) });
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    const { address } = server;
    // Wide enough for ten lists side by side.
    const viewport = { width: 3200, height: 900 };
    const context = await browser.newContext({ baseURL: address, extraHTTPHeaders: { Origin: address }, viewport });
    const { email, pass } = SEED_ACCOUNT;
    const answer = await context.request.post("/accounts", { form: { proc: "login", email, pass } });
    const { hash } = (await answer.json()) as SignedInAnswer;
    return await run(context, `/${hash}`);
  } finally {
    await browser.close();
    await server.close();
  }
}

async function firstOpening(context: BrowserContext, address: string): Promise<number> {
  const page = await context.newPage();
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    await page.goto(address);
    // Open a folder next to the first list, as is typical.
    await page.locator("#menuStack .menuItem").first().click();
    await page.waitForFunction(() => !document.querySelector("main[aria-busy]"));
    // Wait for code that is loaded before the first click.
    await page.waitForTimeout(3000);
    times.push(await page.evaluate(openSettings));
  }
  return median(times);
}

/** Adds nested folders with links in each, and opens them all. */
async function openLists(context: BrowserContext, address: string): Promise<Page> {
  const add = async (parent: number, name: string, isLink: boolean) => {
    const value = isLink ? "https%253A%252F%252Fexample.org%252F" : "";
    const form = { proc: "new", parent_id: String(parent), nickname: name, is_url: String(isLink), value };
    const answer = await context.request.post(`/bookmarks/index/acc${address}`, { form });
    return ((await answer.json()) as { stack_id: number }).stack_id;
  };
  const folders = [await add(0, "Folder 1", false)];
  while (folders.length < LISTS) {
    const parent = folders.at(-1)!;
    for (let link = 0; link < LINKS; link++) await add(parent, `Link ${link}`, true);
    folders.push(await add(parent, `Folder ${folders.length + 1}`, false));
  }
  const page = await context.newPage();
  await page.goto(address);
  for (const folder of folders.slice(0, -1)) await page.locator(`.menuItem[stack_id="${folder}"]`).click();
  return page;
}

/**
 * Returns the duration of the longest task while the slider for the brightness of all lists is dragged from one end to
 * the other.
 */
async function sliderTask(context: BrowserContext, address: string): Promise<number> {
  const page = await openLists(context, address);
  await page.locator("#settings").click();
  await page.locator("#settingsBackground").click();
  await page.getByRole("button", { name: "List brightness" }).click();
  const { height, width, x, y } = (await page.locator("#stackBrightnessSlider").boundingBox())!;
  const middle = y + height / 2;
  await page.mouse.move(x + 8, middle);
  return longestTaskOf(context.browser()!, page, async () => {
    await page.mouse.down();
    await page.mouse.move(x + width - 8, middle, { steps: 60 });
    await page.mouse.up();
  });
}

export async function measure(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const size of SIZES) {
    const name = `${size.toLocaleString("en")} bookmarks: first opening of the settings`;
    figures.push({ name, value: await inAccount(size, firstOpening), unit: "ms" });
  }
  const name = "a slider moves over ten open lists: longest task";
  return [...figures, { name, value: await inAccount(20, sliderTask), unit: "ms" }];
}
