/**
 * Measures the time between typing a character and the next frame in a document of 2,000 paragraphs, compared with a
 * plain editable element with the same text.
 */
import { type Browser, chromium } from "playwright";
import { createServer } from "vite";
import { type Figure, median } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";

const LETTERS = 60;
const ROUNDS = 3;

async function letters(browser: Browser, address: string): Promise<number[]> {
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
  await page.goto(address);
  await page.waitForSelector("body[data-ready]");
  await page.locator(".continuous-editor > p").nth(5).click();
  const session = await page.context().newCDPSession(page);
  // Measure processor time, which includes neither other programs nor waiting for the display.
  await session.send("Performance.enable", { timeDomain: "threadTicks" });
  const worked = async () => {
    const { metrics } = await session.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "TaskDuration")!.value * 1000;
  };
  const work: number[] = [];
  for (let letter = 0; letter < LETTERS; letter++) {
    const before = await worked();
    await page.keyboard.press("a");
    await page.evaluate("new Promise((done) => requestAnimationFrame(() => setTimeout(done)))");
    work.push((await worked()) - before);
  }
  await page.close();
  // During the first ones, code is still being compiled.
  return work.slice(10);
}

export async function measure(): Promise<Figure[]> {
  const server = await createServer({
    root: "tests/pages/documents",
    configFile: "tests/pages/documents/vite.config.ts",
    logLevel: "error",
    server: { host: "127.0.0.1", port: 0, hmr: false, watch: null },
  });
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    await server.listen();
    const address = `${server.resolvedUrls!.local[0]!}?paragraphs=2000`;
    const editor: number[] = [];
    const plain: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      plain.push(...(await letters(browser, `${address}&plain`)));
      editor.push(...(await letters(browser, address)));
    }
    const [own, theirs] = [median(editor), median(plain)];
    return [
      { name: "a letter among 2,000 paragraphs", value: own, unit: "ms" },
      { name: "a letter in a plain region with the same text", value: theirs, unit: "ms" },
      { name: "a letter beside a plain region", value: own / theirs, unit: "times" },
    ];
  } finally {
    await browser.close();
    await server.close();
  }
}
