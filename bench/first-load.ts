/** How long a person waits for the first page, and how much of the application it loads for that. */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium } from "playwright";
import { type Figure, median } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";
import { endAll, firstLine, start } from "../scripts/processes.ts";

const ROUNDS = 7;

export async function measure(): Promise<Figure[]> {
  const folder = await mkdtemp(join(tmpdir(), "dovenix-bench-"));
  const server = start(process.execPath, ["build/local-server/main.js"], {
    stdio: ["ignore", "pipe", "pipe"],
    env: { ...process.env, DOVENIX_PORT: "0", DOVENIX_DATA: folder },
  });
  const [, address = ""] = await firstLine(server, /^Listening on (\S+)$/);
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    const paints: number[] = [];
    let bytes = 0;
    for (let round = 0; round < ROUNDS; round++) {
      const context = await browser.newContext();
      const page = await context.newPage();
      bytes = 0;
      page.on("response", (response) => {
        void response.body().then((body) => {
          bytes += body.length;
        });
      });
      await page.goto(address, { waitUntil: "networkidle" });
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
    await endAll();
    await rm(folder, { recursive: true, force: true });
  }
}
