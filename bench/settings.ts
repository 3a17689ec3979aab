/** How long the settings take to open for the first time. What lies in the account shouldn't matter to them. */
import { chromium } from "playwright";
import { SEED_ACCOUNT } from "../local-server/seed/index.ts";
import { type Figure, median } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";
import type { SignedInAnswer } from "../shared/protocol/index.ts";
import { startScratchServer } from "../tests/scratch-server.ts";

const SIZES = [20, 50_000];
const ROUNDS = 9;

/** Runs in the page: from the press to the first picture with the panel in it, in milliseconds. */
async function openSettings(): Promise<number> {
  const button = document.querySelector<HTMLElement>("#settings")!;
  const start = performance.now();
  button.click();
  while (!document.body.classList.contains("settings")) await new Promise((next) => setTimeout(next));
  await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
  return performance.now() - start;
}

async function measureSize(bookmarks: number): Promise<Figure> {
  const server = await startScratchServer({ DOVENIX_SEED: String(bookmarks) });
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    const { address } = server;
    const context = await browser.newContext({ baseURL: address, extraHTTPHeaders: { Origin: address } });
    const { email, pass } = SEED_ACCOUNT;
    const answer = await context.request.post("/accounts", { form: { proc: "login", email, pass } });
    const { hash } = (await answer.json()) as SignedInAnswer;
    const page = await context.newPage();
    const times: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      await page.goto(`${address}/${hash}`);
      // A folder beside the first list, as people have it.
      await page.locator("#menuStack .menuItem").first().click();
      await page.waitForFunction(() => !document.querySelector("main[aria-busy]"));
      // What is loaded ahead of the first press.
      await page.waitForTimeout(3000);
      times.push(await page.evaluate(openSettings));
    }
    const name = `${bookmarks.toLocaleString("en")} bookmarks: first opening of the settings`;
    return { name, value: median(times), unit: "ms" };
  } finally {
    await browser.close();
    await server.close();
  }
}

export async function measure(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const size of SIZES) figures.push(await measureSize(size));
  return figures;
}
