/** Measures how long users wait for the first page, and how much of the application is loaded for it. */
import { chromium } from "playwright";
import { type Figure, median } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";
import { startScratchServer } from "../tests/scratch-server.ts";

/**
 * Opens the start page of a scratch server several times, each time as a new visitor, and reads
 * the paint time from the browser's own records.
 */
const ROUNDS = 7;

export async function measure(): Promise<Figure[]> {
  const server = await startScratchServer();
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    const paints: number[] = [];
    let bytes = 0;
    for (let round = 0; round < ROUNDS; round++) {
      // A new context starts with an empty cache, so every round loads everything again.
      const context = await browser.newContext();
      const page = await context.newPage();
      // Starts over in each round, so the size reported is that of the last one, not a sum.
      bytes = 0;
      // Has to be registered before the navigation, or the first responses would be missed.
      page.on("response", (response) => {
        void response.body().then((body) => {
          bytes += body.length;
        });
      });
      await page.goto(server.address, { waitUntil: "networkidle" });
      const paint = await page.evaluate(
        () => performance.getEntriesByName("first-contentful-paint")[0]?.startTime ?? Number.NaN,
      );
      paints.push(paint);
      await context.close();
    }
    return [
      { name: "navigation to the first painted page", value: median(paints), unit: "ms" },
      { name: "first load of the pages", value: bytes / 1024, unit: "KiB" },
    ];
  } finally {
    await browser.close();
    await server.close();
  }
}
