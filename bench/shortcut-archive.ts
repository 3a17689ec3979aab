/** Measures whether the page still reacts while a large account is exported as an archive of shortcut files. */
import { chromium } from "playwright";
import { SEED_ACCOUNT } from "../local-server/seed/index.ts";
import { type Figure, median } from "../scripts/bench.ts";
import type { SignedInAnswer } from "../shared/protocol/index.ts";
import { browserOptions } from "../tests/browser.ts";
import { startScratchServer } from "../tests/scratch-server.ts";
import { longestTaskOf } from "./lists.ts";

/**
 * The seeded account is opened in a browser and its settings are brought to the button for the
 * Windows archive once. Every round then clicks that same button and yields two values: the time
 * until the download is complete and the longest task of the page during it. Medians of both are
 * returned.
 */
const BOOKMARKS = 50_000;
const ROUNDS = 3;

export async function measure(): Promise<Figure[]> {
  const server = await startScratchServer({ DOVENIX_SEED: String(BOOKMARKS) });
  const { address } = server;
  const browser = await chromium.launch(browserOptions());
  try {
    const context = await browser.newContext({ viewport: { width: 1280, height: 800 } });
    const { email, pass } = SEED_ACCOUNT;
    const form = { proc: "login", email, pass };
    // The login goes through the context's own request client, so its cookies also apply to the
    // page opened below. No page sends this request, which is why Origin is set by hand.
    const answer = await context.request.post(`${address}/accounts`, { form, headers: { Origin: address } });
    const { hash } = (await answer.json()) as SignedInAnswer;
    const page = await context.newPage();
    await page.goto(`${address}/${hash}`);
    await page.locator("#menuStack .menuItem").first().waitFor();
    await page.click("#settings");
    await page.click("#settingsImport");
    const button = page.locator("button[data-platform=windows]");
    await button.waitFor();

    const times: number[] = [];
    const tasks: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      const start = performance.now();
      const longest = await longestTaskOf(browser, page, async () => {
        // Waiting starts before the click, or a quick download could be missed. path() resolves
        // only when the file is complete, so the observed span covers the whole export.
        const download = page.waitForEvent("download");
        await button.click();
        await (await download).path();
      });
      times.push(performance.now() - start);
      tasks.push(longest);
    }
    return [
      { name: `shortcut archive of ${BOOKMARKS} links`, value: median(times), unit: "ms" },
      { name: "longest task meanwhile", value: median(tasks), unit: "ms" },
    ];
  } finally {
    await browser.close();
    await server.close();
  }
}
